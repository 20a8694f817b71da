/*
 * Plays alarms through the popup manager, the alarm service and the push handler, and checks which
 * popups are open afterwards. `report` takes the place of a poll, `location.hash` decides which
 * screen the user is on, and `popup` reads the texts of the stack, the topmost last. The services
 * are started once and live through all tests, so `endHub` runs after each one, and several tests
 * also close their own messages.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { openPage } from "@/app";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { Popup } from "@/common/popups/popup";
import { popups } from "@/popups";
import { alarmService } from "@/services/arming/alarm_service";
import { hubsService } from "@/services/hub/hubs_service";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import { type PopupRow, popupManager } from "@/services/popups/popup_manager";
import { pushHandler } from "@/services/push/push_handler";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import type { SystemState } from "@/wire/hubs";

/**
 * The tags in the name must come out as plain letters. If the popup inserted the name as markup,
 * `textContent` would give just "Door" and the expected texts wouldn't match.
 */
const intrusion = {
  AlarmState: 1,
  DeviceName: "<b>Door</b>",
  AlarmStateTime: "2018-01-17T15:14:31Z",
};

/**
 * A bare popup for three rows whose contents don't matter here, only when they open and close.
 */
const work: PopupRow = { rank: "other", make: (options) => new Popup(options) };

/**
 * Runs of white space are joined, so the expected texts don't depend on how the templates are laid
 * out.
 */
const popup = () =>
  popupManager.popupStack.map(({ view }) => view?.el.textContent?.replace(/\s+/g, " ").trim());

/** Taps a button on the home screen, after which popups aren't held back any more. */
function pressDisarm(): void {
  // The button has no handler of its own. What counts is that its click bubbles up from inside the
  // container of the views.
  const button = document.createElement("button");
  document.querySelector(".views-container")?.append(button);
  button.click();
  button.remove();
}

/** Publishes a system state, as happens after a poll. */
function report(systemState: Partial<SystemState>) {
  // An `AlarmState` of 0, or none at all, goes out as an update without an alarm.
  const topic = systemState.AlarmState ? "SystemAlarmed" : "UpdateAlarm";
  PubSubService.publish(`PanelsSynchronizationService:${topic}`, { systemState });
}

beforeAll(() => {
  openPage();
  popupManager.start({
    ...popups,
    dashboardTutorial: work,
    changeHub: work,
    installationToolDashboard: work,
  });
  appState.connect({ alarmService });
  appState.start();
  alarmService.start();
});
beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
});
afterEach(() => endHub());

test.each([
  ["an intrusion", intrusion, "Alert 03:14 PM Detection <b>Door</b> CloseView"],
  ["smoke", { ...intrusion, AlarmState: 4 }, "Alert 03:14 PM Smoke <b>Door</b> CloseView"],
  ["broken glass", { AlarmState: 6, DeviceName: null }, "Alert Broken glass detected CloseView"],
  [
    "sirens without an alarm",
    { ...intrusion, AlarmState: 254 },
    "Event 03:14 PM All sirens CloseView",
  ],
])("a popup shows %s on every screen but the home screen", (_what, state, text) => {
  // The alarm is first met on the home screen, so the same report in the settings opens nothing.
  // Only after a report with state 0 does it count as new and get its popup.
  location.hash = "#dashboard";
  report(state);
  location.hash = "#settings";
  report(state);
  expect(popup()).toEqual([]);
  report({ AlarmState: 0 });
  report(state);
  expect(popup()).toEqual([text]);
});

test("the popup of a second alarm replaces the first one's, and stays until it is answered", () => {
  location.hash = "#settings";
  report(intrusion);
  report({ ...intrusion, AlarmState: 2 });
  // Neither a general request to close nor the end of the alarm may remove this popup. Only its
  // own button does, and that leads to the home screen.
  popupManager.closeCurrentPopup();
  report({ AlarmState: 0 });
  expect(popup()).toEqual([expect.stringContaining("Panic")]);
  popupManager.popupStack[0]?.view?.find(".js-accept")?.click();
  expect([popup(), location.hash]).toEqual([[], "#dashboard"]);
});

test("an alarm that goes on is shown again when the user returns to the app", () => {
  updateAgent.agentModel.set({ firstPolling: true });
  location.hash = "#settings";
  report(intrusion);
  popupManager.popupStack[0]?.view?.find(".js-cancel")?.click();
  report(intrusion);
  expect(popup()).toEqual([]);
  // Before this, the alarm that the user has dismissed stays away although it is reported again.
  // Once the polls have been stopped, the same report opens a popup anew.
  updateAgent.stopPolling();
  report(intrusion);
  expect(popup()).toHaveLength(1);
});

test("an alarm closes the tutorial and the list of hubs on the home screen, and covers the installation tool", () => {
  location.hash = "#dashboard";
  popupManager.openPopup("dashboardTutorial");
  popupManager.openPopup("changeHub");
  report(intrusion);
  expect(popup()).toEqual([]);
  const options = { preventClose: true };
  popupManager.openPopup("installationToolDashboard", undefined, undefined, options);
  // Over the installation tool the alarm does get a popup, even on the home screen. Accepting it
  // also closes the tool beneath, although that was opened with `preventClose`.
  report({ ...intrusion, AlarmState: 4 });
  expect(popup().at(-1)).toContain("Smoke");
  popupManager.popupStack.at(-1)?.view?.find(".js-accept")?.click();
  expect(popup()).toEqual([]);
});

test.each([
  ["in the settings", "#settings"],
  ["on the home screen", "#dashboard"],
])("%s, messages wait until an alarm is over", (_where, address) => {
  const message = (title: string) =>
    popupManager.openPopup("message", undefined, undefined, { modelParams: { title } });
  const read = () => popupManager.popupStack[0]?.view?.find(".js-cancel")?.click();
  location.hash = address;
  message("First");
  message("Second");
  report(intrusion);
  // In the settings this answers the alarm's popup and leads to the home screen, so both cases go
  // on from the same place.
  popupManager.popupStack.at(-1)?.view?.find(".js-accept")?.click();
  message("Saved");
  expect(popup()).toEqual([]);
  // The tap lets new messages through but doesn't bring back the three from before it: "Not
  // disarmed" is shown at once, while "First", "Second" and "Saved" wait for state 0 and then come
  // one at a time, in the order in which they were opened.
  pressDisarm();
  message("Not disarmed");
  expect(popup()).toEqual([expect.stringContaining("Not disarmed")]);
  read();
  report(intrusion);
  expect(popup()).toEqual([]);
  report({ AlarmState: 0 });
  expect(popup()).toEqual([expect.stringContaining("First")]);
  read();
  expect(popup()).toEqual([expect.stringContaining("Second")]);
  read();
  expect(popup()).toEqual([expect.stringContaining("Saved")]);
  read();
});

const goToSettings = () => {
  location.hash = "#settings";
};

test.each([
  ["until the alarm is over", () => report({ AlarmState: 0 })],
  ["until the user leaves the home screen", goToSettings],
])(
  "during an alarm on the home screen, push messages wait %s, but another house's alarm is told at once",
  async (_end, end) => {
    const { NotificationAlarmEvent, TagLockedOut } = codes.pushedEvents;
    const inFront = { foreground: true, wasTapped: false, arrivedAt: Date.now() };
    const receive = (panelId: number, eventCode: number, body: string) =>
      pushHandler.fcmOnNotification({ ...inFront, panelId, eventCode, body });
    // Reduces each popup to the body of its message, so that titles and other words in it don't
    // matter.
    const told = () => popup().map((text) => text?.match(/Door opened|Left open|On fire/)?.[0]);
    const read = () => popupManager.popupStack[0]?.view?.find(".js-cancel")?.click();
    // Hub 1001 is the one in use; 1002 and 1003 are other hubs of the same user.
    dataModel.session.set({ panelId: 1001 });
    dataModel.setGeneralData({ isBLReadyForPushNotificationFromAnotherHub: true });
    hubsService.reset([
      { Id: 2, PanelId: 1002 },
      { Id: 3, PanelId: 1003 },
    ] as never);
    location.hash = "#dashboard";
    report(intrusion);
    pressDisarm();
    // Both messages are held back despite the tap on the home screen: the first is about the hub
    // in use, the second comes from another hub but isn't an alarm. The fire in hub 1003 is told
    // at once.
    await receive(1001, NotificationAlarmEvent, "Door opened");
    await receive(1002, TagLockedOut, "Left open");
    expect(told()).toEqual([]);
    await receive(1003, codes.alarmEvents.FireAlarm, "On fire");
    expect(told()).toEqual(["On fire"]);
    read();
    expect(told()).toEqual([]);
    end();
    // The first message may take a moment to appear, so it is waited for. After that, closing one
    // message shows the next immediately.
    await vi.waitFor(() => expect(told()).toEqual(["Door opened"]));
    read();
    expect(told()).toEqual(["Left open"]);
    read();
    // After the alarm, a tap holds nothing back.
    await receive(1001, NotificationAlarmEvent, "Door opened");
    expect(told()).toEqual(["Door opened"]);
    read();
  },
);

test.each([
  ["an alarm that is over doesn't hold back a message", true, false],
  ["a message that can't wait (`isUrgent`) is shown even during an alarm", false, true],
])("%s", (_title, isOver, isUrgent) => {
  location.hash = "#settings";
  const options = { modelParams: { title: "Told" }, isUrgent };
  const message = popupManager.openPopup("message", undefined, undefined, options);
  report(intrusion);
  // The alarm's popup outlasts the alarm, so it still has to be accepted before the message can be
  // seen again.
  if (isOver) report({ AlarmState: 0 });
  popupManager.popupStack.at(-1)?.view?.find(".js-accept")?.click();
  expect(popup()).toEqual([expect.stringContaining("Told")]);
  message?.close();
});

test("another house's alarm that waits behind a message is told as soon as an alarm hides the message", () => {
  const open = (title: string, isUrgent: boolean) =>
    popupManager.openPopup("message", undefined, undefined, { modelParams: { title }, isUrgent });
  location.hash = "#dashboard";
  report({ AlarmState: 0 });
  const messages = [open("Unread", false), open("Fire in the cottage", true)];
  // Being urgent doesn't put a message ahead of one that is already on the screen. The alarm then
  // hides the ordinary message, which makes room for the urgent one.
  expect(popup()).toEqual([expect.stringContaining("Unread")]);
  report(intrusion);
  expect(popup()[0]).toContain("Fire in the cottage");
  for (const message of messages) message?.close();
});

test("after a hub switch, the new hub's alarm is shown, even if it is the same as the old hub's", () => {
  location.hash = "#settings";
  report(intrusion);
  // Without this, the second report would count as the same alarm going on and would open nothing.
  endHub();
  expect(popup()).toEqual([]);
  report(intrusion);
  expect(popup()).toHaveLength(1);
});
