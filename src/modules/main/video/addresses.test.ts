import { expect, test } from "vitest";
import { codes } from "@/codes";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { visitAddress } from "@/testing/visit_address";

const { ProvisionCamera, PhotoPir } = codes.deviceTypes;

test.each([
  ["gallery/0", "VideoEventsList", "datepicker/:id"],
  ["gallery/1", "VideoEventsList", "datepicker/:id"],
  ["gallery/2", "SdCardRecordings", undefined],
])("%s shows the clips of one camera or of all: %s", async (address, name, back) => {
  devicesManager.reset([
    new Device({ PkId: 1, Type: PhotoPir, Name: "Hall" }),
    new Device({ PkId: 2, Type: ProvisionCamera, Name: "Garden" }),
  ]);
  const found = await visitAddress(address);
  expect([found?.Screen.name, found?.back]).toEqual([name, back]);
});
