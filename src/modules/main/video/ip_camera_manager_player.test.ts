import { expect, test, vi } from "vitest";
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
