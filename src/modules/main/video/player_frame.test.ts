import { expect, test, vi } from "vitest";
import { cloudCamera } from "@/testing/devices";
import CloudCameraPlayer from "./ip_camera_manager_player";
import IpdPlayerScreen from "./ipdplayer";

const model = cloudCamera();
const params = { id: "1", recordedDate: "2026-05-04", recordedTime: "00:20" };

test.each([
  [
    "a live view of a hub's own camera has ended, its last picture is dimmed",
    () => new IpdPlayerScreen({ isLive: true, params }),
    true,
  ],
  [
    "a clip of a hub's own camera has ended, its last picture isn't dimmed",
    () => new IpdPlayerScreen({ isLive: false, params }),
    false,
  ],
  [
    "a cloud camera's live view has ended, its last picture is dimmed",
    () => new CloudCameraPlayer({ model }),
    true,
  ],
  [
    "a cloud camera's stored video has ended, its last picture isn't dimmed",
    () => new CloudCameraPlayer({ model, params }),
    false,
  ],
])("when %s", (_name, open, isPast) => {
  vi.spyOn(console, "log").mockReturnValue();
  const screen = open().render();
  expect(screen.find(".player-stage")?.classList.contains("is-past")).toBe(isPast);
  screen.remove();
});
