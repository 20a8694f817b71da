import type { DeviceLike } from "@/lib/zwave_util";
import type { PostOptions } from "@/services/requests/sync";
import { namedAction } from "@/services/smart_home/zwave/actions";
import { controlDevice, executeActions } from "@/services/smart_home/zwave/requests";
import type { ZwaveAction } from "@/wire/zwave";
import { isTemperatureSupportedInCurrentSetPointType, supports } from "./modes";
import type { Scale } from "./temperatures";

/** The state that a thermostat is to be set to. */
export interface ThermostatData {
  /** A code of `thermostatModeMap`. */
  mode: number;
  /** A code of `thermostatFanMap`. */
  fan: number;
  /** Only used for a device without modes. */
  setPointType: number;
  /** In whole degrees of `scale`, or undefined if no temperature can be set. */
  setPoint: number | undefined;
  scale: Scale;
}

/**
 * Returns the actions that set a thermostat, for a command or a rule. All of their values are
 * texts.
 */
export function getThermostatActions(device: DeviceLike, data: ThermostatData): ZwaveAction[] {
  const { mode, fan, setPointType, setPoint, scale } = data;
  const hasModes = supports(device, "mode");
  const actions: ZwaveAction[] = [];
  if (hasModes) {
    actions.push(
      namedAction("COMMAND_CLASS_THERMOSTAT_MODE", "THERMOSTAT_MODE_SET", { Mode: String(mode) }),
    );
    if (mode === 0) return actions;
  }
  if (supports(device, "fan")) {
    const value = { "Fan Mode": String(fan) };
    actions.push(
      namedAction("COMMAND_CLASS_THERMOSTAT_FAN_MODE", "THERMOSTAT_FAN_MODE_SET", value),
    );
  }
  if (
    setPoint !== undefined &&
    supports(device, "setPoint") &&
    isTemperatureSupportedInCurrentSetPointType(device, data)
  ) {
    actions.push(
      namedAction("COMMAND_CLASS_THERMOSTAT_SETPOINT", "THERMOSTAT_SETPOINT_SET", {
        "Setpoint Type": String(hasModes ? mode : setPointType),
        Precision: "0",
        Size: setPoint > 255 ? "2" : "1",
        Scale: String(scale),
        Value: String(setPoint),
      }),
    );
  }
  return actions;
}

/** Sets a thermostat. Its new state comes with a later poll. */
export function saveThermostat(device: DeviceLike, data: ThermostatData, options?: PostOptions) {
  const actions = getThermostatActions(device, data);
  // A thermostat that has no commands of its own can only be switched on.
  return actions.length
    ? executeActions(device, actions, options)
    : controlDevice(device, { BASIC_Value: 255 }, options);
}
