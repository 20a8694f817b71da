import { expect, test, vi } from "vitest";
import { cloudCamera } from "@/testing/devices";
import CloudCameraPlayer from "./ip_camera_manager_player";
import IpdPlayerScreen from "./ipdplayer";

const model = cloudCamera();
const params = { id: "1", recordedDate: "2026-05-04", recordedTime: "00:20" };

test.each([
  ["a live view", () => new IpdPlayerScreen({ isLive: true, params }), true],
  ["a clip", () => new IpdPlayerScreen({ isLive: false, params }), false],
  ["a cloud camera's live view", () => new CloudCameraPlayer({ model }), true],
  ["its stored video", () => new CloudCameraPlayer({ model, params }), false],
])("%s that has ended shows its last picture as past: %s", (_name, open, isPast) => {
  vi.spyOn(console, "log").mockReturnValue();
  const screen = open().render();
  expect(screen.find(".player-stage")?.classList.contains("is-past")).toBe(isPast);
  screen.remove();
});
