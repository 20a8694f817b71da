/*
 * Tests the cloud camera's screen from outside, by its buttons, its bar and the number of calls
 * that reach the mocked playback. The tests cover the labels of the hour buttons, the bar's
 * behaviour under a finger, and when a snapshot may be taken. Two of them use fake timers, so the
 * waiting times pass at once.
 */
import { expect, test, vi } from "vitest";
import { cameramanagerPlayback as playback } from "@/services/cameras/cloud_playback";
import { cloudCamera } from "@/testing/devices";
import CloudCameraPlayer from "./ip_camera_manager_player";
import { StoredPlayback } from "./stored_playback";

test("the buttons beside stored video are named by the hour that they lead to", () => {
  vi.spyOn(console, "log").mockReturnValue();
  const player = new CloudCameraPlayer({
    model: cloudCamera(),
    params: { recordedDate: "2026-05-04", recordedTime: "00:20" },
  }).render();
  const names = Array.from(player.el.querySelectorAll("button"), ({ textContent }) => textContent);
  // Only the labels of the hour buttons contain digits. From 00:20 the earlier hour begins on the
  // day before, at 11 PM.
  expect(names.filter((name) => /\d/.test(name ?? ""))).toEqual([
    "11:00 PM - 12:00 AM",
    "01:00 AM - 02:00 AM",
  ]);
  player.remove();
});

test("stored video plays on after its bar was moved away and back, or touched by a finger that scrolls", () => {
  vi.useFakeTimers();
  // Keeps the test from starting a stream, and counts how often the bar asks for one.
  const resume = vi.spyOn(StoredPlayback.prototype, "resume").mockResolvedValue();
  const player = new CloudCameraPlayer({
    model: cloudCamera(),
    params: { recordedDate: "2026-05-04", recordedTime: "00:20" },
  }).render();
  player.onShow();
  const bar = player.find(".slider") as HTMLInputElement;
  // Sends no "change" event, as a browser wouldn't when the value ends where it began. So only the
  // pointer events can end the slide.
  const touch = (end: string, ...values: string[]) => {
    bar.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    for (const value of values) {
      bar.value = value;
      bar.dispatchEvent(new Event("input", { bubbles: true }));
    }
    bar.dispatchEvent(new PointerEvent(end, { bubbles: true }));
    vi.advanceTimersByTime(0);
    player.render();
    return bar.value;
  };
  // 20 minutes past the hour are 1200 seconds. A cancelled touch must return there from 3000.
  expect(touch("pointercancel", "3000")).toBe("1200");
  playback.trigger("cameramanager:onRecordedVideoTimestamp", Date.parse("2026-05-04T00:25:00"));
  player.render();
  // The bar follows the video to 00:25, which is 1500 seconds, without any new stream.
  expect([bar.value, resume.mock.calls.length]).toEqual(["1500", 0]);
  expect(touch("pointerup", "3000", "1500")).toBe("1500");
  expect(resume).toHaveBeenCalledOnce();
  player.remove();
  vi.useRealTimers();
});

test("snapshots can be taken once there is a picture, even in a stopped view, and one without an answer doesn't block them for good", () => {
  vi.useFakeTimers();
  const pictures: { onload?: () => void }[] = [];
  const loadPicture = () => pictures.at(-1)?.onload?.();
  // An ordinary function, since the frame loop calls it with `new`, which an arrow function
  // doesn't allow. The collected images load only when the test says so.
  vi.stubGlobal("Image", function Picture() {
    const picture = document.createElement("img");
    pictures.push(picture as never);
    return picture;
  });
  vi.spyOn(playback, "startPlaybackLive").mockReturnValue();
  const take = vi.spyOn(playback, "takeSnapshot").mockResolvedValue();
  const player = new CloudCameraPlayer({ model: cloudCamera() }).render();
  // Returns the calls so far, so two equal numbers in a row mean that the second tap was blocked.
  const tap = () => {
    player.find(".icon-button[title=Snapshot]")?.click();
    return take.mock.calls.length;
  };
  const tapTwice = () => [tap(), tap()];
  player.onShow();
  playback.trigger("cameramanager:streamStart");
  expect(tap()).toBe(0);
  loadPicture();
  expect(tapTwice()).toEqual([1, 1]);
  // No new picture comes, so the view is loading again.
  vi.advanceTimersByTime(3000);
  // After 3 seconds the phase changes to "loading", which lifts the block although no answer came.
  expect(tapTwice()).toEqual([2, 2]);
  loadPicture();
  expect(tapTwice()).toEqual([3, 3]);
  player.find(".player-control")?.click();
  expect(tapTwice()).toEqual([4, 4]);
  playback.trigger("cameramanager:snapshotSuccess");
  // Here the phase stays the same, so it is the answer and the 2 seconds of its message that allow
  // the fifth snapshot.
  vi.advanceTimersByTime(2000);
  expect(tap()).toBe(5);
  player.remove();
  vi.useRealTimers();
});
