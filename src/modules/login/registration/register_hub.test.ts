import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager } from "@/services/registration/ftr_manager";
import { errorManager } from "@/services/requests/error_manager";
import { endSession } from "@/services/session/lifetime";
import { sessionState } from "@/services/session/session_state";
import { createSimulator, type Simulator } from "../../../../simulator/simulator";
import { accounts, password } from "../../../../simulator/world";
import { registerHub } from "./register_hub";

const { errors } = codes;

ftrManager.start();

let simulator: Simulator;
let messages: { title: string; message: string; close?: () => void }[] = [];

PubSubService.subscribe("openPopup", ({ popupName, options, cancelCb, opened }) => {
  if (popupName !== "message") return;
  const message = { ...options?.modelParams, close: cancelCb as (() => void) | undefined };
  messages.push(message);
  const close = () => {
    messages = messages.filter((other) => other !== message);
  };
  opened?.({ close, whenGone() {} });
});

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  location.hash = "#hubConfiguration";
  messages = [];
  panelSettings.setTimeZoneId("5");
  ftrManager.setSerial("NEWHUB01");
});

/**
 * Another `name` keeps a new account's request from being dropped as a duplicate of the last one.
 */
function prepare(registerType: "new" | "existing", name: string) {
  const userName = registerType === "new" ? "nora@example.com" : accounts.demo.email;
  ftrManager.addData({ registerType, userName, password, name, phoneNumber: "01632960009" });
}

const refused = "Hub registration failed. Contact customer support.";
const unnamed = "Hub configuration failed. See Places on Settings menu to complete configuration.";

test.each([
  [
    "new",
    "AddNewUserToNewPanel",
    errors.UserNameError,
    "User Name Already Exist",
    "#registerNewUser",
  ],
  ["new", "AddNewUserToNewPanel", errors.PanelSuspended, "Unable to use this serial", ""],
  ["new", "AddNewUserToNewPanel", 999, refused, "#login"],
  ["existing", "AddExistingUserToNewPanel", errors.PanelSuspended, refused, "#login"],
  ["new", "SetPanelData", errors.UnkownError, unnamed, "#ftrStepFour"],
  ["existing", "SetPanelData", errors.WrongPassword, "Your session has ended", "#login"],
] as const)("%s account, %s refused with %i", async (type, on, refuse, words, address) => {
  prepare(type, words);
  simulator.faults.add({ refuse }, { on });
  await registerHub("Hut");
  expect(messages).toHaveLength(1);
  expect(messages[0]?.message).toContain(words);
  messages[0]?.close?.();
  expect(location.hash).toBe(address || "#hubConfiguration");
});

test("a lost name is told, and the hub is registered all the same", async () => {
  prepare("new", "Nora");
  simulator.faults.add({ status: 503 }, { on: "SetPanelData" });
  await registerHub("Hut");
  expect(messages.map(({ message }) => message)).toEqual([unnamed]);
  expect(ftrManager.getNewHub()?.panelId).toBe(simulator.cloud.hubs.at(-1)?.id);
  endSession();
  expect(ftrManager.getNewHub()).toBeUndefined();
  expect(ftrManager.getFtrData()).toEqual({});
});

const lost = { status: 503 };

test.each([
  ["a yes", lost, {}, 0],
  ["a no", { ...lost, refuse: errors.UnkownError }, {}, 1],
  ["a yes, and the look for the hub", lost, lost, 1],
])("the registration's answer gets lost: %s", async (_name, answer, look, losses) => {
  prepare("existing", "Dana");
  simulator.faults.add(answer, { on: "AddExistingUserToNewPanel" });
  simulator.faults.add(look, { on: "GetUserPanels" });
  await registerHub("Hut");
  // The second try registers the hub, or is refused since the first one has done so.
  if (losses) await registerHub("Hut");
  expect(messages).toHaveLength(losses);
  expect(location.hash).toBe("#ftrStepFour");
  expect(simulator.house("Hut").hub.serialNumber).toBe("NEWHUB01");
  expect(simulator.sent("SetPanelData")).toHaveLength(1);
});

test("who turns back meanwhile finds the hub named all the same, and registered once", async () => {
  prepare("existing", "Dana");
  simulator.faults.add({ delay: 20 }, { on: "AddExistingUserToNewPanel" });
  const registered = registerHub("Cabin");
  location.hash = "#ftrRegisterExisting";
  panelSettings.setTimeZoneId("");
  await Promise.all([registered, registerHub("Cabin")]);
  expect(simulator.sent("AddExistingUserToNewPanel")).toHaveLength(1);
  expect(simulator.sent("SetPanelData")).toMatchObject([
    { panelGeneralSettings: { panelName: "Cabin" }, timeZoneSettings: { timeZoneId: "5" } },
  ]);
  expect([location.hash, messages]).toEqual(["#ftrStepFour", []]);
});

const { PasswordExpired, UnkownError } = errors;

test.each<[string, Parameters<Simulator["faults"]["add"]>[0], string, number]>([
  ["late", {}, "SetPanelData", 1],
  ["refused", { refuse: PasswordExpired }, "AddExistingUserToNewPanel", 0],
  ["lost", { status: 503 }, "AddExistingUserToNewPanel", 1],
  ["a refused name", { refuse: UnkownError }, "SetPanelData", 1],
  ["a lost name", { status: 503 }, "SetPanelData", 1],
])("who has left hears nothing more, and a hub that was taken is named: %s", async (...the) => {
  const [, fault, on, namings] = the;
  prepare("existing", "Dana");
  // Only the first matching fault applies to a request.
  simulator.faults.add({ ...fault, delay: 20 }, { on });
  simulator.faults.add({ delay: 20 }, { on: "AddExistingUserToNewPanel" });
  simulator.faults.add({ delay: 80 }, { on: "AddNewUserToNewPanel" });
  const report = vi.spyOn(errorManager, "trigger");
  const registered = registerHub("Cabin");
  location.hash = "#login";
  sessionState.forget();
  // The next user registers another hub.
  ftrManager.setSerial("NEWHUB02");
  prepare("new", "Nora");
  const next = registerHub("Hut");
  await registered;
  expect(simulator.sent("SetPanelData").filter(isFor("Cabin"))).toHaveLength(namings);
  expect(report).not.toHaveBeenCalled();
  await next;
  expect(simulator.sent("SetPanelData").filter(isFor("Hut"))).toHaveLength(1);
  expect(ftrManager.getNewHub()?.userName).toBe("nora@example.com");
  expect([location.hash, messages]).toEqual(["#ftrStepFour", []]);
});

const isFor = (name: string) => (body: { panelGeneralSettings?: { panelName?: string } }) =>
  body.panelGeneralSettings?.panelName === name;
