import type { DeviceRecord } from "../../src/wire/devices";
import type { ZwaveAction, ZwaveActions } from "../../src/wire/zwave";
import { int, json } from "../checks";
import { deviceTypes, refuse } from "../codes";
import { emailHubAccount, hubAccount, operation, request } from "../endpoint";
import type { Hub } from "../hub";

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

/** The controller tells how a process ended, also when it ended so before. */
function report(hub: Hub, controller: DeviceRecord, results: Record<string, string>) {
  for (const [name, value] of Object.entries(results)) setAttribute(controller, name, value);
  controller.updateTime = hub.clock.time();
}

/** Asks the network, then its devices, for the ways between them. */
function updateNetwork(hub: Hub, controller: DeviceRecord) {
  const follow = (processPercentage: number, processState: number) => {
    hub.progress = { processPercentage, processType: 2, processState };
  };
  follow(0, 0);
  hub.after("network update: devices", 3, () => follow(50, 1));
  hub.after("network update: end", 6, () => {
    follow(-1, 2);
    const results = { NETWORK_UPDATE_STATUS: "Done", NETWORK_UPDATE_STATUS_FAILED_DEVICES: "" };
    report(hub, controller, results);
  });
}

/** Forgets the network. */
function resetController(hub: Hub, controller: DeviceRecord) {
  hub.devices = hub.devices.filter(
    ({ Type, PanelId, Id }) =>
      Type !== deviceTypes.zwave || PanelId !== controller.PanelId || Id === controller.Id,
  );
  hub.after("controller reset", 5, () =>
    report(hub, controller, { RESET_FACTORY_SETTINGS_STATUS: "Ok" }),
  );
}

const processes = Object.entries({
  StartRediscoveryNetwork: updateNetwork,
  ResetDongleToFactory: resetController,
} as const).map(([method, start]) =>
  operation(
    "zwave/InvokeApi",
    method as "StartRediscoveryNetwork" | "ResetDongleToFactory",
    "command",
    emailHubAccount,
    ({ panelId }, { hub }) => {
      const controller = hub.findNumbered(panelId, deviceTypes.zwave, 0);
      if (!controller) return refuse.NoRecordFound;
      start(hub, controller);
      return hub.accept();
    },
  ),
);

export const zwave = [
  ...processes,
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
