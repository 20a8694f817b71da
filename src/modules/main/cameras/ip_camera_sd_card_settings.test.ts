/*
 * Plays one visit to the SD card page with pretend plugins and a fake clock. The camera keeps
 * reporting recording on motion, while the user has chosen to record always. The choice has to
 * survive each later answer and be what is finally sent.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { deText } from "@/lib/texts";
import { playDevicePlugins } from "@/platform/device_plugins";
import { recordModes } from "@/services/cameras/sd_card";
import { hdCamera } from "@/testing/devices";
import { pretendPlugins } from "@/testing/pretend_plugins";
import SdCardRecordingMode from "./ip_camera_sd_card_recording_mode";
import SdCardSettings from "./ip_camera_sd_card_settings";

// With `spy` the module keeps its real functions; only `deText` gets a fixed result below.
vi.mock("@/lib/texts", { spy: true });

test("a choice for an SD card outlasts a late answer of the camera and the formatting of the card", async () => {
  vi.useFakeTimers();
  vi.mocked(deText).mockResolvedValue("admin");
  // The user confirms that the card may be formatted.
  PubSubService.subscribe("openPopup", ({ popupName, acceptCb }) => {
    if (popupName === "dialog") acceptCb?.();
  });
  const plugins = pretendPlugins();
  const page = new SdCardSettings({ model: hdCamera() }).render();
  page.onShow();
  const shows = (text: string) => vi.waitFor(() => expect(page.el.textContent).toContain(text));
  const press = (name: string) =>
    [...page.el.querySelectorAll("button")].find((el) => el.textContent.trim() === name)?.click();

  const reported = { sdCardStatus: 1, recordMode: recordModes.onMotion, sdCardOccupiedSpace: 600 };
  const { ok } = await plugins.call("sdCardGetSettings");
  ok(reported);
  await shows("Motion detection");
  new SdCardRecordingMode({}).choose(recordModes.always);
  // The same request is answered a second time. The used space must follow the camera, from 600 to
  // 601, but the recording mode must not.
  ok({ ...reported, sdCardOccupiedSpace: 601 });
  await shows("601MB");
  await shows("Always");

  press("Format SD Card");
  await plugins.call("sdCardFormat");
  // The fake clock skips the wait around the formatting, after which the page reads the card
  // again.
  await vi.advanceTimersByTimeAsync(30_000);
  // Nothing can be chosen until the camera has answered.
  expect(page.el.querySelector("a, button")).toBeNull();
  (await plugins.call("sdCardGetSettings")).ok({ ...reported, sdCardOccupiedSpace: 7 });
  await shows("7MB");
  press("OK");
  const { data } = await plugins.call("sdCardSetSettings");
  // Motion is disarmed because the choice of a mode sets both values together.
  expect(data).toMatchObject({ recordMode: recordModes.always, motionArmedEnabled: false });
  page.remove();
  playDevicePlugins(undefined);
  vi.useRealTimers();
});
