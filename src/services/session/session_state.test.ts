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

test("a logout deletes the session's data even if a listener throws", () => {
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

describe("when the server ends the session", () => {
  test("the button of the message logs the user out only once, even after two refused requests", () => {
    errorManager.triggerError(codes.errors.NoAssociatedPanel);
    errorManager.triggerError(codes.errors.NoAssociatedPanel);
    expect(popups[0]?.options).toMatchObject({
      preventClose: true,
      modelParams: { title: "Session Ended", message: "No associated Hub" },
    });
    for (const { cancelCb } of popups) cancelCb?.();
    expect(logouts).toEqual([credentials]);
  });

  test("a user who has already logged out sees no message", () => {
    sessionState.logout();
    errorManager.triggerError(codes.errors.WrongPassword);
    errorManager.triggerError(codes.errors.AppIsOutdated);
    expect(popups).toEqual([]);
  });

  test("an expired password leads to the screen for a new one, which knows the user's name", () => {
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
    ["can be cancelled while the server hasn't answered", false],
    ["can't be cancelled by staff, since their login has ended on the server by then", true],
  ])("%s", async (_title, isStaff) => {
    clearPushToken.mockReturnValue(new Promise(() => {}));
    takeBackClearing.mockReset().mockResolvedValue(undefined);
    if (isStaff) await staffService.validateUser({ ...staffLogin, accountId: "1001" });
    const hasLeft = sessionState.logoutFromApp();
    await vi.advanceTimersByTimeAsync(1000);
    expect(await loadSecret("session.password")).toBeUndefined();
    sessionState.callOffLogout();
    expect(await hasLeft).toBe(isStaff);
    expect(Boolean(await loadSecret("session.password"))).toBe(!isStaff);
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

describe("logins of the provider's staff", () => {
  test("a logout ends a staff member's login on the server, even before the login to a hub", async () => {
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

  test("a staff member with an expired password sees a message, not the screen where users choose a new one", () => {
    sessionState.logout();
    staffService.setIfStaffMode(true);
    errorManager.triggerError(codes.errors.PasswordExpired);
    staffService.clearData();
    expect(popups).toMatchObject([
      { popupName: "message", options: { modelParams: { title: "Password Expired" } } },
    ]);
  });

  test("a staff member's login is stored only if the server has accepted it", async () => {
    const login = { ...staffLogin, password: "wrong", accountId: "1001" };
    expect(await staffService.validateUser(login)).toMatchObject({ reply: { Response: 2 } });
    expect(await loadSecret("staff")).toBeUndefined();
  });

  test("a staff member's login that an older version stored unencrypted moves to `platform/secrets`", async () => {
    storage.set("staff", btoa(JSON.stringify({ staffMode: true, ...staffLogin })));
    await staffService.start();
    expect(storage.get("staff")).toBeUndefined();
    expect(JSON.parse((await loadSecret("staff")) ?? "")).toEqual(staffLogin);
    sessionState.logout();
    expect(await loadSecret("staff")).toBeUndefined();
  });
});
