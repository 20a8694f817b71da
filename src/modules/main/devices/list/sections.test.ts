/*
 * Checks the order of the device list and the rule that hides Z-Wave devices, using devices built
 * by hand. The second test works through the shared devicesManager and session, so it empties
 * devicesManager when it is done.
 */
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { Device, type DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { dataModel } from "@/services/session/data_model";
import { hubDevices, orderedDevices } from "./sections";

const { deviceTypes, subdeviceTypes } = codes;
const device = (fields: Partial<DeviceFields>) => new Device(fields);

test("the device list puts security devices first and Z-Wave devices last", () => {
  const names = orderedDevices([
    device({ Name: "dimmer", Type: deviceTypes.ZWave, subType: subdeviceTypes.ZWaveDimmer }),
    device({ Name: "endpoint", Type: deviceTypes.ZWave, ParentDeviceId: 1 }),
    device({ Name: "keypad", Type: 9 }),
    device({ Name: "thermostat", Type: deviceTypes.NestThermostat }),
    device({ Name: "switch", Type: deviceTypes.ZWave, subType: subdeviceTypes.ZWaveSwitch }),
    device({ Name: "key fob", Type: 8 }),
  ]).map((each) => each.get("Name"));
  // Types 8 and 9 are sorted by number. The switch precedes the dimmer although it was given
  // later, so getZwaveOrder decides there. The endpoint is dropped.
  expect(names).toEqual(["key fob", "keypad", "thermostat", "switch", "dimmer"]);
});

test("a hub's Z-Wave devices are listed only if the hub has a Z-Wave controller of its own", () => {
  const { ZWaveController, ZWaveSwitch } = subdeviceTypes;
  const controller = { Type: deviceTypes.ZWave, subType: ZWaveController, Id: 0 };
  const names = (controllersHub: number) => {
    // Replaces the whole collection, so each call starts from these three devices.
    devicesManager.reset([
      device({ ...controller, PkId: 1, PanelId: controllersHub, Name: "controller" }),
      device({ Type: deviceTypes.ZWave, subType: ZWaveSwitch, PkId: 2, PanelId: 7, Name: "lamp" }),
      device({ Type: deviceTypes.Siren, PkId: 3, PanelId: 7, Name: "siren" }),
    ]);
    return hubDevices().map((each) => each.get("Name"));
  };
  // The session holds the id as text while the devices have the number 7; both must count as the
  // same hub.
  dataModel.session.set({ panelId: "7" });
  // A controller on panel 8 doesn't serve panel 7, so the lamp is hidden and the siren stays.
  expect(names(8)).toEqual(["siren"]);
  expect(names(7)).toEqual(["siren", "controller", "lamp"]);
  devicesManager.reset();
});
