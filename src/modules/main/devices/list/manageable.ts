/*
 * Answers the questions that decide which actions a device is offered: removal, replacement and
 * settings. The answers are worked out on each call from the device's attributes and from shared
 * managers for the hub, the plan and the users. Nothing is kept here, so an answer holds only
 * until one of those changes, and callers have to ask again.
 */
import { codes } from "@/codes";
import { getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";
import { areTagsReserved } from "@/modules/main/devices/guard_tags";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import {
  isControllerSecondary,
  isControllerSecondaryInclusion,
  showAddRemove,
} from "@/services/smart_home/zwave/controller_role";
import { userManager } from "@/services/users/user_manager";
import { isOfCurrentHub } from "./sections";

const { deviceTypes, subdeviceTypes } = codes;

/**
 * Whether the user can remove the device now. The service plan and the state of the hub and the
 * device decide.
 */
export function canRemove(device: Device): boolean {
  const { Type = 0, Id, PanelId } = device.attributes;
  if (Type === deviceTypes.NestThermostat) return false;
  if (Type === deviceTypes.Tag) return canRemoveTag(device);
  // Tags have already returned, so the plan's limit by type applies to the other kinds only.
  if (!panelServicePackage.isManageDeviceAllowedByDeviceType(Type)) return false;
  if (Type === deviceTypes.ZWave) {
    if (isMainZWaveController(device) || device.isMultiChannelEndpoint()) return false;
    const controller = devicesManager.getController();
    if (!showAddRemove(controller)) return false;
    const isGuest = isControllerSecondary(controller) || isControllerSecondaryInclusion(controller);
    // The result for this device is final and skips the panel check at the end.
    // GENERIC_TYPE_STATIC_CONTROLLER contains "CONTROLLER", so such a device stays. Without the
    // attribute the optional call gives undefined, and the device counts as removable.
    if (Id === 1 && isGuest) {
      return !getAttributeValue(device, "GENERIC_DEVICE_TYPE")?.includes("CONTROLLER");
    }
  }
  if (Type === deviceTypes.SmartRepeater) {
    // A repeater without a panelState has no ArmType, so it counts as not disarmed and can't be
    // removed.
    const isDisarmed = device.get("panelState")?.ArmType === codes.armTypes.Disarmed;
    if (device.hasSupervisionFault() || !isDisarmed || device.get("inRSU")) return false;
  }
  // A device of the current hub passes without a look at the panel's state. For another panel only
  // a known offline state blocks removal; a panel without a state passes.
  return (
    isOfCurrentHub(PanelId) || !hubState.getPanelStateFromPanelId(PanelId ?? 0)?.IsPanelOffline
  );
}

/** Whether there is anything that the user could remove. */
export function haveRemovableDevices(): boolean {
  // The thermostat account is asked for separately because its list entry is built on demand and
  // isn't held by devicesManager.
  return (
    devicesManager.some((device) => !isMainZWaveController(device)) ||
    Boolean(externalPartyAccountsService.getExternalParties()?.Nest?.Home)
  );
}

function canRemoveTag(tag: Device): boolean {
  const owner = userManager.getUser(tag.get("owner") ?? "");
  return !areTagsReserved(owner) && panelsSynchronizationService.allowsRemoval();
}

/** Whether a new device can replace this Z-Wave device, which no longer answers. */
export function canReplace(device: Device): boolean {
  const isBulb = device.get("subType") === subdeviceTypes.ZWaveLEDBulb;
  return (
    device.get("Type") === deviceTypes.ZWave &&
    !device.isMultiChannelEndpoint() &&
    device.hasSupervisionFault() &&
    !(isBulb && runtimeService.get("isLedBulbReplaceFailingNodeDisabled")) &&
    panelServicePackage.isActionAllowed("ManageZWaveDevices") &&
    !hubState.isPanelOffline()
  );
}

/** Whether the device has a page of settings. */
export function hasSettings(device: Device): boolean {
  const { Type, AddStatus } = device.attributes;
  // Any other status, even a missing one, means no settings, and the list then keeps the row
  // still.
  if (Type === deviceTypes.CameramanagerCamera) {
    return AddStatus === codes.deviceAddStatusCodes.Active;
  }
  return Type !== deviceTypes.NestThermostat;
}
