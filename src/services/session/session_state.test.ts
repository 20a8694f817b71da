import Backbone from "backbone";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { loadSecret } from "@/platform/secrets";
import { storage } from "@/platform/storage";
import { errorManager } from "@/services/requests/error_manager";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { password } from "../../../simulator/world";
import { dataModel } from "./data_model";
import { sessionNumber } from "./lifetime";
import { staffService } from "./serviceprovider_staff_service";
import { sessionState } from "./session_state";

const reported = vi.hoisted(() => vi.fn());
vi.mock("@/base/report_error", () => ({ reportError: reported }));

const credentials = { username: "demo@example.com", password, panelId: 1001 };
const clearPushToken = vi.fn<() => Promise<unknown>>();
const takeBackClearing = vi.fn<() => Promise<unknown>>();
const installation = { isInInstallationMode: () => true, stopInstallationMode: vi.fn() };
const staffLogin = { username: "guard@provider.example", password };

let simulator: Simulator;
let popups: OpenPopupMessage[] = [];
let logouts: unknown[] = [];

await dataModel.start();
await staffService.start();
sessionState.connect({ pushToken: { clearPushToken, takeBackClearing }, installation });
sessionState.start();
PubSubService.subscribe("openPopup", (popup) => popups.push(popup));
PubSubService.subscribe("session:logout", (logout) => logouts.push(logout));
new Backbone.Router({ routes: { logout: () => sessionState.logout() } });
Backbone.history.start();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  sessionState.setCredentials({ ...credentials, logged: true });
  Backbone.history.navigate("#dashboard");
  popups = [];
  logouts = [];
  return () => vi.useRealTimers();
});

test("a logout forgets everything although a listener fails", () => {
  const failing = PubSubService.subscribe("eraseDefaultFilterValuesOnLogout", () => {
    throw new Error("broken listener");
  });
  const before = sessionNumber();
  sessionState.logout();
  failing.remove();
  expect(reported).toHaveBeenCalledTimes(1);
  expect(logouts).toEqual([credentials]);
  expect(dataModel.session.get("password")).toBeUndefined();
  expect(sessionNumber()).toBeGreaterThan(before);
  expect(location.hash).toBe("#login");

  const show = vi.fn();
  sessionState.requiresLogin(show, "7");
  expect(show).not.toHaveBeenCalled();
});

describe("a code that ends the session", () => {
  test("is told once, and its message logs out", () => {
    errorManager.triggerError(codes.errors.NoAssociatedPanel);
    errorManager.triggerError(codes.errors.NoAssociatedPanel);
    expect(popups[0]?.options).toMatchObject({
      preventClose: true,
      modelParams: { title: "Session Ended", message: "No associated Hub" },
    });
    for (const { cancelCb } of popups) cancelCb?.();
    expect(logouts).toEqual([credentials]);
  });

  test("comes from an installer on another phone too", () => {
    PubSubService.publish("handleInInstallationMode");
    expect(popups[0]?.options?.modelParams).toMatchObject({
      message: "Your session has ended due to Installation Mode.",
    });
    popups[0]?.cancelCb?.();
    expect(logouts).toEqual([credentials]);
  });

  test("says nothing to who isn't logged in", () => {
    sessionState.logout();
    errorManager.triggerError(codes.errors.WrongPassword);
    errorManager.triggerError(codes.errors.AppIsOutdated);
    expect(popups).toEqual([]);
  });

  test("keeps the user's name for the change of an expired password", () => {
    errorManager.triggerError(codes.errors.PasswordExpired);
    popups[0]?.acceptCb?.();
    expect(logouts).toEqual([credentials]);
    expect(dataModel.session.attributes).toEqual({ old_username: credentials.username });
    expect(location.hash).toBe("#changePasswordExpired");
    errorManager.triggerError(codes.errors.PasswordExpired);
    expect(popups).toHaveLength(1);
  });
});

describe("logging out of the app", () => {
  test("waits five seconds for a server that doesn't answer", async () => {
    clearPushToken.mockReturnValue(new Promise(() => {}));
    void sessionState.logoutFromApp();
    expect(popups.at(-1)?.popupName).toBe("spinner");
    await vi.advanceTimersByTimeAsync(4900);
    expect(sessionState.alreadyLoggedIn()).toBe(true);
    await vi.advanceTimersByTimeAsync(100);
    expect(sessionState.alreadyLoggedIn()).toBe(false);
    expect(installation.stopInstallationMode).toHaveBeenCalledWith(false);
  });

  test.each([
    ["a user stays", false],
    ["a staff member, whose account has ended, leaves", true],
  ])("is called off, and %s", async (_who, isStaff) => {
    clearPushToken.mockReturnValue(new Promise(() => {}));
    takeBackClearing.mockReset().mockResolvedValue(undefined);
    if (isStaff) await staffService.validateUser({ ...staffLogin, accountId: "1001" });
    const hasLeft = sessionState.logoutFromApp();
    await vi.advanceTimersByTimeAsync(1000);
    sessionState.callOffLogout();
    expect(await hasLeft).toBe(isStaff);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(sessionState.alreadyLoggedIn()).toBe(!isStaff);
    expect(takeBackClearing).toHaveBeenCalledTimes(isStaff ? 0 : 1);
  });

  test("logs a staff member out of the provider's server, too", async () => {
    clearPushToken.mockRejectedValue(new Error("no network"));
    await staffService.validateUser({ ...staffLogin, accountId: "1001" });
    await vi.waitFor(async () => expect(await loadSecret("staff")).toContain(staffLogin.username));
    await sessionState.logoutFromApp();
    expect(sessionState.alreadyLoggedIn()).toBe(false);
    await vi.waitFor(() =>
      expect(simulator.requests.at(-1)).toMatchObject({
        path: "VendorStaff/Logout",
        body: { Email: staffLogin.username, Password: password, PanelId: "1001" },
      }),
    );
    expect(await loadSecret("staff")).toBeUndefined();
  });
});

describe("a staff member's login", () => {
  test("ends on the server although there was no session yet", async () => {
    dataModel.clearData();
    await staffService.validateUser({ ...staffLogin, accountId: "1001" });
    sessionState.logout();
    await vi.waitFor(() =>
      expect(simulator.sent("VendorStaff/Logout")).toMatchObject([
        { Email: staffLogin.username, PanelId: "1001" },
      ]),
    );
    expect(await loadSecret("staff")).toBeUndefined();
  });

  test("with an expired password isn't led to the screen for users", () => {
    sessionState.logout();
    staffService.setIfStaffMode(true);
    errorManager.triggerError(codes.errors.PasswordExpired);
    staffService.clearData();
    expect(popups).toMatchObject([
      { popupName: "message", options: { modelParams: { title: "Password Expired" } } },
    ]);
  });

  test("is kept only when the server has accepted it", async () => {
    const login = { ...staffLogin, password: "wrong", accountId: "1001" };
    expect(await staffService.validateUser(login)).toMatchObject({ reply: { Response: 2 } });
    expect(await loadSecret("staff")).toBeUndefined();
  });

  test("moves from plain storage to its safe place", async () => {
    storage.set("staff", btoa(JSON.stringify({ staffMode: true, ...staffLogin })));
    await staffService.start();
    expect(storage.get("staff")).toBeUndefined();
    expect(JSON.parse((await loadSecret("staff")) ?? "")).toEqual(staffLogin);
    sessionState.logout();
    expect(await loadSecret("staff")).toBeUndefined();
  });
});
