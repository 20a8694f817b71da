/*
 * Checks which screen, title and back link the methods give for a set of devices and rules, and
 * where they redirect. `find` calls a method as a visit would; the tests then look at the frame it
 * returns or, when it returns none, at the hash that the redirect has set. Devices and rules live
 * in shared collections, so they are emptied before each test and every test fills in what it
 * needs.
 */
import { beforeEach, expect, test } from "vitest";
import { codes } from "@/codes";
import type { ScreenMethod } from "@/modules/main/screen_method";
import { learningTitle } from "@/modules/main/smart_home/infrared/learning";
import { Device, type DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveController } from "@/services/devices/kinds/zwave_controller";
import { panelSettings } from "@/services/hub/panel_settings";
import { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";
import { type ScreenMethodName, screenMethods } from ".";

const { deviceTypes, subdeviceTypes } = codes;

const device = (fields: Partial<DeviceFields>) => new Device(fields);

async function find(
  name: ScreenMethodName,
  params: Record<string, string> = {},
  cameFrom?: string,
): Promise<ScreenMethod | undefined> {
  const method = screenMethods[name];
  // The controller isn't kept, so nothing can abort this signal, and methods that wait for an
  // import run to their end.
  const ended = new AbortController().signal;
  // Some entries are plain frames and others have to be called; the tests needn't know which.
  return typeof method === "function" ? method({ params, ended, cameFrom }) : method;
}

beforeEach(() => {
  devicesManager.reset();
  rules.reset();
  // Redirects show in the hash. One left over from an earlier test could make a later check pass
  // without any redirect.
  location.hash = "";
});

test("each kind of smart-home device opens its own screen", async () => {
  const { ZWave, NestThermostat, Siren } = deviceTypes;
  // Undefined stands for a device without a screen here. The made-up subtype 4711 shows that an
  // unknown Z-Wave device falls back to the switch's screen.
  const cases: [Partial<DeviceFields>, string | undefined][] = [
    [{ Type: ZWave, subType: subdeviceTypes.ZWaveDoorLock }, "zwave_doorlock_detail"],
    [{ Type: ZWave, subType: subdeviceTypes.ZWavePowerStrip }, "zwave_switch_detail"],
    [{ Type: ZWave, subType: 4711 }, "zwave_switch_detail"],
    [{ Type: ZWave, subType: subdeviceTypes.ZWaveExtender }, undefined],
    [{ Type: NestThermostat }, "nest/nest_thermostat_control"],
    [{ Type: Siren }, undefined],
  ];
  for (const [fields, screen] of cases) {
    devicesManager.reset([device({ PkId: 7, ...fields })]);
    const found = await find("activateZWaveDetail", { id: "7" });
    // The message names the fields, as otherwise a failure in the loop wouldn't tell which device
    // it was.
    expect(found?.screen, JSON.stringify(fields)).toBe(screen);
  }
});

test("a second controller is called what it is", async () => {
  devicesManager.reset([new ZwaveController({ PkId: 7, Id: 5, Type: deviceTypes.ZWave })]);
  const { title } = (await find("activateZWaveDetail", { id: "7" })) ?? {};
  // A title may also be a text key. The check then gives false, so the test fails on the
  // comparison and not on a call.
  expect(typeof title === "function" && title()).toBe("Z-Wave Controller");
});

test("an address of a device that has gone leads to its list", async () => {
  // The last escape in this id is cut short, so decoding it would throw. The method has to treat
  // it like any id that matches nothing.
  expect(await find("activateZWaveDetail", { id: "%E0%A4%A" })).toBeUndefined();
  expect(location.hash).toBe("#zwaves");
});

test("the infrared extender's lesson names mode and temperature", () => {
  const cool = String(codes.thermostatModeMap.Cool);
  panelSettings.set({ Value: { TemperatureUnit: 1 } } as never);
  // The same stored step is 68/69°F in one unit and 20°C in the other; 20 × 9 / 5 + 32 is 68.
  expect(learningTitle({ mode: cool, storage: "3" })).toBe("Configuring COOL 68/69°F");
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  expect(learningTitle({ mode: cool, storage: "3" })).toBe("Configuring COOL 20°C");
  // Without a stored step the title ends after the mode, and for mode -1 the step is left out even
  // though it is given.
  expect(learningTitle({ mode: cool })).toBe("Configuring COOL");
  expect(learningTitle({ mode: "-1", storage: "1" })).toBe("Configuring ON");
});

const armingRule = () => {
  const rule = new Rule({ Id: 3 });
  rule.setTriggerArmMode({ TypeId: 4, PartitionId: 0, SystemState: 1 });
  // `ofRule` searches this collection, so the rule has to be in it before a method is called with
  // id 3.
  rules.reset([rule]);
  return rule;
};

test("an action without anything to choose goes straight into the rule, once", async () => {
  const rule = armingRule();
  rule.setActions([{ TypeId: 0, PartitionId: 0, SystemState: 0 }]);
  // Each method runs twice on the same rule, so an action that was added again would show in the
  // codes below.
  for (const name of ["rulePhoneAlarmAction", "ruleStartAllSirensAction"] as const) {
    await find(name, { id: "3" });
    await find(name, { id: "3" });
    expect(location.hash).toBe(`#rules/${rule.cid}`);
  }
  // One action from the start and four visits leave three codes: a repeated visit adds nothing.
  expect(rule.getActionCodes()).toEqual(["c2", "c14", "c19"]);
});

test("a rule's action opens the screen that fits the device", async () => {
  const rule = armingRule();
  const { ZWave } = deviceTypes;
  const output = (PkId: number) =>
    device({ PkId, Type: ZWave, subType: subdeviceTypes.ZWaveMIMOOutput });
  devicesManager.reset([
    new ZwaveController({ PkId: 1, Id: 0, Type: ZWave, subType: subdeviceTypes.ZWaveController }),
    device({ PkId: 5, Type: ZWave, subType: subdeviceTypes.ZWaveDimmer }),
    device({ PkId: 6, Type: ZWave, subType: subdeviceTypes.ZWaveSwitch }),
    output(8),
    output(9),
  ]);
  const params = { id: "3", filter: "c11", deviceid: "5", deviceType: String(ZWave) };
  // Device 5 is a dimmer and takes the exception for c11; device 6, a switch, takes the screen
  // from the table.
  expect((await find("ruleConfigDeviceAction", params))?.screen).toContain("dimmer_duration");
  expect((await find("ruleConfigDeviceAction", { ...params, deviceid: "6" }))?.screen).toContain(
    "switch_duration",
  );
  // No device has the PkId 7, so the visit ends at the choice of devices for this rule.
  expect(await find("ruleConfigDeviceAction", { ...params, deviceid: "7" })).toBeUndefined();
  expect(location.hash).toBe(`#rules/${rule.cid}/actions/devices`);

  // With the outputs 8 and 9 there is a choice to make, so the list opens.
  expect(await find("ruleSelectDeviceAction", { id: "3", filter: "c17" })).toBeDefined();
  devicesManager.remove("9");
  expect(await find("ruleSelectDeviceAction", { id: "3", filter: "c17" })).toBeUndefined();
  // Only output 8 is left, so its details address follows at once: code c17, PkId 8, then the
  // Z-Wave type, which is 116.
  expect(location.hash).toBe(`#rules/${rule.cid}/actions/devices/c17/8/116`);
});

test("a rule leads back to the list only for those who came from there, and is there", async () => {
  armingRule();
  expect((await find("ruleDetails", { id: "3" }, "rules"))?.backLink).toBe("rules");
  // "favorites" doesn't contain "rule", so the condition itself, false, becomes the back link. It
  // stands for the page before.
  expect((await find("ruleDetails", { id: "3" }, "favorites"))?.backLink).toBe(false);
  // There is no rule 4, so the visit ends at the list.
  expect(await find("ruleDetails", { id: "4" })).toBeUndefined();
  expect(location.hash).toBe("#rules");
});

test("the clip gallery is about one camera or about all", async () => {
  const { ProvisionCamera, PhotoPir } = deviceTypes;
  devicesManager.reset([
    device({ PkId: 1, Type: PhotoPir, Name: "Hall" }),
    device({ PkId: 2, Type: ProvisionCamera, Name: "Garden" }),
  ]);
  // Id 0 belongs to no device and means all cameras. Camera 2 is the one kind here with a section
  // of its own and without the date picker behind it.
  const cases = [
    ["0", "Gallery", "datepicker/:id"],
    ["1", "Gallery", "datepicker/:id"],
    ["2", "GalleryProvision", false],
  ] as const;
  for (const [id, section, backLink] of cases) {
    expect(await find("activateGallery", { id })).toMatchObject({ section, backLink });
  }
});
