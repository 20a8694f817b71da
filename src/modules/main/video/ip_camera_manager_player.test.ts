import { expect, test, vi } from "vitest";
import { cameramanagerPlayback as playback } from "@/services/cameras/cloud_playback";
import { cloudCamera } from "@/testing/devices";
import CloudCameraPlayer from "./ip_camera_manager_player";

test("the buttons beside stored video are named by the hour that they lead to", () => {
  vi.spyOn(console, "log").mockReturnValue();
  const player = new CloudCameraPlayer({
    model: cloudCamera(),
    params: { recordedDate: "2026-05-04", recordedTime: "00:20" },
  }).render();
  const names = Array.from(player.el.querySelectorAll("button"), ({ textContent }) => textContent);
  expect(names.filter((name) => /\d/.test(name ?? ""))).toEqual([
    "11:00 PM - 12:00 AM",
    "01:00 AM - 02:00 AM",
  ]);
  player.remove();
});

test("snapshots can be taken once there is a picture, even in a stopped view, and one without an answer doesn't block them for good", () => {
  vi.useFakeTimers();
  const pictures: { onload?: () => void }[] = [];
  const loadPicture = () => pictures.at(-1)?.onload?.();
  vi.stubGlobal("Image", function Picture() {
    const picture = document.createElement("img");
    pictures.push(picture as never);
    return picture;
  });
  vi.spyOn(playback, "startPlaybackLive").mockReturnValue();
  const take = vi.spyOn(playback, "takeSnapshot").mockResolvedValue();
  const player = new CloudCameraPlayer({ model: cloudCamera() }).render();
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
  expect(tapTwice()).toEqual([2, 2]);
  loadPicture();
  expect(tapTwice()).toEqual([3, 3]);
  player.find(".player-control")?.click();
  expect(tapTwice()).toEqual([4, 4]);
  playback.trigger("cameramanager:snapshotSuccess");
  vi.advanceTimersByTime(2000);
  expect(tap()).toBe(5);
  player.remove();
  vi.useRealTimers();
});
