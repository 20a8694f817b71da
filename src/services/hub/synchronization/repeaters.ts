/*
 * Picks the repeaters out of the devices registry and reduces each to the few values that a screen
 * shows. Name and dashboard position come from the device itself, while arm state, battery and
 * mains power come from its `panelState`. Nothing is stored here, so each call reflects the
 * registry at that moment.
 */
import type Backbone from "backbone";
import { codes } from "@/codes";
import type { DeviceRecord } from "@/wire/devices";
import type { PanelState } from "@/wire/hubs";
import type { Id } from "@/wire/reply";

const { deviceTypes, panelBatteryLevelCodes } = codes;

type Device = Backbone.Model<Partial<DeviceRecord>>;

/** A device that works like a small hub: it has devices and an arm state of its own. */
export interface Repeater extends Device {
  getDeviceAdditionalData(): { dashboardPosition?: number };
  setRsuStatus(isUpdating: boolean): void;
}

/** The devices registry, as far as the synchronisation needs it. */
export interface Devices {
  getDevicesByTypes(types: number[]): Device[];
  getDevicesOfPanel(panelId: Id): Device[];
  getDeviceOfGroupById(types: number[], id: number): Device | null | undefined;
  some(test: (device: Device) => boolean): boolean;
}

/**
 * A type added here lets a hub that has just such devices be armed in full mode, and it widens the
 * search for the device that holds the virtual id 55.
 */
export const securityTypes: number[] = [
  deviceTypes.PirMotionDetector,
  deviceTypes.MagneticContact,
  deviceTypes.PhotoPir,
  deviceTypes.UniversalTransmitterSecurity,
];

/** What the home screen shows about a repeater, such as one that is offline. */
export interface RepeaterData {
  Name?: string;
  dashboardPosition?: number;
  IsPanelOffline?: true;
  IsMainPowerConnected?: boolean;
  PanelBatteryLevel?: number;
  ArmType?: number;
  Partition?: number;
}

export function getRepeaters(devices: Devices | undefined): Repeater[] {
  // Without a registry the list is empty. The cast isn't checked at run time: it relies on devices
  // of this type having the methods of `Repeater`.
  return (devices?.getDevicesByTypes([deviceTypes.SmartRepeater]) ?? []) as Repeater[];
}

export function stateOf(repeater: Repeater): Partial<PanelState> {
  // The empty object lets callers destructure the state of a repeater that has none yet.
  return repeater.get("panelState") ?? {};
}

export function describeOnline(repeater: Repeater): RepeaterData {
  const { IsMainPowerConnected, PanelBatteryLevel, ArmType, Partition } = stateOf(repeater);
  return { ...nameOf(repeater), IsMainPowerConnected, PanelBatteryLevel, ArmType, Partition };
}

export function describeOffline(repeater: Repeater): RepeaterData {
  // Arm state and battery are left out even if `panelState` still holds some.
  return { ...nameOf(repeater), IsPanelOffline: true };
}

function nameOf(repeater: Repeater): RepeaterData {
  const { dashboardPosition } = repeater.getDeviceAdditionalData();
  return { Name: repeater.get("Name"), dashboardPosition };
}

export function hasPower({ IsMainPowerConnected, PanelBatteryLevel }: Partial<PanelState>) {
  // An unknown battery level passes this test, but an unknown mains state makes the result
  // `undefined`, not `false`.
  return IsMainPowerConnected && PanelBatteryLevel !== panelBatteryLevelCodes.noBattery;
}
