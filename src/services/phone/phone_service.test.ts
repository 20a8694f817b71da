/*
 * Checks the push service code and the uuid that the phone service gives for a browser, an iPhone
 * and Android phones. Each row sets the build's Pushy setting, pretends a phone if it names a
 * platform, and reads the device before it asks.
 */
import { afterEach, expect, test, vi } from "vitest";
import { readDevice } from "@/platform/device";
import { type PretendPhone, pretendPhone } from "@/testing/pretend_phone";
import { phoneService } from "./phone_service";

let phone: PretendPhone | undefined;
afterEach(() => phone?.remove());

test.each([
  [
    "a browser gets no push messages",
    { platform: undefined, pushy: true, phoneType: "0", uuid: "0" },
  ],
  [
    "an iPhone gets push messages by FCM",
    { platform: "ios", pushy: true, phoneType: "10", uuid: "pretended-phone" },
  ],
  [
    "an Android phone gets push messages by FCM",
    { platform: "android", pushy: false, phoneType: "10", uuid: "pretended-phone" },
  ],
  [
    "an Android phone gets push messages by Pushy if the build's settings say so",
    { platform: "android", pushy: true, phoneType: "6", uuid: "pretended-phone" },
  ],
] as const)("%s", async (_title, row) => {
  vi.stubGlobal("appProperties", { usePushyAndroidPushService: row.pushy });
  // Undefined in the browser's row, so `afterEach` has nothing to remove there.
  phone = row.platform && pretendPhone({ platform: row.platform });
  await readDevice();
  expect([phoneService.get("phoneType"), phoneService.get("uuid")]).toEqual([
    row.phoneType,
    row.uuid,
  ]);
});
