/*
 * Derives what the list of devices to add needs to know about a kind: its type code, label, icon
 * and whether it is offered now. The special cases come from the `adding` part of `managedKinds`,
 * and general lookups fill in the rest.
 */
import { codes } from "@/codes";
import { getDeviceTypeCode } from "@/codes/lookups/devices";
import { findText } from "@/i18n/manager";
import { type Adding, type ManagedKind, managedKinds } from "@/modules/main/devices/kinds";
import { getDeviceIcon } from "@/services/devices/device_icon";
import { deviceKinds, type KindName } from "@/services/devices/kinds";
import { hubState } from "@/services/hub/panel_state";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isZwaveKind } from "./kind_groups";

/**
 * Takes any string. An unknown kind gives an empty object, so callers can go straight to their
 * defaults.
 */
export function addingOf(kind: string): Adding {
  const known: Partial<Record<string, ManagedKind>> = managedKinds;
  return known[kind]?.adding ?? {};
}

/** All kinds that can be added, in the order of the list. */
export const kinds = (Object.keys(managedKinds) as KindName[]).filter(
  (name) => deviceKinds[name].canBeAdded,
);

const { ZWave } = codes.deviceTypes;
const isManageable = (type: number) => panelServicePackage.isManageDeviceAllowedByDeviceType(type);

/**
 * All Z-Wave kinds share one type, so a search by type can't tell them apart. A name without a
 * code gives 0.
 */
export const typeOf = (kind: string): number =>
  isZwaveKind(kind) ? ZWave : (getDeviceTypeCode(kind) ?? 0);

export const labelOf = (kind: KindName): string => addingOf(kind).label?.() ?? findText(kind) ?? "";

/** Returns the CSS classes from which the kind's icon is chosen. */
export const iconOf = (kind: string): string =>
  addingOf(kind).icon ?? getDeviceIcon(typeOf(kind), kind);

/** Whether the user can add a device of this kind now. */
export function canAdd(kind: KindName): boolean {
  // Installation mode comes first and bypasses the checks of hub, plan and `isOffered`.
  if (installationToolService.isInInstallationMode()) {
    const allowed: readonly string[] = installationToolService.getInstallationEnableDevices();
    return allowed.includes(kind);
  }
  if (isZwaveKind(kind)) return !hubState.isKnownToBeOffline() && isManageable(ZWave);
  // A kind without `isOffered` counts as offered, and the plan still has to allow its type.
  return (addingOf(kind).isOffered?.() ?? true) && isManageable(typeOf(kind));
}
