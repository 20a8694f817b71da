/*
 * Visits addresses of the gallery and checks which screen each one finds and where its back button
 * leads. The two devices cover both kinds of camera that the gallery tells apart.
 */
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { visitAddress } from "@/testing/visit_address";

const { ProvisionCamera, PhotoPir } = codes.deviceTypes;

test.each([
  ["the clips of all cameras", "gallery/0", "VideoEventsList", "datepicker/:id"],
  ["the clips of one camera", "gallery/1", "VideoEventsList", "datepicker/:id"],
  ["the recordings on an HD camera's SD card", "gallery/2", "SdCardRecordings", undefined],
])("the gallery shows %s", async (_content, address, name, back) => {
  // No device has the id 0, which is why "gallery/0" stands for all cameras.
  devicesManager.reset([
    new Device({ PkId: 1, Type: PhotoPir, Name: "Hall" }),
    new Device({ PkId: 2, Type: ProvisionCamera, Name: "Garden" }),
  ]);
  const found = await visitAddress(address);
  expect([found?.Screen.name, found?.back]).toEqual([name, back]);
});
