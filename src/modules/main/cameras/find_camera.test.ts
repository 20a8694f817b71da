/*
 * Checks the path from a search answer to the adding of a camera. The pretend plugins answer
 * "searchCameras" with two cameras, and the tap on the second row has to reach "addCamera" with
 * that row's data.
 */
import { afterEach, expect, test, vi } from "vitest";
import { playDevicePlugins } from "@/platform/device_plugins";
import { pretendPlugins } from "@/testing/pretend_plugins";
import FindCamera from "./find_camera";

afterEach(() => playDevicePlugins(undefined));

test("a tap on a camera that was found adds it", async () => {
  const plugins = pretendPlugins();
  const screen = new FindCamera({}).render();
  screen.triggerMethod("show");
  const found = [1, 2].map((number) => ({ cameraId: `LVHD${number}`, cameraMac: `M${number}` }));
  (await plugins.call("searchCameras")).ok(found);
  // The rows appear some time after the answer, so the test polls until both are there.
  const second = await vi.waitFor(() => {
    const rows = Array.from(screen.el.querySelectorAll<HTMLElement>(".row"));
    expect(rows).toHaveLength(2);
    return rows[1];
  });
  second?.click();
  expect((await plugins.call("addCamera")).data).toMatchObject(found[1] ?? {});
  screen.remove();
});
