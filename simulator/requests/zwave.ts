import type { DeviceRecord } from "../../src/wire/devices";
import type { ZwaveAction, ZwaveActions } from "../../src/wire/zwave";
import { int, json } from "../checks";
import { refuse } from "../codes";
import { hubAccount, request } from "../endpoint";

const travelTime = 5;
const barrier = "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT";

/** The attributes that an action sets, each with the key of its value. */
const simpleActions: Record<string, Record<string, string>> = {
  SWITCH_BINARY_SET: { SWITCH_BINARY_Value: "Switch Value" },
  SWITCH_MULTILEVEL_SET: { SWITCH_MULTILEVEL_Value: "Value" },
  DOOR_LOCK_OPERATION_SET: { DOOR_LOCK_DoorLockMode: "Door Lock Mode" },
  THERMOSTAT_MODE_SET: { THERMOSTAT_MODE_Mode: "Mode" },
  THERMOSTAT_FAN_MODE_SET: { THERMOSTAT_FAN_MODE_FanMode: "Fan Mode" },
  THERMOSTAT_SETPOINT_SET: {
    THERMOSTAT_SETPOINT_SetpointType: "Setpoint Type",
    THERMOSTAT_SETPOINT_Precision: "Precision",
    THERMOSTAT_SETPOINT_Scale: "Scale",
    THERMOSTAT_SETPOINT_Value: "Value",
  },
  BASIC_SET: { BASIC_Value: "Value" },
};

function setAttribute(device: DeviceRecord, name: string, value: string) {
  const others = (device.attributes ?? []).filter((each) => each.name !== name);
  device.attributes = [...others, { name, value }];
}

/** Says whether the device understood. */
function execute(device: DeviceRecord, { ActionName, ActionValues }: ZwaveAction) {
  const values = new Map(ActionValues.map((each) => [each.ActionKey, String(each.ActionValue)]));
  const simple = simpleActions[ActionName];
  if (simple) {
    for (const [name, key] of Object.entries(simple)) {
      setAttribute(device, name, values.get(key) ?? "0");
    }
    return true;
  }
  if (ActionName !== "SWITCH_COLOR_SET") return false;
  const { vg1 } = JSON.parse(values.get("Value") ?? "{}");
  setAttribute(device, "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT", JSON.stringify(vg1));
  return true;
}

export const zwave = [
  request(
    "ZWaveDevices/ExecuteActions",
    "command",
    { ...hubAccount, deviceId: int, actions: json },
    ({ deviceId, actions }, { hub }) => {
      const device = hub.findDevice(deviceId);
      if (!device) return refuse.NoRecordFound;
      for (const action of (JSON.parse(actions) as ZwaveActions).ZwaveActions) {
        if (action.ActionName === "BARRIER_OPERATOR_SET") {
          const { targetValue } = JSON.parse(String(action.ActionValues[0]?.ActionValue));
          const setState = (state: number) =>
            setAttribute(device, barrier, JSON.stringify([{ state }]));
          setState(targetValue ? 254 : 252);
          hub.after(`garage door ${deviceId}`, travelTime, () => setState(targetValue));
        } else if (!execute(device, action)) {
          return refuse.WrongCommandCode;
        }
      }
      return hub.accept();
    },
  ),
];
