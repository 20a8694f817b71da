/*
 * Visits addresses of the rule editor and checks which screen opens or where the user is sent
 * instead. A visit that ends in a redirect gives undefined, so those cases are checked by the
 * location hash. The tests share one rule with the id 3, made anew before each; visits use that
 * id, whereas redirects use the rule's cid.
 */
import { beforeEach, expect, test } from "vitest";
import { codes } from "@/codes";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveController } from "@/services/devices/kinds/zwave_controller";
import { Rule } from "@/services/rules/rule";
import { getActionCodes } from "@/services/rules/rule_codes";
import { rules } from "@/services/rules/rules";
import { visitAddress } from "@/testing/visit_address";

const { ZWave } = codes.deviceTypes;
const { ZWaveController, ZWaveDimmer, ZWaveMIMOOutput, ZWaveSwitch } = codes.subdeviceTypes;

const device = (PkId: number, subType: number) => new Device({ PkId, Type: ZWave, subType });

let rule: Rule;
beforeEach(() => {
  devicesManager.reset();
  rule = new Rule({ Id: 3 });
  rule.setTriggerArmMode({ TypeId: 4, PartitionId: 0, SystemState: 1 });
  rules.reset([rule]);
  // Emptied so that a hash left by an earlier test can't satisfy an expectation.
  location.hash = "";
});

test("an action without anything to choose is added to a rule at once, without a screen of its own", async () => {
  // The rule starts with an arm mode action, which appears as "c2" below and has to survive the
  // additions.
  rule.setActions([{ TypeId: 0, PartitionId: 0, SystemState: 0 }]);
  // Each code is visited twice, yet the rule must end up with one action of each kind.
  for (const code of ["c14", "c14", "c19", "c19"]) {
    await visitAddress(`rules/3/actions/devices/${code}`);
    expect(location.hash).toBe(`#rules/${rule.cid}`);
  }
  expect(getActionCodes(rule)).toEqual(["c2", "c14", "c19"]);
});

test("a rule's action opens the screen that fits the device", async () => {
  devicesManager.reset([
    new ZwaveController({ PkId: 1, Id: 0, Type: ZWave, subType: ZWaveController }),
    device(5, ZWaveDimmer),
    device(6, ZWaveSwitch),
  ]);
  // Gives the class name of the screen, or undefined if the visit was redirected.
  const screenFor = async (id: number) =>
    (await visitAddress(`rules/3/actions/devices/c11/${id}/${ZWave}`))?.Screen.name;
  expect(await screenFor(5)).toBe("DimmerDurationAction");
  expect(await screenFor(6)).toBe("SwitchDurationAction");
  // There is no device 7, so the user is sent back to the kinds of action.
  expect(await screenFor(7)).toBeUndefined();
  expect(location.hash).toBe(`#rules/${rule.cid}/actions/devices`);
});

test("if a rule's action can use only one output, the output's screen opens without a list to choose from", async () => {
  devicesManager.reset([
    new ZwaveController({ PkId: 1, Id: 0, Type: ZWave, subType: ZWaveController }),
    device(8, ZWaveMIMOOutput),
    device(9, ZWaveMIMOOutput),
  ]);
  // With outputs 8 and 9 there is a choice, so the list opens. Once 9 is removed, the same address
  // goes straight to output 8, where 116 is the Z-Wave device type.
  const address = "rules/3/actions/devices/c17";
  expect(await visitAddress(address)).toBeDefined();
  devicesManager.remove("9");
  expect(await visitAddress(address)).toBeUndefined();
  expect(location.hash).toBe(`#rules/${rule.cid}/actions/devices/c17/8/116`);
});

test("the back arrow of a rule leads to the list of rules only if the user came from there", async () => {
  // The second argument is the address that the user came from.
  expect((await visitAddress("rules/3", "rules"))?.back).toBe("rules");
  expect((await visitAddress("rules/3", "favorites"))?.back).toBe(false);
  // No rule has the id 4, so the visit ends at the list.
  expect(await visitAddress("rules/4")).toBeUndefined();
  expect(location.hash).toBe("#rules");
});
