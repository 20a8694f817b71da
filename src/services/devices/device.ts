import Backbone from "backbone";
import { codes } from "@/codes";
import type { ZwaveName } from "@/codes/devices";
import { getSubDeviceTypeString } from "@/codes/lookups/devices";
import { toFarenheit } from "@/lib/util";
import { getAttributeValue, isFeatureSupported, readAdditionalData } from "@/lib/zwave_util";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import type { AdditionalData, DeviceRecord } from "@/wire/devices";
import { setDeviceAdditionalData } from "./device_update_additional_data";

/** The server's record, with fields that only the app uses. */
export interface DeviceFields extends DeviceRecord {
  enabledForRules: boolean;
  enabledForShortcuts: boolean;
  /** Of a repeater: its software is being updated. */
  inRSU: boolean | undefined;
  /** Of a garage door: an earlier record has already reported it as pre-suspended. */
  isPreSuspensionTold: boolean;
}

const uncalibrated = 90;

/**
 * One device as its last record describes it. Creating a model must not send requests or add
 * listeners, since records are parsed more than once, and also for short look-ups.
 */
export class Device extends Backbone.Model<Partial<DeviceFields>> {
  override initialize(): void {
    const { attributes } = this.attributes;
    // Copies the entries, since values are written into them. The record and other copies of the
    // device must not change with them.
    if (attributes) this.set({ attributes: Array.from(attributes, (entry) => ({ ...entry })) });
    this.setSupervisionFaultAccordingToDeviceType();
    this.checkTemperatureConversion();
    this.set({ enabledForRules: true, enabledForShortcuts: true });
  }

  /**
   * Overridden by kinds whose connection shows in another field of the record, or isn't watched.
   */
  setSupervisionFaultAccordingToDeviceType(): void {}

  checkTemperatureConversion(): void {
    if (this.isNotCalibrated()) this.set({ temperatureLevel: null });
  }

  isNotCalibrated(): boolean {
    const level = this.get("temperatureLevel") ?? null;
    return level === null || (level === uncalibrated && this.hasTemperature());
  }

  /**
   * Called with the previous model when a poll returned new `attributes`, for kinds that compare
   * the two.
   */
  follow(_previous: Device): void {}

  /**
   * Called once after each poll that returned the device. Of the methods that a poll calls, only
   * this one may send requests. `isNew` is also true for a device that was known as another kind.
   */
  doSideWork(_isNew: boolean, _devices: Device[]): void {}

  /**
   * Called when the server has accepted new settings that the device itself may not have applied
   * yet.
   */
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
    return isCelsius || typeof level !== "number" ? level : toFarenheit(level);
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

  /** Also true for a device that doesn't report whether it is on. */
  isDeviceOn(): boolean {
    const value = getAttributeValue(this, "BASIC_Value");
    return !value || Number.parseInt(value, 10) === 255;
  }

  getSubTypeName(): ZwaveName {
    return getSubDeviceTypeString(this.get("subType"));
  }

  /** Its position in the list of controllable devices: lower numbers come first. */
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
