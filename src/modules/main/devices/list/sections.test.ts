import { expect, test } from "vitest";
import { codes } from "@/codes";
import { Device, type DeviceFields } from "@/services/devices/device";
import { orderedDevices } from "./sections";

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
  expect(names).toEqual(["key fob", "keypad", "thermostat", "switch", "dimmer"]);
});
