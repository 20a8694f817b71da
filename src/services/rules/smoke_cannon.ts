import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import type { HouseTrigger } from "@/wire/rules";
import { zwaveAction } from "./kinds/kind";
import { disarmTrigger } from "./kinds/without_device";
import type { Rule } from "./rule";
import { getTriggerFamily } from "./rule_codes";
import { getDevice } from "./rule_parts";
import { endpointCommand } from "./zwave_texts";

/** Returns the module that an output belongs to, if the module controls a smoke cannon. */
export function getSmokeCannon(device: Device | undefined): ZwaveMimo | undefined {
  const module = devicesManager.getDeviceByPkId(device?.get("ParentDeviceId"));
  return module instanceof ZwaveMimo && module.isSmokeCannon() ? module : undefined;
}

/** The output that lets the smoke out. */
export const getFireEndpoint = (cannon: ZwaveMimo): number =>
  cannon.getSmokeCannonEndpointsConfigurations().fire;

/**
 * Only disarming opens the outputs of a smoke cannon. Arming and an alarm close them, but never the one
 * that lets the smoke out: an older rule may still name it, from before the outputs were swapped.
 */
export function closesCannonOutput(device: Device, rule: Rule): boolean {
  const cannon = getSmokeCannon(device);
  const letsSmokeOut = cannon !== undefined && getFireEndpoint(cannon) === device.get("Id");
  return !letsSmokeOut && getTriggerFamily(rule).trigger !== disarmTrigger.code;
}

/**
 * Makes the action for an output of a smoke cannon. The rule's trigger decides whether the output
 * opens or closes. Disarming also ends the smoke.
 */
export function smokeCannonAction(device: Device, rule: Rule) {
  const cannon = getSmokeCannon(device);
  const isClosed = closesCannonOutput(device, rule);
  const outputs = new Set([device.get("Id")]);
  if (cannon && !isClosed) outputs.add(getFireEndpoint(cannon));
  return zwaveAction(device, ...[...outputs].map((output) => endpointCommand(output, isClosed)));
}

/** Sets an arm mode as the rule's trigger, and adapts its actions for smoke cannons to that. */
export function chooseArmMode(rule: Rule, mode: HouseTrigger): void {
  rule.setTriggerArmMode(mode);
  for (const action of rule.getActions()) {
    const device = getDevice(action);
    const changed = device && getSmokeCannon(device) && smokeCannonAction(device, rule);
    if (changed) rule.putAction(changed, action);
  }
}
