import { codes } from "@/codes";
import { getThermostatFanModeString, getThermostatModeString } from "@/codes/lookups/thermostats";
import { findText, texts } from "@/i18n/manager";
import { type DeviceLike, getAttributeValue } from "@/lib/zwave_util";
import { panelSettings } from "@/services/hub/panel_settings";
import { runtimeService } from "@/services/phone/runtime_service";
import {
  getNextMode,
  getSupportedThermostatFanModes,
  getSupportedThermostatModes,
  isInfraredExtender,
  isTemperatureSupportedInCurrentSetPointType,
  supports,
} from "./modes";
import {
  convertTemperature,
  getTempBetweenBoundaries,
  getTemperatureRange,
  readDigits,
  type Scale,
} from "./temperatures";
import type { ThermostatData } from "./thermostat_actions";

/**
 * What a rule already sets a thermostat to. The keys are those of its Z-Wave values, without
 * spaces.
 */
export type PreviousAction = Partial<
  Record<"Mode" | "FanMode" | "SetpointType" | "Precision" | "Scale" | "Value", string | number>
>;

const { Away, Off } = codes.thermostatModeMap;
const celsiusDefault = "24";
/** The Z-Wave code for what a sensor measures. */
const airTemperature = 1;

/**
 * The state of a thermostat's screen: what it shows, and what the user has chosen. This class sends
 * nothing: the screen passes `data` to `saveThermostat`, or adds its actions to a rule.
 */
export class ThermostatControl {
  mode = 0;
  fan = 0;
  #setPoint = 0;
  #setPointType = 0;
  #askedSetPoint: number | undefined;
  /**
   * The mode and the set point from before the user switched the thermostat off, with the set point
   * that it reported then.
   */
  #previous: { mode: number; setPoint: number; reported: number } | undefined;
  #device: DeviceLike;
  readonly #previousAction: PreviousAction;

  constructor(device: DeviceLike, previousAction: PreviousAction = {}) {
    this.#device = device;
    this.#previousAction = previousAction;
    this.fill(device);
  }

  /**
   * Shows what was requested and isn't reported yet, otherwise what the device reports now. Choices
   * that weren't applied are dropped.
   */
  fill(device: DeviceLike, asked?: ThermostatData): void {
    this.#device = device;
    // The hub's unit may have changed since.
    const { setPoint, scale = this.scale } = asked ?? {};
    this.#askedSetPoint = setPoint && convertTemperature(setPoint, scale, this.scale);
    this.mode = asked?.mode ?? (this.hasMode ? this.#read("Mode", "THERMOSTAT_MODE_Mode") : 0);
    this.fan = asked?.fan ?? this.#read("FanMode", "THERMOSTAT_FAN_MODE_FanMode");
    this.#setPointType = this.#read("SetpointType", "THERMOSTAT_SETPOINT_SetpointType");
    this.#setPoint = this.#getSetPoint();
  }

  /** The set point without choices that weren't applied. */
  #getSetPoint(): number {
    return this.#askedSetPoint ?? this.#getReportedSetPoint();
  }

  #read(key: keyof PreviousAction, attribute: string): number {
    const value = this.#previousAction[key] ?? getAttributeValue(this.#device, attribute);
    return Number.parseInt(String(value), 10) || 0;
  }

  #getReportedSetPoint(): number {
    const degrees = this.#reportedDegrees;
    if (degrees === undefined) return convertTemperature(Number(celsiusDefault), 0, this.scale);
    const setPoint = convertTemperature(degrees, this.#reportedScale, this.scale);
    if (setPoint || this.hasMode) return setPoint || 0;
    return this.scale === 1 ? 72 : 22;
  }

  /** The set point in the unit that the thermostat uses, with its decimals. */
  get #reportedDegrees(): number | undefined {
    const value =
      this.#previousAction.Value ?? getAttributeValue(this.#device, "THERMOSTAT_SETPOINT_Value");
    if (!value && value !== 0) return undefined;
    return readDigits(String(value), this.#read("Precision", "THERMOSTAT_SETPOINT_Precision"));
  }

  get #reportedScale(): Scale {
    return this.#read("Scale", "THERMOSTAT_SETPOINT_Scale") === 1 ? 1 : 0;
  }

  /**
   * Returns what the thermostat reports once it is set as requested. One that works in whole °C
   * rounds 74 °F to 23 °C, which is 73 °F.
   */
  getAnswer(asked: ThermostatData): ThermostatData {
    const { setPoint, scale } = asked;
    if (setPoint === undefined || !Number.isInteger(this.#reportedDegrees)) return asked;
    const rounded = convertTemperature(setPoint, scale, this.#reportedScale);
    return { ...asked, setPoint: convertTemperature(rounded, this.#reportedScale, scale) };
  }

  /** The unit that the hub's settings choose. */
  get scale(): Scale {
    return panelSettings.isCelsiusFormat() ? 0 : 1;
  }

  get data(): ThermostatData {
    const { mode, fan, setPoint, scale } = this;
    return { mode, fan, setPointType: this.#setPointType, setPoint, scale };
  }

  get isOff(): boolean {
    return this.hasMode && this.mode === Off;
  }

  get hasMode(): boolean {
    return supports(this.#device, "mode");
  }

  get hasFan(): boolean {
    return supports(this.#device, "fan") && !this.isOff;
  }

  get hasTemperatureSet(): boolean {
    return (
      supports(this.#device, "setPoint") &&
      !this.isOff &&
      isTemperatureSupportedInCurrentSetPointType(this.#device, {
        mode: this.mode,
        setPointType: this.#setPointType,
      })
    );
  }

  get hasTemperatureSensor(): boolean {
    return supports(this.#device, "sensor");
  }

  /** In whole degrees, or undefined if no temperature can be set. */
  get setPoint(): number | undefined {
    return this.hasTemperatureSet ? this.#setPoint : undefined;
  }

  /** For a mode that the app doesn't know this is "On". */
  get modeText(): string {
    if (this.isOff) return texts.off;
    const code = this.#modeCode;
    if (!code) return "";
    const name = code === Away ? "AWAY" : getThermostatModeString(code);
    return findText(`thermostatMode${name}`) ?? texts.on;
  }

  get modeIconClass(): string {
    return `icon-ic_${getThermostatModeString(this.#modeCode)?.toLowerCase() ?? "on"}`;
  }

  /** Set-point types have the codes of the modes that they belong to. */
  get #modeCode(): number {
    return this.hasMode ? this.mode : this.#setPointType;
  }

  get fanText(): string {
    return findText(`thermostatFanMode${getThermostatFanModeString(this.fan)}`) ?? "";
  }

  /**
   * The measured temperature with its unit, or "--" if the value is impossibly high. Some
   * thermostats measure something else, too, such as the humidity. That isn't shown.
   */
  get sensorText(): string {
    const read = (name: string) =>
      getAttributeValue(this.#device, `SENSOR_MULTILEVEL_${name}`) ?? "";
    const value = read("SensorValue");
    const isTemperature = Number(read("SensorType") || airTemperature) === airTemperature;
    if (!value || !isTemperature || !this.hasTemperatureSensor) return "";
    const from = Number(
      read("Scale") || getAttributeValue(this.#device, "THERMOSTAT_SETPOINT_Scale"),
    );
    const degrees = readDigits(value, Number(read("Precision")));
    const temperature = convertTemperature(degrees, from === 1 ? 1 : 0, this.scale);
    const { celsius = 80, fahrenheit = 176 } =
      runtimeService.get("invalidTemperatureThreshold") ?? {};
    if (temperature > (this.scale === 1 ? fahrenheit : celsius)) return "--";
    return `${temperature}${this.scale === 1 ? "°F" : "°C"}`;
  }

  /** Switches the thermostat on if it is off, otherwise changes to the next mode. */
  toggleMode(): void {
    if (this.isOff) this.turnOn();
    else this.#changeMode((supported) => getNextMode(supported, this.mode));
  }

  /**
   * Switches the thermostat on, in the mode that it had before it was switched off, or else in the
   * first.
   */
  turnOn(): void {
    this.#changeMode(([first]) => this.#previous?.mode ?? first);
    // If the device has reported no other set point since, the one from before is still the latest.
    if (this.#previous?.reported === this.#getReportedSetPoint()) {
      this.#setPoint = this.#previous.setPoint;
    }
  }

  turnOff(isRemembered = true): void {
    if (isRemembered && !this.isOff) {
      const [setPoint, reported] = [this.#getSetPoint(), this.#getReportedSetPoint()];
      this.#previous = { mode: this.mode, setPoint, reported };
    }
    this.mode = Off;
  }

  /** In a rule `isRemembered` is false, so that switching on begins with the first mode again. */
  toggleOnOff(isRemembered = true): void {
    if (!this.hasMode) return;
    if (this.isOff) this.turnOn();
    else this.turnOff(isRemembered);
  }

  #changeMode(choose: (supported: number[]) => number | undefined): void {
    const supported = getSupportedThermostatModes(this.#device);
    if (!this.hasMode) return;
    this.mode = choose(supported) ?? this.mode;
    this.#setPoint = this.#getSetPoint();
  }

  toggleFan(): void {
    if (!this.hasFan) return;
    this.fan = getNextMode(getSupportedThermostatFanModes(this.#device), this.fan) ?? this.fan;
  }

  stepTemperature(step: 1 | -1): void {
    if (!this.hasTemperatureSet) return;
    this.#setPoint = getTempBetweenBoundaries(this.#setPoint, step, this.#kind, this.scale);
  }

  /** The lowest and the highest temperature that can be set. */
  get range(): [number, number] {
    return getTemperatureRange(this.#kind, this.scale);
  }

  get #kind() {
    return isInfraredExtender(this.#device) ? "extender" : "thermostat";
  }
}
