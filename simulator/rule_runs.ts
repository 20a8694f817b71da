/*
 * Runs a rule's actions in the order in which they are stored. Device commands arrive as JSON
 * text, which `command` parses and applies through `execute` or `setAttributes`; a timed action
 * leaves a timer behind for its second half.
 */
import type { RuleDevice, RuleRecord } from "../src/wire/rules";
import type { ZwaveActions } from "../src/wire/zwave";
import { deviceTypes } from "./codes";
import type { Hub } from "./hub";
import { arm, disarm } from "./security";
import { execute, setAttributes } from "./zwave_nodes";

/**
 * Maps the `SystemState` of an arming action to the argument of `arm`. State 0 has no entry, which
 * `perform` takes as a request to disarm.
 */
const partitions: Record<number, number> = { 1: 0, 2: 1, 4: 2 };

/**
 * Carries out those actions of a rule that have an effect in the simulated house: arming, disarming
 * and commands to Z-Wave devices.
 */
export function perform(hub: Hub, rule: RuleRecord) {
  rule.Actions.forEach((action, place) => {
    if (action.TypeId === 0) {
      const partition = partitions[action.SystemState];
      if (partition === undefined) disarm(hub);
      else arm(hub, partition, true);
    } else if (action.TypeId === 2) {
      command(hub, action, action.Actions);
    } else if (action.TypeId === 3 || action.TypeId === 4) {
      const [on, off] = [action.FirstActionData, action.SecondActionData].map((half) =>
        JSON.parse(half),
      );
      command(hub, on, on.Actions);
      if (action.TypeId === 3) {
        // The place keeps two timed actions of one rule apart. `Duration` is in minutes, so 90
        // becomes 5400 seconds.
        const end = `rule ${rule.Id}, action ${place}`;
        hub.after(end, action.Duration * 60, () => command(hub, off, off.Actions));
      }
    }
  });
}

function command(hub: Hub, { DevicePkId, DeviceId }: RuleDevice, text: string) {
  // An action without `DevicePkId` is resolved by its number among the hub's Z-Wave devices.
  const device = DevicePkId
    ? hub.findDevice(DevicePkId)
    : hub.findNumbered(hub.id, deviceTypes.zwave, DeviceId);
  if (!device) return;
  for (const action of (JSON.parse(text) as ZwaveActions).ZwaveActions) {
    if (action.ActionName === "MULTI_CHANNEL_CMD_ENCAP") {
      // A text with "parameter":[255] sets the attribute to "255", without going through
      // `execute`.
      const { parameter } = JSON.parse(String(action.ActionValues?.[0]?.ActionValue));
      setAttributes(device, { SWITCH_BINARY_Value: String(parameter[0]) });
    } else {
      execute(hub, device, action);
    }
  }
}
