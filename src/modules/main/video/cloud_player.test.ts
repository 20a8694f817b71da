/*
 * Tests the player for cloud cameras, both live and with stored video, without a network or real
 * waiting. The calls that start and stop streams are replaced by spies, and the tests play the
 * server's part by triggering the events of the playback service. Pictures, messages and steps
 * back are collected in shared lists, which are emptied before each test. Time is faked, so a
 * timeout passes only when a test advances the clock.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { cameramanagerPlayback as playback } from "@/services/cameras/cloud_playback";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService as accounts } from "@/services/hub/external_party_accounts_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { cloudCamera } from "@/testing/devices";
import { takePhoneTo } from "@/testing/phone_zone";
import type { DeviceRecord } from "@/wire/devices";
import { CloudPlayer } from "./cloud_player";
import { StoredPlayback } from "./stored_playback";

const requested: FakeImage[] = [];
/**
 * Stands in for the browser's Image and loads nothing. A test decides the fate of a picture by
 * calling its onload or onerror, which the player has set.
 */
class FakeImage {
  onload = () => {};
  onerror = () => {};
  src = "";
  constructor() {
    requested.push(this);
  }
}

const heard: string[] = [];
PubSubService.subscribe("openPopup", ({ options }) => {
  heard.push(String(options?.modelParams.message));
});
PubSubService.subscribe("openToast", (toast) => {
  heard.push(typeof toast === "string" ? toast : toast.message);
});
// Kept in the same list as the messages, so that a test can check their order, too.
PubSubService.subscribe("routeBack", () => heard.push("back"));

const spy = () => ({
  live: vi.spyOn(playback, "startPlaybackLive").mockReturnValue(),
  recorded: vi.spyOn(playback, "startPlaybackRecorded").mockReturnValue(),
  stop: vi.spyOn(playback, "stopPlayback").mockReturnValue(),
  ask: vi.spyOn(accounts, "externalPartyGetRecordings"),
});
let calls = spy();

let player: CloudPlayer;
/**
 * Puts the camera into the manager before the player is made, so both hold the same object.
 */
const open = (fields: Partial<DeviceRecord> = {}) => {
  const camera = cloudCamera({ ExternalAvailable: true, ...fields });
  devicesManager.reset([camera]);
  player = new CloudPlayer(camera);
  return player;
};
/**
 * Sets the server's next answers. Without arguments it replies that there are no recordings.
 */
const answer = (...Recordings: unknown[]) =>
  calls.ask.mockResolvedValue({
    kind: "reply",
    reply: { Response: 0, ExternalPartyRecordings: { Recordings } },
  } as never);

beforeEach(() => {
  // The dates in the tests are chosen relative to this noon. It has no time zone, so it is noon on
  // the phone's clock.
  vi.useFakeTimers({ now: new Date("2026-05-04T12:00:00") });
  vi.stubGlobal("Image", FakeImage);
  calls = spy();
  requested.length = 0;
  heard.length = 0;
  // The hub has the phone's time zone.
  panelSettings.set({
    Value: { OffsetFromUtcInMinutes: -new Date().getTimezoneOffset() } as never,
  });
  // 72 hours are the 3 days that the message about old video names.
  accounts.updateData({ Cameramanager: { ServicePackage: { StorageHours: 72 } } } as never);
  // Runs after each test. The player is closed while the timers are still fake, so that none of
  // its timers is left behind.
  return () => {
    player.close();
    vi.useRealTimers();
  };
});

test("a live view shows one picture after the other until the user leaves", () => {
  open().play();
  expect(calls.live).toHaveBeenCalledWith(player.camera, true, false, false);
  playback.trigger("cameramanager:streamStart");
  requested[0]?.onload();
  // The first picture has loaded, and the second has been requested at once.
  expect([player.phase, player.picture, requested.length]).toEqual(["playing", requested[0], 2]);
  vi.advanceTimersByTime(3000);
  // Three seconds without a new picture bring back the loading state, though the stream hasn't
  // ended.
  expect(player.phase).toBe("loading");
  requested[1]?.onload();
  expect(player.phase).toBe("playing");
  player.close();
  // A picture, an error and 40 seconds that arrive after closing must change nothing: no fourth
  // request, no message.
  requested[2]?.onload();
  playback.trigger("cameramanager:streamError", 403);
  vi.advanceTimersByTime(40_000);
  expect(player.phase).toBe("over");
  expect(requested).toHaveLength(3);
  expect(heard).toEqual([]);
  expect(calls.stop).toHaveBeenLastCalledWith(true);
});

test("a live view requests the next picture once the last one has loaded, or 200 ms after it has failed", () => {
  open().play();
  playback.trigger("cameramanager:streamStart");
  requested[0]?.onload();
  expect(requested).toHaveLength(2);
  requested[1]?.onerror();
  vi.advanceTimersByTime(199);
  expect(requested).toHaveLength(2);
  vi.advanceTimersByTime(1);
  expect(requested).toHaveLength(3);
  requested[2]?.onerror();
  // The third picture has just failed, so a new request is due in 200 ms. Stopping has to cancel
  // it.
  player.stop();
  vi.advanceTimersByTime(1000);
  expect(requested).toHaveLength(3);
});

test.each([
  [
    "the camera is online",
    "asks to try again later",
    true,
    "Connection time out, please try again in a few minutes.",
  ],
  [
    "the camera is offline",
    "says so",
    false,
    "The HD camera may be offline. Check the camera's network connectivity and try again.",
  ],
])(
  "if %s, a stream without pictures ends after 30 seconds with a message that %s",
  (_state, _message, ExternalAvailable, message) => {
    open({ ExternalAvailable }).play();
    vi.advanceTimersByTime(30_000);
    expect([player.phase, heard]).toEqual(["over", [message]]);
    // The timeout stops the stream with false, whereas closing the player stops it with true.
    expect(calls.stop).toHaveBeenCalledWith(false);
  },
);

test("a failed live view shows the error's code, and the player closes when the camera is turned off", () => {
  open().play();
  playback.trigger("cameramanager:streamError", 403);
  // Taking the messages out empties the list, so the last check sees only what follows.
  expect(heard.splice(0)[0]).toMatch(/network connectivity and try again\. \(403\)$/);
  player.play();
  player.camera.set({ ZoneProfile: "Private" });
  // A further change of a camera that is already off must not close the player a second time.
  player.camera.set({ Name: "Garden" });
  expect(heard).toEqual(["back", expect.stringMatching(/^Video Transmission is turned off/)]);
});

test("the player closes when a full poll shows that its camera was turned off", () => {
  open().play();
  // The manager gets a newly made camera here, while the test before changes the one that the
  // player holds.
  devicesManager.reset([cloudCamera({ ZoneProfile: "Private" })]);
  expect(heard).toEqual(["back", expect.stringMatching(/^Video Transmission is turned off/)]);
});

test("after a change of quality, the live view starts again half a second later", () => {
  open().play();
  player.toggleQuality();
  vi.advanceTimersByTime(499);
  expect(calls.live).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  // The second argument has turned from true to false; it is the one that follows the quality.
  expect(calls.live).toHaveBeenLastCalledWith(player.camera, false, false, false);
});

test("stored video plays on into the next hour, and a step back plays the hour before from its start", async () => {
  const stored = new StoredPlayback(open(), new Date("2026-05-04T10:25:13"));
  answer({});
  await stored.resume();
  expect(calls.recorded).toHaveBeenLastCalledWith(
    player.camera,
    true,
    false,
    "04-05-2026",
    "10:25:13",
    false,
  );
  const play = (time: string) =>
    playback.trigger("cameramanager:onRecordedVideoTimestamp", Date.parse(`2026-05-04T${time}`));
  play("10:31:07");
  // The bar counts seconds from the start of the hour: 31 minutes and 7 seconds are 1867.
  expect(stored.barValue).toBe(31 * 60 + 7);
  expect(stored.date).toEqual(new Date("2026-05-04T10:31:07"));
  // Both times lie in the last second of the hour. The first moves the window on to 11:00, and the
  // second must not push it on to 12:00.
  for (const time of ["10:59:59", "10:59:59.500"]) {
    play(time);
    expect(stored.window.start).toEqual(new Date("2026-05-04T11:00:00"));
  }

  stored.moveByStep(-1);
  // The stream from before that step starts late.
  playback.trigger("cameramanager:streamStart");
  // This time belongs to the old stream. If it were taken over, the date would jump back to 11:00.
  play("11:00:01");
  expect(stored.date).toEqual(new Date("2026-05-04T10:00:00"));
  // The asynchronous form also lets the promise of the server's answer settle, which the start of
  // the stream waits for.
  await vi.advanceTimersByTimeAsync(1000);
  expect(calls.recorded).toHaveBeenLastCalledWith(
    player.camera,
    true,
    false,
    "04-05-2026",
    "10:00:00",
    false,
  );
  stored.close();
});

test("when daylight saving time skips 2:00, a step back in stored video leads from 3:20 to 1:00", () => {
  // Has to come before the dates are parsed, since they are read in the phone's time zone.
  takePhoneTo("America/New_York");
  const stored = new StoredPlayback(open(), new Date("2026-03-08T03:20:00"));
  stored.moveByStep(-1);
  // The clock jumps from 2:00 to 3:00 that night, so the hour before 3:00 starts at 1:00. Setting
  // the hour of a Date to 2 would give 3:00 again.
  expect(stored.date).toEqual(new Date("2026-03-08T01:00:00"));
  stored.close();
});

test.each([
  [
    "the video was taken only two minutes ago",
    "2026-05-04T11:58:00",
    /^There is no stored video/,
    0,
  ],
  [
    "the video is older than the plan allows",
    "2026-04-30T12:00:00",
    /^Viewing stored video older than 3 days is not supported/,
    0,
  ],
  ["the server has no video of that time", "2026-05-04T09:00:00", /^There is no stored video/, 1],
])(
  "instead of stored video, a message is shown if %s",
  async (_reason, date, message, questions) => {
    const stored = new StoredPlayback(open(), new Date(date));
    answer();
    await stored.resume();
    expect(heard).toEqual([expect.stringMatching(message)]);
    // The first two cases are settled by the date alone, without asking the server: two minutes is
    // too recent, and four days exceed the plan's three.
    expect(calls.ask).toHaveBeenCalledTimes(questions);
    expect(calls.recorded).not.toHaveBeenCalled();
    stored.close();
  },
);

test("a message says why stored video ends at once, even if the server isn't asked for recordings a second time", async () => {
  const stored = new StoredPlayback(open(), new Date("2026-05-04T09:00:00"));
  answer({});
  await stored.resume();
  // A duplicate brings no reply, so the message has to come from the stream's own error code.
  calls.ask.mockResolvedValue({ kind: "duplicate" });
  playback.trigger("cameramanager:streamError", 402);
  // The server is asked before the message appears, so the test has to wait for it.
  await vi.waitFor(() => expect(heard).toEqual([expect.stringMatching(/ \(402\)$/)]));

  calls.ask.mockResolvedValue({ kind: "reply", reply: { Response: 151 } } as never);
  await stored.resume();
  expect(heard.at(-1)).toMatch(/^There was an error/);
  stored.close();
});

test("stored video doesn't start if the user pauses it before the server has answered", async () => {
  const stored = new StoredPlayback(open(), new Date("2026-05-04T09:00:00"));
  answer({});
  // Not awaited yet, so that the pause falls between the question and the answer.
  const asked = stored.resume();
  stored.pause();
  await asked;
  expect(calls.recorded).not.toHaveBeenCalled();
  stored.close();
});
