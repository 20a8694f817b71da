/*
 * Checks what the addresses of the smart home lead to, with real device models in devicesManager.
 * A visited address either yields a screen, whose class name or title is compared, or yields
 * undefined and changes the hash to the list. The last test calls the title function of the
 * infrared screen directly.
 */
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

// Devices and hash are global, so they would leak from one test into the next. The empty hash is
// also what the tests compare with when no redirect is expected.
beforeEach(() => {
  devicesManager.reset();
  location.hash = "";
});

// An undefined screen in a row stands for a redirect to "#zwaves".
test.each<[string, Partial<DeviceFields>, screen: string | undefined]>([
  [
    "a door lock opens its control screen",
    { Type: ZWave, subType: subdeviceTypes.ZWaveDoorLock },
    "DoorLockControl",
  ],
  [
    "a power strip opens the control screen of a switch",
    { Type: ZWave, subType: subdeviceTypes.ZWavePowerStrip },
    "SwitchControl",
  ],
  [
    "an unknown Z-Wave device opens the control screen of a switch",
    { Type: ZWave, subType: 4711 },
    "SwitchControl",
  ],
  [
    "a Z-Wave repeater leads to the smart home's list",
    { Type: ZWave, subType: subdeviceTypes.ZWaveExtender },
    undefined,
  ],
  [
    "a cloud thermostat opens its control screen",
    { Type: NestThermostat },
    "NestThermostatControl",
  ],
  ["a siren leads to the smart home's list", { Type: Siren }, undefined],
])("the address of %s", async (_, fields, screen) => {
  devicesManager.reset([new Device({ PkId: 7, ...fields })]);
  expect((await visitAddress("zwaves/7"))?.Screen.name).toBe(screen);
  expect(location.hash).toBe(screen ? "" : "#zwaves");
});

test('the screen of a second Z-Wave controller has the title "Z-Wave Controller"', async () => {
  devicesManager.reset([new ZwaveController({ PkId: 7, Id: 5, Type: ZWave })]);
  const { title } = (await visitAddress("zwaves/7")) ?? {};
  // If the title isn't a function, the expression gives false and the test fails.
  expect(typeof title === "function" && title()).toBe("Z-Wave Controller");
});

test("an address with an id that can't be decoded leads to the smart home's list", async () => {
  // The last escape, "%A", lacks its second digit, so decoding it throws an error.
  expect(await visitAddress("zwaves/%E0%A4%A")).toBeUndefined();
  expect(location.hash).toBe("#zwaves");
});

test("while an infrared remote for air conditioners learns a command, the title names mode and temperature", () => {
  const cool = String(codes.thermostatModeMap.Cool);
  panelSettings.set({ Value: { TemperatureUnit: 1 } } as never);
  // The same storage "3" reads as 68/69°F or 20°C, depending on the unit set before. Without
  // storage just the mode is named, and mode "-1" gives "ON" without a temperature even with
  // storage.
  expect(learningTitle({ mode: cool, storage: "3" })).toBe("Configuring COOL 68/69°F");
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  expect(learningTitle({ mode: cool, storage: "3" })).toBe("Configuring COOL 20°C");
  expect(learningTitle({ mode: cool })).toBe("Configuring COOL");
  expect(learningTitle({ mode: "-1", storage: "1" })).toBe("Configuring ON");
});
