/*
 * Checks that the list of cameras speaks of missing cameras only once the devices are known, here
 * by loading two empty lists.
 */
import { expect, test } from "vitest";
import { devicesManager } from "@/services/devices/devices_manager";
import CameraList from "./video";

test("the list of cameras doesn't say that there are none before the devices have been loaded", () => {
  const screen = new CameraList({}).render();
  const text = () => screen.el.textContent?.trim();
  expect(text()).not.toContain("camera");
  devicesManager.updateData([], [], { overwrite: true });
  screen.render();
  expect(text()).toMatch(/camera/i);
  screen.remove();
});
