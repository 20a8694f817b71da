import { render } from "lit-html";
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { devicesParser } from "@/services/devices/devices_parser";
import { updateAgent } from "@/services/polling/update_agent";
import type { DeviceRecord } from "@/wire/devices";
import { deviceFace } from "./device_face";

const { deviceTypes, subdeviceTypes } = codes;
const zwave = (subType: number, SUPPORTED_CLASS = "") => ({
  Type: deviceTypes.ZWave,
  subType,
  attributes: [{ name: "SUPPORTED_CLASS", value: SUPPORTED_CLASS }],
});

test("an open door is told to who doesn't see its colour", () => {
  const place = document.createElement("div");
  const wordOf = (isOpen: boolean) => {
    render(deviceFace({ Type: deviceTypes.MagneticContact, isOpen } as DeviceRecord).icon, place);
    return place.querySelector("svg")?.getAttribute("aria-label");
  };
  expect([true, false].map(wordOf)).toEqual(["Open", null]);
});

test("after a pause, no door looks open or closed until a poll has returned", () => {
  const place = document.createElement("div");
  updateAgent.agentModel.set({ isBehind: true });
  for (const isOpen of [true, false]) {
    render(deviceFace({ Type: deviceTypes.MagneticContact, isOpen } as DeviceRecord).icon, place);
    const icon = place.querySelector("svg");
    expect(icon?.dataset.icon).toBe("icon-ic_door_window_sensor_unknown");
    expect(icon?.hasAttribute("aria-label")).toBe(false);
  }
  updateAgent.resetPolling();
});

test.each<[Partial<DeviceRecord>, icon: string | undefined, kind: string]>([
  [{ Type: deviceTypes.Siren }, "icon-ic_siren", "Siren"],
  [
    { Type: deviceTypes.MagneticContact, isOpen: true },
    "icon-ic_door_window_sensor_unlock red_icon",
    "Door/Window Sensor",
  ],
  [
    { Type: deviceTypes.MagneticContact },
    "icon-ic_door_window_sensor_lock green_icon",
    "Door/Window Sensor",
  ],
  [{ Type: deviceTypes.SmartRepeater }, "icon-ic_repeater", "Extender"],
  [zwave(subdeviceTypes.ZWaveDimmer), "icon-ic_dimmer", "Dimmer"],
  [
    zwave(subdeviceTypes.ZWaveSwitch, "COMMAND_CLASS_MULTI_CHANNEL"),
    "icon-ic_multi_channel",
    "Z-Wave Multi-Channel",
  ],
  [zwave(9999), "icon-ic_other_zwave", ""],
  [{ Type: 9999 }, undefined, "Z-Wave Extender"],
])("%j has its face, as a record and as a device", (fields, icon, kind) => {
  const record = { PkId: 1, Name: "Hall", ...fields } as DeviceRecord;
  for (const device of [record, ...devicesParser.parseDevices([record])]) {
    const face = deviceFace(device);
    const place = document.createElement("div");
    render(face.icon, place);
    const classes = place
      .querySelector("svg")
      ?.getAttribute("class")
      ?.replace(/^icon /, "");
    expect([classes, face.name, face.kind]).toEqual([icon, "Hall", kind]);
  }
});
