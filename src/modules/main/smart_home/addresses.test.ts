import { beforeEach, expect, test } from "vitest";
import { codes } from "@/codes";
import { Device, type DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveController } from "@/services/devices/kinds/zwave_controller";
import { panelSettings } from "@/services/hub/panel_settings";
import { visitAddress } from "@/testing/visit_address";
import { learningTitle } from "./infrared/learning";

const { deviceTypes, subdeviceTypes } = codes;
const { ZWave, NestThermostat, Siren } = deviceTypes;

beforeEach(() => {
  devicesManager.reset();
  location.hash = "";
});

test.each<[Partial<DeviceFields>, screen: string | undefined]>([
  [{ Type: ZWave, subType: subdeviceTypes.ZWaveDoorLock }, "DoorLockControl"],
  [{ Type: ZWave, subType: subdeviceTypes.ZWavePowerStrip }, "SwitchControl"],
  [{ Type: ZWave, subType: 4711 }, "SwitchControl"],
  [{ Type: ZWave, subType: subdeviceTypes.ZWaveExtender }, undefined],
  [{ Type: NestThermostat }, "NestThermostatControl"],
  [{ Type: Siren }, undefined],
])("the device %j opens its own screen", async (fields, screen) => {
  devicesManager.reset([new Device({ PkId: 7, ...fields })]);
  expect((await visitAddress("zwaves/7"))?.Screen.name).toBe(screen);
  expect(location.hash).toBe(screen ? "" : "#zwaves");
});

test("a second controller is called what it is", async () => {
  devicesManager.reset([new ZwaveController({ PkId: 7, Id: 5, Type: ZWave })]);
  const { title } = (await visitAddress("zwaves/7")) ?? {};
  expect(typeof title === "function" && title()).toBe("Z-Wave Controller");
});

test("an address of a device that has gone leads to its list", async () => {
  expect(await visitAddress("zwaves/%E0%A4%A")).toBeUndefined();
  expect(location.hash).toBe("#zwaves");
});

test("the infrared extender's lesson names mode and temperature", () => {
  const cool = String(codes.thermostatModeMap.Cool);
  panelSettings.set({ Value: { TemperatureUnit: 1 } } as never);
  expect(learningTitle({ mode: cool, storage: "3" })).toBe("Configuring COOL 68/69°F");
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  expect(learningTitle({ mode: cool, storage: "3" })).toBe("Configuring COOL 20°C");
  expect(learningTitle({ mode: cool })).toBe("Configuring COOL");
  expect(learningTitle({ mode: "-1", storage: "1" })).toBe("Configuring ON");
});
