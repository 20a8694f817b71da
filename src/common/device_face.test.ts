/*
 * Checks the icon, name and kind that `deviceFace` gives for a device, by rendering the icon and
 * reading its attributes. Doors get tests of their own, as their look also depends on whether
 * polling is behind. The table then compares plain records with parsed devices, which find their
 * kind in different ways.
 */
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

test('the icon of an open door has the label "Open" for users who can\'t see its colour', () => {
  // Both drawings go into the same element, so the second also checks that a closed door doesn't
  // keep the label of the open one.
  const place = document.createElement("div");
  const wordOf = (isOpen: boolean) => {
    render(deviceFace({ Type: deviceTypes.MagneticContact, isOpen } as DeviceRecord).icon, place);
    return place.querySelector("svg")?.getAttribute("aria-label");
  };
  expect([true, false].map(wordOf)).toEqual(["Open", null]);
});

test("when the app returns from the background, no door looks open or closed until a poll has returned", () => {
  const place = document.createElement("div");
  updateAgent.agentModel.set({ isBehind: true });
  for (const isOpen of [true, false]) {
    render(deviceFace({ Type: deviceTypes.MagneticContact, isOpen } as DeviceRecord).icon, place);
    const icon = place.querySelector("svg");
    expect(icon?.dataset.icon).toBe("icon-ic_door_window_sensor_unknown");
    expect(icon?.hasAttribute("aria-label")).toBe(false);
  }
  // The agent is shared with the tests below, which expect red and green door icons, so its state
  // mustn't outlast this test.
  updateAgent.resetPolling();
});

// The last two rows are opposites: an unknown Z-Wave device has a picture but no text, while an
// unknown type has a text but no picture. The type 9999 has no name of its own, so it falls back
// to "ZWaveController", whose text is "Z-Wave Extender". The closed door has no `isOpen` at all,
// which counts as closed.
test.each<[device: string, Partial<DeviceRecord>, icon: string | undefined, kind: string]>([
  ["a siren", { Type: deviceTypes.Siren }, "icon-ic_siren", "Siren"],
  [
    "an open door",
    { Type: deviceTypes.MagneticContact, isOpen: true },
    "icon-ic_door_window_sensor_unlock red_icon",
    "Door/Window Sensor",
  ],
  [
    "a closed door",
    { Type: deviceTypes.MagneticContact },
    "icon-ic_door_window_sensor_lock green_icon",
    "Door/Window Sensor",
  ],
  ["an extender", { Type: deviceTypes.SmartRepeater }, "icon-ic_repeater", "Extender"],
  ["a dimmer", zwave(subdeviceTypes.ZWaveDimmer), "icon-ic_dimmer", "Dimmer"],
  [
    "a Z-Wave device with several channels",
    zwave(subdeviceTypes.ZWaveSwitch, "COMMAND_CLASS_MULTI_CHANNEL"),
    "icon-ic_multi_channel",
    "Z-Wave Multi-Channel",
  ],
  ["an unknown Z-Wave device", zwave(9999), "icon-ic_other_zwave", ""],
  ["an unknown device", { Type: 9999 }, undefined, "Z-Wave Extender"],
])("%s looks the same whether drawn from a record or a `Device`", (_, fields, icon, kind) => {
  const record = { PkId: 1, Name: "Hall", ...fields } as DeviceRecord;
  // The record comes first, followed by what the parser makes of it, and both must give the same
  // result.
  for (const device of [record, ...devicesParser.parseDevices([record])]) {
    const face = deviceFace(device);
    const place = document.createElement("div");
    render(face.icon, place);
    // Stays undefined if no picture is drawn, which is what the table expects for an unknown type.
    // The leading "icon" class is cut off, so the table names only the classes that depend on the
    // device.
    const classes = place
      .querySelector("svg")
      ?.getAttribute("class")
      ?.replace(/^icon /, "");
    expect([classes, face.name, face.kind]).toEqual([icon, "Hall", kind]);
  }
});
