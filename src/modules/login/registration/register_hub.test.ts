/*
 * Runs `registerHub` against a simulated server that replaces `fetch`, and checks the requests
 * sent, the messages shown and the page reached. The simulator, the message list, the address, the
 * serial number and the time zone are set anew before each test. `prepare` then stores the owner's
 * data, which has to happen before `registerHub` reads them. Faults added to the simulator refuse,
 * delay or lose the answers to chosen requests.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import * as manager from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { ftrManager } from "@/services/registration/ftr_manager";
import { languagesManager } from "@/services/registration/languages_manager";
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

// Stands in for the message dialog. A message stays in the list until the `close` handed to
// `opened` is called, so one that is taken back no longer counts in the expectations.
PubSubService.subscribe("openPopup", ({ popupName, options, cancelCb, opened }) => {
  if (popupName !== "message") return;
  // This `close` is the popup's cancel callback, which a test calls in place of the user. The
  // function below only removes the message from the list.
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
  // The registration starts from this page, so tests in which nothing navigates expect the same
  // address at the end.
  location.hash = "#hubConfiguration";
  messages = [];
  panelSettings.setTimeZoneId("5");
  ftrManager.setSerial("NEWHUB01");
});

/**
 * Stores what the earlier steps of the wizard would have stored. The existing owner has to be an
 * account of the simulated world, while the new one brings an address of their own.
 */
function prepare(registerType: "new" | "existing") {
  const isNew = registerType === "new";
  const [userName, name] = isNew ? ["nora@example.com", "Nora"] : [accounts.demo.email, "Dana"];
  ftrManager.addData({ registerType, userName, password, name, phoneNumber: "01632960009" });
}

test.each([
  ["es-CL", 4, "the first Spanish in the list, if the exact one is missing"],
  ["es-CO", 5, "the exact language, even if it is listed later"],
  ["ja-JP", 1, "English, if the server doesn't know the language"],
])("for %s, a new owner gets the language %i: %s", async (locale, languageCode) => {
  vi.spyOn(manager, "getApplicationLocale").mockReturnValue(locale);
  await languagesManager.recoverData();
  // Goes to the end of the list, behind a Spanish entry with the code 4. "es-CO" matches this
  // entry in full and gives 5. "es-CL" matches nothing, so the second search, for "es", takes the
  // first hit, 4. For "ja-JP" both searches fail and `ownLanguage` returns undefined.
  const colombian = { code: 5, englishName: "", localName: "", cultureName: "es-CO" };
  languagesManager.languagesCode = [...(languagesManager.languagesCode ?? []), colombian];
  prepare("new");
  await registerHub("Hut");
  expect(simulator.sent("AddNewUserToNewPanel")).toMatchObject([{ languageCode }]);
});

const refused = "Hub registration failed. Contact customer support.";
const unnamed = "Hub configuration failed. See Places on Settings menu to complete configuration.";

// `PanelSuspended` occurs twice because the account type decides its outcome. `tellOfRegistration`
// looks for a specific text only for a new account, which then stays on the page. An existing
// account gets the general text and is led to the login.
test.each([
  [
    "if the new account's user name is taken, the account's form opens again",
    "new",
    "AddNewUserToNewPanel",
    errors.UserNameError,
    "User Name Already Exist",
    "#registerNewUser",
  ],
  [
    "registering a suspended hub with a new account fails, and the page stays open",
    "new",
    "AddNewUserToNewPanel",
    errors.PanelSuspended,
    "Unable to use this serial",
    "#hubConfiguration",
  ],
  [
    "if the server reports an unknown error about a new account, the message has its number",
    "new",
    "AddNewUserToNewPanel",
    errors.UnkownError,
    "Unknown error occurred (1002).",
    "#hubConfiguration",
  ],
  [
    "if registering a new account is refused with an unknown code, the login screen opens",
    "new",
    "AddNewUserToNewPanel",
    999,
    refused,
    "#login",
  ],
  [
    "registering a suspended hub with an existing account fails, and the login screen opens",
    "existing",
    "AddExistingUserToNewPanel",
    errors.PanelSuspended,
    refused,
    "#login",
  ],
  [
    "if only the hub's name is refused, the registration goes on",
    "new",
    "SetPanelData",
    errors.UnkownError,
    unnamed,
    "#ftrStepFour",
  ],
  [
    "if the hub's name is refused for a wrong password, the login screen opens",
    "existing",
    "SetPanelData",
    errors.WrongPassword,
    "Your session has ended",
    "#login",
  ],
] as const)("%s", async (_title, type, on, refuse, words, address) => {
  prepare(type);
  simulator.faults.add({ refuse }, { on });
  await registerHub("Hut");
  expect(messages).toHaveLength(1);
  expect(messages[0]?.message).toContain(words);
  // Closing the message runs the callback that navigates, so the address can be checked only
  // afterwards.
  messages[0]?.close?.();
  expect(location.hash).toBe(address);
});

// A failed request has no response code, so `finish` treats it like a refused name. The hub is
// stored before its name is sent, which is why `getNewHub` returns it here until the session ends.
test("if the request for the hub's name fails, a message says so, but the hub is registered", async () => {
  prepare("new");
  simulator.faults.add({ status: 503 }, { on: "SetPanelData" });
  await registerHub("Hut");
  expect(messages.map(({ message }) => message)).toEqual([unnamed]);
  expect(ftrManager.getNewHub()?.panelId).toBe(simulator.cloud.hubs.at(-1)?.id);
  endSession();
  expect(ftrManager.getNewHub()).toBeUndefined();
  expect(ftrManager.getFtrData()).toEqual({});
});

const lost = { status: 503 };

// The last number says how many tries end with a message. In the first row `findTaken` finds the
// hub in the user's list, so none does. In the second row nothing was registered, and in the third
// the list is lost as well, so the first try reports the loss and another one follows.
test.each([
  ["succeeds although its answer is lost, since the hub is in the user's list", lost, {}, 0],
  [
    "succeeds at the second try if the first was refused and the answer with the refusal was lost",
    { ...lost, refuse: errors.UnkownError },
    {},
    1,
  ],
  [
    "succeeds at the second try if neither the first answer nor the list of hubs arrives",
    lost,
    lost,
    1,
  ],
])("the registration %s", async (_what, answer, look, losses) => {
  prepare("existing");
  simulator.faults.add(answer, { on: "AddExistingUserToNewPanel" });
  simulator.faults.add(look, { on: "GetUserPanels" });
  await registerHub("Hut");
  // The second try registers the hub, or is refused since the first one has done so.
  if (losses) await registerHub("Hut");
  expect(messages).toHaveLength(losses);
  expect(location.hash).toBe("#ftrStepFour");
  expect(simulator.house("Hut").hub.serialNumber).toBe("NEWHUB01");
  // A try that finds no hub ends before the name is sent, so two tries still send it once.
  expect(simulator.sent("SetPanelData")).toHaveLength(1);
});

test.each([
  ["the list of hubs", "GetUserPanels", 1],
  ["the state of each hub", "getState", 3],
])(
  "the registration succeeds although its answer is lost, and so is the first one with %s",
  async (_what, on, times) => {
    // With fake time, the waiting that follows the lost requests takes no real time.
    vi.useFakeTimers();
    prepare("existing");
    simulator.faults.add(lost, { on: "AddExistingUserToNewPanel" });
    simulator.faults.add({ drop: true }, { on, times });
    const registered = registerHub("Hut");
    await vi.advanceTimersByTimeAsync(20_000);
    vi.useRealTimers();
    await registered;
    expect([location.hash, messages]).toEqual(["#ftrStepFour", []]);
  },
);

test("if the user goes back and registers the hub again before the answer, only one request is sent", async () => {
  prepare("existing");
  simulator.faults.add({ delay: 20 }, { on: "AddExistingUserToNewPanel" });
  // Isn't awaited yet, so that the lines below act while the request is still on its way.
  const registered = registerHub("Cabin");
  location.hash = "#ftrRegisterExisting";
  // This must not change the request, since `register` read the time zone "5" before it sent
  // anything.
  panelSettings.setTimeZoneId("");
  // The second call finds `running` set and waits for the same registration.
  await Promise.all([registered, registerHub("Cabin")]);
  expect(simulator.sent("AddExistingUserToNewPanel")).toHaveLength(1);
  expect(simulator.sent("SetPanelData")).toMatchObject([
    { panelGeneralSettings: { panelName: "Cabin" }, timeZoneSettings: { timeZoneId: "5" } },
  ]);
  expect([location.hash, messages]).toEqual(["#ftrStepFour", []]);
});

const { UnkownError } = errors;

// The last number is how often the name of the abandoned hub is sent. It is 0 only after a
// refusal. If just the answer is lost, `findTaken` still finds the hub, and its name is set
// although the owner has left.
test.each<[string, Parameters<Simulator["faults"]["add"]>[0], string, number]>([
  ["the answers come late", {}, "SetPanelData", 1],
  ["the registration is refused", { refuse: UnkownError }, "AddExistingUserToNewPanel", 0],
  ["the answer is lost", { status: 503 }, "AddExistingUserToNewPanel", 1],
  ["the hub's name is refused", { refuse: UnkownError }, "SetPanelData", 1],
  ["the answer about the hub's name is lost", { status: 503 }, "SetPanelData", 1],
])("an abandoned registration opens no message if %s", async (_case, fault, on, namings) => {
  prepare("existing");
  // Only the first matching fault applies to a request.
  simulator.faults.add({ ...fault, delay: 20 }, { on });
  simulator.faults.add({ delay: 20 }, { on: "AddExistingUserToNewPanel" });
  // Keeps the second registration waiting until the first is over, as 20 for registering and 20
  // for naming stay below 80. A fault for "SetPanelData" therefore hits the request for "Cabin"
  // and not the one for "Hut".
  simulator.faults.add({ delay: 80 }, { on: "AddNewUserToNewPanel" });
  // A lost answer is reported through the error manager and not by `explain`, so it is watched as
  // well.
  const report = vi.spyOn(errorManager, "trigger");
  const registered = registerHub("Cabin");
  location.hash = "#login";
  // Has to come before the next `registerHub`. The end of the session clears `running`; otherwise
  // the second call would join the registration of "Cabin", and "Hut" would never be sent.
  sessionState.forget();
  // The next user registers another hub.
  ftrManager.setSerial("NEWHUB02");
  prepare("new");
  const next = registerHub("Hut");
  await registered;
  expect(simulator.sent("SetPanelData").filter(isFor("Cabin"))).toHaveLength(namings);
  expect(report).not.toHaveBeenCalled();
  await next;
  expect(simulator.sent("SetPanelData").filter(isFor("Hut"))).toHaveLength(1);
  expect(ftrManager.getNewHub()?.userName).toBe("nora@example.com");
  expect([location.hash, messages]).toEqual(["#ftrStepFour", []]);
});

/**
 * The test above can use this constant because test bodies run after the whole module has been
 * evaluated. A request without a panel name doesn't match.
 */
const isFor = (name: string) => (body: { panelGeneralSettings?: { panelName?: string } }) =>
  body.panelGeneralSettings?.panelName === name;
