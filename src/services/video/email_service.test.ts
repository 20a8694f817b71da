/*
 * Checks the e-mailing of clips from the "video:play" message to the request and to what the user
 * is told. The simulator takes the place of `fetch`, and `told` collects the titles of messages
 * and the word "sent" for a toast. A test puts the clip into the history before it publishes
 * "video:play", because the service looks the clip up at that moment.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { eventsManager } from "@/services/history/events_manager";
import { HistoryEvent } from "@/services/history/history_event";
import { dataModel } from "@/services/session/data_model";
import type { EventRecord } from "@/wire/events";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { emailService } from "./email_service";

const demo = accounts.demo.email;
/**
 * The subscriptions below are made once for the whole file and go on writing to this array, so it
 * is emptied before each test and never replaced.
 */
const told: string[] = [];
PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(options?.modelParams.title);
});
emailService.on("doToast", () => told.push("sent"));

let simulator: Simulator;

/** Puts a clip of the hall's camera into the history. */
function takeClip(code: number, UserName = "Ann"): void {
  const { hub, device } = {
    hub: simulator.house().hub,
    device: simulator.house().device("Hall camera"),
  };
  // The event just noted is expected to be the first one in the hub's list.
  hub.note(code, { device });
  const [event] = hub.events;
  // The tests open the clip by this id, as the text "57". An empty `UserName` stands for a clip
  // that no user took.
  Object.assign(event as EventRecord, { ImageGroupId: 57, UserName });
  eventsManager.reset([HistoryEvent.read(event as EventRecord)]);
}

beforeEach(() => {
  // A time without a zone is read as local time. The e-mail shows 22:15:30 as 10:15:30 PM.
  vi.useFakeTimers({ now: new Date("2019-12-31T22:15:30") });
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.stubGlobal("appProperties", { ...appProperties, productName: "Home App" });
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: demo, password, panelId: "1001" });
  told.length = 0;
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

// The first two rows leave out the user, so `takeClip` fills in Ann. The alarm clip gets the
// security text despite her name, so there the code decides. The last row passes an empty text,
// which doesn't trigger the default.
test.each([
  [
    "a clip of an alarm",
    412,
    "Attached is a security video taken by Hall camera at 12/31/2019, 10:15:30 PM",
  ],
  [
    "a clip that a user recorded",
    411,
    "Attached is a video file from Hall camera, taken by Ann at 12/31/2019, 10:15:30 PM",
  ],
  [
    "a clip that a rule recorded",
    418,
    "Attached is a security video taken by Hall camera at 12/31/2019, 10:15:30 PM",
    "",
  ],
])("%s is sent to the user's own address", async (_clip, code, emailBody, user?: string) => {
  takeClip(code, user);
  PubSubService.publish("video:play", "57");
  await emailService.sendRequest();
  // The array has to match in length too, so exactly one request was sent.
  expect(simulator.sent("SendVideoViaEmail")).toMatchObject([
    {
      toEmailAddress: demo,
      emailSubject: "Home App - video file",
      emailBody,
      attachmentName: "Home App Video Taken At 12-31-2019 10-15-30 PM",
      videoSessionId: 57,
    },
  ]);
  expect(told).toEqual(["sent"]);
  expect(simulator.complaints).toEqual([]);
});

// The whole of `told` is compared, so a second message from another place would fail the test.
// Only the first row expects the service's own failure message.
test.each([
  ["the clip can't be converted", 34, "Sending Email"],
  ["the user's address isn't confirmed", 321, "Attention"],
  ["the hub isn't connected", 22, "No Response"],
])(
  "one message opens if the server refuses to send a clip by e-mail because %s",
  async (_reason, code, title) => {
    takeClip(411);
    PubSubService.publish("video:play", "57");
    simulator.faults.add({ refuse: code });
    await emailService.sendRequest();
    expect(told).toEqual([title]);
  },
);

test.each([
  ["is sent by e-mail after a question about the address", true, ["sent"]],
  ["isn't sent by e-mail if the user closes the question about the address", false, []],
])("a clip %s", async (_what, isWanted, end) => {
  const asked: unknown[] = [];
  // Answers the dialog in place of the user. It has to be removed before the test ends, or it
  // would answer the dialogs of later tests as well.
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName, options, ...popup }) => {
    if (popupName !== "dialog") return;
    asked.push(options?.modelParams);
    // Reports the closing only after this subscriber has finished, so a call of `acceptCb` below
    // comes before it.
    const whenGone = (tell: () => void) => queueMicrotask(tell);
    popup.opened?.({ close() {}, whenGone });
    if (isWanted) popup.acceptCb?.();
  });
  takeClip(411);
  PubSubService.publish("video:play", "57");
  await emailService.send();
  remove();
  expect(asked).toEqual([
    {
      title: "Send Video Via Email",
      message: `The video clip will be sent to ${demo}`,
      buttonCancel: "Close",
      buttonOk: "OK",
    },
  ]);
  // `end` has one entry if the clip is sent and none otherwise, so its length is also the expected
  // number of requests.
  expect([simulator.sent("SendVideoViaEmail").length, told]).toEqual([end.length, end]);
});

test("if the open clip isn't in the history, no e-mail is sent, not even with the clip that was open before", async () => {
  takeClip(411);
  PubSubService.publish("video:play", "57");
  // No list has a clip 58, so this has to clear the clip 57 that was remembered before.
  PubSubService.publish("video:play", "58");
  await emailService.sendRequest();
  expect(simulator.sent("SendVideoViaEmail")).toEqual([]);
  expect(told).toEqual(["Sending Email"]);
});
