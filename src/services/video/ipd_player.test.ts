/*
 * Runs the player against a simulated server on a fake clock, so that waits of many seconds pass
 * at once. `openClip` and `openLive` fill the lists in which the player looks up its subject, then
 * start it. The tests compare its phase and the number of pictures shown with the requests that
 * the simulator received. Popups and steps back are caught on the bus, where the subscriptions
 * last for the whole run.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { eventsManager } from "@/services/history/events_manager";
import { HistoryEvent } from "@/services/history/history_event";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub, endSession } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import { toSequence } from "../../../simulator/film";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { IpdPlayer } from "./ipd_player";

const demo = accounts.demo.email;
const popups: { message: unknown; close: () => void }[] = [];
// Keeps the cancel callback with the message, so that a test can close the popup as a user would.
PubSubService.subscribe("openPopup", ({ popupName, cancelCb, options }) => {
  const close = (cancelCb ?? (() => {})) as () => void;
  if (popupName === "message") popups.push({ message: options?.modelParams.message, close });
});
const wentBack = vi.fn();
PubSubService.subscribe("routeBack", wentBack);

/**
 * Moves on by ten minutes before each test. The time of the last stopped live view outlives a
 * test, and without the gap the next live view might have to wait for up to five seconds.
 */
let now = Date.parse("2026-05-04T08:00:00Z");
let simulator: Simulator;
let player: IpdPlayer;
let shown: string[] = [];

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

function open(kind: "camera" | "video", id: number | string): IpdPlayer {
  player = new IpdPlayer(kind, id);
  shown = [];
  // "change" also comes with a new phase while the picture stays the same, so only a new address
  // counts. Each showing creates a new address, which is why a repeated clip counts its pictures
  // again.
  player.on("change", () => {
    if (player.picture && player.picture !== shown.at(-1)) shown.push(player.picture);
  });
  player.play();
  return player;
}

function openLive(): IpdPlayer {
  const camera = simulator.house().device("Hall camera");
  // The player looks up its camera once, in the constructor, so the list has to be filled before
  // `open`.
  devicesManager.reset([new Device(camera)]);
  return open("camera", String(camera.PkId));
}

function openClip(): IpdPlayer {
  const { hub, device } = {
    hub: simulator.house().hub,
    device: simulator.house().device("Hall camera"),
  };
  const event = hub.note(412, { device, hasClip: true });
  eventsManager.reset([HistoryEvent.read(event)]);
  return open("video", String(event.ImageGroupId));
}

beforeEach(() => {
  now += 600_000;
  vi.useFakeTimers({ now });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: demo, password, panelId: "1001" });
  popups.length = 0;
  wentBack.mockClear();
  // Vitest calls the returned function after each test. The player is closed first, so that its
  // timers are cleared on the fake clock that made them.
  return () => {
    player.close();
    vi.useRealTimers();
  };
});

test("a clip that has ended can be played again without another download", async () => {
  openClip();
  expect(player.phase).toBe("loading");
  await wait(1);
  expect([player.phase, shown.length]).toEqual(["playing", 5]);
  await wait(5);
  expect([player.phase, shown.length]).toEqual(["over", 24]);
  // The clip is complete, so the player starts again at its first picture without a request: 24
  // pictures and another 24 make 48.
  player.toggle();
  await wait(6);
  expect([player.phase, shown.length]).toEqual(["over", 48]);
  expect(simulator.sent("GetVideo")).toHaveLength(1);
  expect(simulator.complaints).toEqual([]);
});

test("a clip that is paused during its download stays paused, and later goes on at the same picture", async () => {
  openClip();
  await wait(0.05);
  player.toggle();
  const before = shown.length;
  await wait(3);
  // Pictures that arrive during the pause are only queued. The total of 24 at the end shows that
  // none was skipped or shown twice.
  expect([player.phase, shown.length]).toEqual(["paused", before]);
  player.toggle();
  await wait(6);
  expect([player.phase, shown.length]).toEqual(["over", 24]);
});

test("a live view that the user stops and starts again begins only five seconds after the stop", async () => {
  openLive();
  await wait(2);
  expect([player.phase, shown.length]).toEqual(["playing", 9]);
  player.toggle();
  expect(player.phase).toBe("over");
  expect(simulator.sent("StopVideo")).toMatchObject([{ email: demo, panelId: 1001, cameraId: 1 }]);
  await wait(2);
  player.toggle();
  // The stop was 2 seconds ago, so 3 of the 5 seconds remain. After 2.9 seconds there is still one
  // `StartVideo`, and 0.2 seconds later there are two.
  await wait(2.9);
  expect([player.phase, simulator.sent("StartVideo").length]).toEqual(["loading", 1]);
  await wait(0.2);
  expect([player.phase, simulator.sent("StartVideo").length]).toEqual(["playing", 2]);
  player.toggle();
  // With the clock an hour back, the computed wait would be 3,605 seconds. `timeUntilLiveView`
  // caps it at 5, so 5.1 seconds are enough.
  vi.setSystemTime(Date.now() - 3_600_000);
  player.toggle();
  await wait(5.1);
  expect([player.phase, simulator.sent("StartVideo").length]).toEqual(["playing", 3]);
});

test("a live view is shown as loading when no pictures come, and skips some if too many come at once", async () => {
  let send = (_pictures: number) => {};
  // `start` runs while the stream is being constructed, so `send` is usable right afterwards. The
  // stream is never closed, so silence here means a stall and not an end.
  const body = new ReadableStream<Uint8Array>({
    start: (controller) => {
      send = (pictures) =>
        controller.enqueue(toSequence(Array.from({ length: pictures }, () => new Uint8Array(9))));
    },
  });
  const headers = { "Command-Result": JSON.stringify({ Response: 0 }) };
  vi.stubGlobal("fetch", async () => new Response(body, { headers }));
  openLive();
  send(1);
  await wait(1);
  expect(player.phase).toBe("playing");
  await wait(3);
  expect(player.phase).toBe("loading");
  // The player must be loading again within nine seconds. Three of them are the stall, so the
  // pictures shown after this burst may last six seconds at most.
  send(60);
  await wait(1);
  expect(player.phase).toBe("playing");
  await wait(8);
  expect(player.phase).toBe("loading");
});

test("an alarm ends the live view, and a message says why it can't start again", async () => {
  openLive();
  await wait(1);
  simulator.house().alarm("intrusion", "Front door");
  await wait(1);
  // The server ended the stream, so `#finish` forgets the view before `#end` runs and no
  // `StopVideo` is sent. Hence no pause is counted either, and the next `play` reaches the server
  // within 0.1 seconds.
  expect([player.phase, simulator.sent("StopVideo").length]).toEqual(["over", 0]);
  player.play();
  await wait(0.1);
  expect(popups).toMatchObject([
    { message: expect.stringContaining("Security video is in process") },
  ]);
});

test.each<[string, () => void]>([
  ["the screen closes", () => player.close()],
  [
    "the user logs out",
    () => {
      // The account is emptied before the session ends. `StopVideo` must still carry the old one,
      // which the player took when it described the view.
      dataModel.session.set({ username: "", password: "" });
      endSession();
    },
  ],
  ["the user switches to another hub", endHub],
  ["an idle browser locks itself", () => pincodeService.trigger("desktopPincodeTimeout")],
  ["the server ends the session", () => sessionState.trigger("shutOut")],
])("the camera of a live view stops filming when %s", async (_when, leave) => {
  openLive();
  await wait(1);
  leave();
  await wait(1);
  expect(simulator.sent("StopVideo")).toMatchObject([{ email: demo, password }]);
  expect(simulator.house().hub.filming).toBe("nothing");
  const count = shown.length;
  // Longer than the default patience of 30 seconds, so a timer that was left running would show up
  // as a popup.
  await wait(40);
  expect([shown.length, popups.length, wentBack.mock.calls.length]).toEqual([count, 0, 0]);
});

test("a live view that opens behind the app's lock begins only after the PIN", async () => {
  const isLocked = vi.spyOn(blockingLayerPopupManager, "isLocked").mockReturnValue(true);
  openLive();
  await wait(9);
  expect([player.phase, simulator.sent("StartVideo").length]).toEqual(["over", 0]);
  // The lock has to be lifted before the event, because `play` asks `isLocked` again and would
  // otherwise go on waiting.
  isLocked.mockRestore();
  blockingLayerPopupManager.trigger("pincodePopupClose");
  await wait(1);
  expect([player.phase, simulator.sent("StartVideo").length]).toEqual(["playing", 1]);
});

// The list of popups must match exactly, so a refusal that has its own handler may not bring up
// the general message as well. Code 68 has no handler and gets the general one.
test.each<[string, () => void, string]>([
  [
    "another live view is running already",
    () => simulator.faults.add({ refuse: 70 }),
    "Another live video view",
  ],
  [
    "the server refuses with an unknown code",
    () => simulator.faults.add({ refuse: 68 }),
    "Video can't be played",
  ],
  [
    "the server's answer can't be read",
    () => simulator.faults.add({ garble: true }),
    "Video can't be played",
  ],
  [
    "the camera sends no picture",
    () => simulator.faults.add({ drop: true }),
    "Connection time out",
  ],
])("the screen of a live view closes after a message if %s", async (_when, prepare, message) => {
  prepare();
  openLive();
  // Just beyond the default patience of 30 seconds, which the case without a picture has to use
  // up.
  await wait(31);
  expect(popups).toMatchObject([{ message: expect.stringContaining(message) }]);
  expect(player.phase).toBe("over");
  popups[0]?.close();
  // The second call finds the player closed already, so the app goes back only once.
  popups[0]?.close();
  expect(wentBack).toHaveBeenCalledOnce();
});

test("an unknown clip or camera isn't requested, and a message says that it can't be played", () => {
  eventsManager.reset();
  open("video", "57");
  expect(popups.at(-1)?.message).toBe("No video found for this gallery item.");
  // Once the player is closed, closing its message must not lead back from the screen that the
  // user has reached by then.
  player.close();
  popups.at(-1)?.close();
  expect(wentBack).not.toHaveBeenCalled();
  open("camera", "4711");
  expect(popups.at(-1)?.message).toMatch("Video can't be played");
  expect(simulator.requests).toEqual([]);
});
