/*
 * Runs the whole app against a simulated server and checks which start-up messages open and which
 * PIN ends up on the account and on the phone. A test first puts a PIN on the account, then comes
 * home with a chosen first polling reply, lets time pass and answers the messages. The app is
 * started once for all tests, while the server, session, screen and clock are set up again for
 * each. Time is partly fake: timeouts move only when a test advances them, but digests and
 * `setImmediate` run in real time.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { View } from "@/base/view";
import { digestPincode } from "@/lib/pincode_digest";
import { resetForgottenPincode } from "@/modules/login/pincode_reset";
import { storage } from "@/platform/storage";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { dataModel } from "@/services/session/data_model";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import {
  isSettingsDashboardTutorialShown,
  setSettingsDashboardTutorialShown,
} from "@/services/settings/dashboard_tutorial";
import { userManager } from "@/services/users/user_manager";
import { startWholeApp } from "@/testing/whole_app";
import type { PollingReply } from "@/wire/polling";
import { createSimulator, type Simulator } from "../../../../simulator/simulator";
import { accounts, password } from "../../../../simulator/world";
import { handlePasswordPolicy, showPopupsOnStartup } from "./start_up_popups";

const { email } = accounts.demo;
const applicationId = runtimeService.getApplicationType();
const defaultCode = runtimeService.get("defaultPinCode") ?? "";
/**
 * PINs are stored as digests, so the tests compare digests and not the codes themselves.
 */
const defaultPin = await digestPincode(defaultCode);
const chosenPin = await digestPincode("2468");

let simulator: Simulator;
let screen: View;
const now = Date.parse("2026-05-04T08:00:00Z");

/**
 * Digests of PINs that are being calculated. This happens in real time, which fake timers don't
 * control.
 */
const digests: Promise<unknown>[] = [];

/**
 * Lets 9 seconds pass on the fake clock in three rounds of 0, 8500 and 500 ms. Each round first
 * waits for the digests begun so far, because the timers that follow from them don't exist before
 * that. The real `setImmediate` then gives other pending callbacks a turn. A digest begun in the
 * last round is left to the next call.
 */
async function settle(): Promise<void> {
  for (const milliseconds of [0, 8500, 500]) {
    await Promise.all(digests.splice(0));
    await vi.advanceTimersByTimeAsync(milliseconds);
    await new Promise((resolve) => setImmediate(resolve));
  }
}

/**
 * The filter drops other messages, such as the one about the offline hub, so an empty result
 * doesn't mean that no popup is open.
 */
const notices = () =>
  popupManager.popupStack
    .map(({ view }) => view?.el.textContent ?? "")
    .filter((text) => text.includes("PIN CODE"));
const tellsDefaultPin = [expect.stringContaining(`The default PIN is ${defaultCode}`)];

/** Stores the account's PIN on the server. */
function keep(pincode?: string): void {
  // Without a PIN, `JSON.stringify` drops the undefined property and stores "{}". The account then
  // has a readable record that lacks a PIN, which differs from having no record.
  const value = JSON.stringify({ pincode });
  simulator.account(email).storages = [
    { appLicationId: applicationId, isPanelLevel: false, value },
  ];
}

function kept(): string | undefined {
  const [entry] = simulator.account(email).storages;
  return JSON.parse(entry?.value ?? "{}").pincode;
}

/**
 * Clicks the first button with exactly this label. If there is none, nothing is clicked and time
 * passes all the same, so the expectations after it have to notice.
 */
async function answer(label: string): Promise<void> {
  const buttons = [...document.querySelectorAll<HTMLElement>(".popups-container button")];
  buttons.find((button) => button.textContent?.trim() === label)?.click();
  await settle();
}

/** Shows the home screen after this reply. Polling goes on. */
async function comeHome(reply: Partial<PollingReply> = {}): Promise<void> {
  // Has to come first: once the poll has returned, `showPopupsOnStartup` gives up at any other
  // address.
  location.hash = "#dashboard";
  updateAgent.initPolling({ Response: 0, ...reply });
  showPopupsOnStartup(screen);
  await vi.advanceTimersByTimeAsync(100);
}

const forgetPin = () =>
  storage.set("resetPincodeUserData", btoa(JSON.stringify({ username: email })));

beforeAll(async () => {
  // This hook runs before the one below it, so the console has to be silenced here as well.
  vi.spyOn(console, "log").mockImplementation(() => {});
  await startWholeApp();
});

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  // Only these are faked. With a fake `setImmediate`, `settle` would wait for ever.
  vi.useFakeTimers({ now, toFake: ["setTimeout", "clearTimeout", "Date"] });
  // Taken before the spy is installed, or the replacement would call itself. `digest` also needs
  // `crypto.subtle` as its `this`.
  const digest = crypto.subtle.digest.bind(crypto.subtle);
  vi.spyOn(crypto.subtle, "digest").mockImplementation((...args) => {
    const made = digest(...args);
    digests.push(made);
    return made;
  });
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: email, password, panelId: 1001, logged: true });
  screen = new View();
  // Vitest runs the returned function after each test. The real timers come back last, so that the
  // logout still clears timeouts on the clock that made them.
  return () => {
    screen.remove();
    sessionState.logout();
    vi.useRealTimers();
  };
});

// In none of these cases has the app read the account's record yet, so a PIN it doesn't know of
// must not be taken for a missing one.
test.each<[string, Partial<PollingReply>]>([
  ["the hub is offline at the login", { Response: 22 }],
  ["the first poll is refused", { Response: 7 }],
  ["a poll returns no list of users", { hasUpdate: true }],
  ["a poll returns an empty list of users", { hasUpdate: true, users: [] }],
  [
    "a poll returns the user without the stored data",
    { hasUpdate: true, users: [{ email } as never] },
  ],
])("the account's PIN isn't replaced by the default PIN if %s", async (_what, reply) => {
  keep(chosenPin);
  simulator.faults.add({ refuse: 41 }, { on: "getState" });
  await comeHome(reply);
  expect(notices()).toEqual([]);
  await settle();
  await settle();
  expect(notices()).toEqual([]);
  // The first value is what the server holds, the second what the app on this phone uses.
  expect([kept(), pincodeService.storedPincode]).toEqual([chosenPin, chosenPin]);
});

test("the message about the default PIN doesn't open over the screen that the user has gone to", async () => {
  keep();
  await comeHome({ Response: 22 });
  // Changes the address before a poll brings the user's data, so the waiting listener finds
  // another screen and opens nothing.
  location.hash = "#settings/pincode";
  await settle();
  // The first message says that the hub is offline.
  await answer("OK");
  expect(notices()).toEqual([]);
});

test.each(["OK", "Cancel"])(
  'an account without a PIN gets the default PIN when "%s" closes the message about it',
  async (label) => {
    keep();
    await comeHome({ Response: 22 });
    // The account's record hasn't arrived yet, so it's still open whether a PIN is missing.
    expect(notices()).toEqual([]);
    await settle();
    // The first message says that the hub is offline.
    await answer("OK");
    expect(notices()).toEqual(tellsDefaultPin);
    await answer(label);
    expect([kept(), pincodeService.storedPincode]).toEqual([defaultPin, defaultPin]);
  },
);

test("a tutorial that the user has asked for comes only once, and no message about the PIN follows it", async () => {
  keep();
  // With this flag set, `showPopupsOnStartup` clears it and returns before it listens for a poll,
  // so no later poll opens the message either.
  setSettingsDashboardTutorialShown(true);
  await comeHome({ Response: 22 });
  expect(isSettingsDashboardTutorialShown()).toBe(false);
  await settle();
  // The first message says that the hub is offline.
  await answer("OK");
  expect(notices()).toEqual([]);
});

test("a PIN that another phone sets while the default PIN is being announced isn't replaced", async () => {
  keep();
  await comeHome();
  await settle();
  // The message is already open here. The time that passes next lets polling bring the new PIN
  // before "OK" is tapped.
  keep(chosenPin);
  await settle();
  await answer("OK");
  expect([kept(), pincodeService.storedPincode]).toEqual([chosenPin, chosenPin]);
});

test("a forgotten PIN is replaced by the default one, unless another phone has set a new one", async () => {
  keep(chosenPin);
  forgetPin();
  await comeHome();
  await settle();
  expect(notices()).toEqual(tellsDefaultPin);
  await answer("Cancel");
  expect(kept()).toBe(defaultPin);

  // The second round starts with data that polls have already brought, so the message opens at
  // once, without `settle`.
  forgetPin();
  showPopupsOnStartup(screen);
  expect(notices()).toEqual(tellsDefaultPin);
  keep(chosenPin);
  await settle();
  await answer("OK");
  expect(kept()).toBe(chosenPin);
});

test("a stored PIN that can't be read is replaced only if the user has forgotten it", async () => {
  // JSON that breaks off in the middle. `keep` can't produce it, since it stores only valid JSON.
  const value = '{"pincode":"5f';
  simulator.account(email).storages = [
    { appLicationId: applicationId, isPanelLevel: false, value },
  ];
  await comeHome();
  await settle();
  expect(notices()).toEqual([]);
  // Compares the raw text, since `kept` would throw on it.
  expect(simulator.account(email).storages[0]?.value).toBe(value);

  forgetPin();
  // Not awaited here, because `settle` has to move the fake clock in the meantime.
  void resetForgottenPincode({ email, password });
  await settle();
  expect(notices()).toEqual(tellsDefaultPin);
  expect([kept(), pincodeService.storedPincode]).toEqual([defaultPin, defaultPin]);
});

test("a PIN that an older version stored on the phone is replaced by the account's PIN or the default PIN", async () => {
  // The old format holds the PIN itself, not its digest, together with the account it belongs to.
  const leaveOldPin = () =>
    storage.set("pincode", btoa(JSON.stringify({ pincode: "4711", username: email })));
  keep(chosenPin);
  leaveOldPin();
  await comeHome();
  await settle();
  expect([notices(), kept()]).toEqual([[], chosenPin]);

  // A second login within the same test, this time to an account that has no PIN.
  sessionState.logout();
  dataModel.session.set({ username: email, password, panelId: 1001, logged: true });
  keep();
  leaveOldPin();
  await comeHome();
  await settle();
  // The old PIN is still in use on the phone, as a digest, until the message is answered.
  expect(pincodeService.storedPincode).toBe(await digestPincode("4711"));
  const tellsReset = expect.stringContaining(`Your PIN will now be reset to ${defaultCode}`);
  expect(notices()).toEqual([tellsReset]);
  await answer("OK");
  expect(kept()).toBe(defaultPin);
});

test("the reminder of an expiring password waits until a poll has returned the user's record, and is replaced by the next", async () => {
  // Undefined stands for a user's record that hasn't arrived: `handlePasswordPolicy` then returns
  // without a reminder and without noting it as handled.
  const days = vi.spyOn(userManager, "getPasswordExpirationDays").mockReturnValue(undefined);
  appState.unset("passwordPolicyAlreadyHandled");
  const isTold = () => popupManager.isPopupOpen("changePassword");
  await comeHome({ Response: 22 });
  handlePasswordPolicy();
  expect(isTold()).toBe(false);
  // The listener for the first poll with data calls `handlePasswordPolicy` again and now finds 2
  // days, few enough to show the reminder in an armed house, too.
  days.mockReturnValue(2);
  await settle();
  // The first message says that the hub is offline.
  await answer("OK");
  expect(isTold()).toBe(true);
  // The next day's reminder replaces it.
  updateAgent.stopPolling();
  days.mockReturnValue(1);
  appState.unset("passwordPolicyAlreadyHandled");
  handlePasswordPolicy();
  const [reminder, ...others] = popupManager.popupStack;
  expect(reminder?.view?.el.textContent).toMatch(/in\s+1\s+days/);
  // The first reminder must be gone, not just covered by the second.
  expect(others).toEqual([]);
});

test("if the app's lock asks for a PIN but the account has none, a message announces the logout", async () => {
  keep();
  await comeHome();
  pincodeService.askForPincode(() => {}, true);
  await settle();
  const [message] = document.querySelectorAll<HTMLElement>(".blocking-layer-popups-container > *");
  expect(message?.textContent).toContain("You will be logged out in order to reset your PIN.");
  expect(location.hash).not.toBe("#logout");
  // The logout starts only with this tap, so the user can read the message first.
  message?.querySelector("button")?.click();
  expect(location.hash).toBe("#logout");
  // Nothing is noted on this phone, since another phone may set a PIN before the next login here.
  expect(storage.get("resetPincodeUserData")).toBeUndefined();
});
