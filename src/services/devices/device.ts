import Backbone from "backbone";
import { codes } from "@/codes";
import type { ZwaveName } from "@/codes/devices";
import { getSubDeviceTypeString } from "@/codes/lookups/devices";
import { toFarenheit } from "@/lib/util";
import { getAttributeValue, isFeatureSupported, readAdditionalData } from "@/lib/zwave_util";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import type { AdditionalData, DeviceRecord } from "@/wire/devices";
import { setDeviceAdditionalData } from "./device_update_additional_data";

/** The record with what the app notes beside it. */
export interface DeviceFields extends DeviceRecord {
  enabledForRules: boolean;
  enabledForShortcuts: boolean;
  /** Of a repeater: its software is being updated. */
  inRSU: boolean | undefined;
  /** Of a garage door: an earlier record said already that it is pre-suspended. */
  isPreSuspensionTold: boolean;
}

const uncalibrated = 90;

/**
 * One device as its last record tells. Records are parsed more than once and for short look-ups, so
 * a model that is made sends nothing and listens to nobody.
 */
export class Device extends Backbone.Model<Partial<DeviceFields>> {
  override initialize(): void {
    const { attributes } = this.attributes;
    // Values are written into the entries; a record or a copy of the device must not notice.
    if (attributes) this.set({ attributes: Array.from(attributes, (entry) => ({ ...entry })) });
    this.setSupervisionFaultAccordingToDeviceType();
    this.checkTemperatureConversion();
    this.set({ enabledForRules: true, enabledForShortcuts: true });
  }

  /** For kinds that something better than the hub's report tells about. */
  setSupervisionFaultAccordingToDeviceType(): void {}

  checkTemperatureConversion(): void {
    if (this.isNotCalibrated()) this.set({ temperatureLevel: null });
  }

  isNotCalibrated(): boolean {
    const level = this.get("temperatureLevel") ?? null;
    return level === null || (level === uncalibrated && this.hasTemperature());
  }

  /** What new `attributes` mean beside those that came before them. */
  follow(_previous: Device): void {}

  /**
   * Called once after each poll that told of the device: only here a kind may send something.
   * `isNew` also when it was known as another kind.
   */
  doSideWork(_isNew: boolean, _devices: Device[]): void {}

  /** Called once the server has taken settings that the device itself has yet to follow. */
  onModified(): void {}

  hasErrors(): boolean {
    return this.hasSupervisionFault() || this.hasLowBattery() || this.hasTampered();
  }

  hasSupervisionFault(): boolean {
    return this.get("hasSupervisionFault") === true;
  }

  hasLowBattery(): boolean {
    return this.get("hasLowBattery") === true;
  }

  hasTampered(): boolean {
    return this.get("isTampered") === true;
  }

  hasOpen(): boolean {
    return this.get("isOpen") === true;
  }

  hasTemperature(): boolean {
    return typeof this.get("temperatureLevel") === "number" && !this.get("hasSupervisionFault");
  }

  getTemperatureLevel(isCelsius = true): number | null | undefined {
    const level = this.get("temperatureLevel");
    return isCelsius || !this.hasTemperature() ? level : toFarenheit(Number(level));
  }

  isEnabledForRuleTrigger(): boolean {
    const isDimmer = this.get("subType") === codes.subdeviceTypes.ZWaveDimmer;
    const isEndpoint = this.isMultiChannelEndpoint();
    return panelCapabilitiesService.isStartAllSirensDimmerTriggerMIMOPowerStripSupport()
      ? !(isDimmer && isEndpoint)
      : !(isDimmer || isEndpoint);
  }

  isOfGenericType(name: string): boolean {
    return getAttributeValue(this, "GENERIC_DEVICE_TYPE") === name;
  }

  isMultiChannelRoot(): boolean {
    return isFeatureSupported(this, "COMMAND_CLASS_MULTI_CHANNEL");
  }

  isMultiChannelEndpoint(): boolean {
    return (this.get("ParentDeviceId") ?? null) !== null;
  }

  /** A device that doesn't tell counts as on. */
  isDeviceOn(): boolean {
    const value = getAttributeValue(this, "BASIC_Value");
    return !value || Number.parseInt(value, 10) === 255;
  }

  getSubTypeName(): ZwaveName {
    return getSubDeviceTypeString(this.get("subType"));
  }

  /** Its place among the devices that can be controlled. */
  getZwaveOrder(): number {
    return this.get("subType") ?? 0;
  }

  getDeviceAdditionalData(): AdditionalData {
    return readAdditionalData(this);
  }

  setDeviceAdditionalData(text: string): void {
    setDeviceAdditionalData(this, text);
  }
}

Device.prototype.idAttribute = "PkId";
