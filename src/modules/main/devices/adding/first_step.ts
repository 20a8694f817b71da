/*
 * Decides what happens between a tap on a kind of device and the search for it. `takeFirstStep`
 * runs the checks in order, and a check that fails tells the user why itself, so the caller needs
 * only a boolean. The chosen kind is kept in the shared `newDeviceChoices`, where the screens that
 * follow can find it. Cloud cameras leave this path: they need a registration and have a search
 * screen of their own.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { toDots } from "@/common/forms/guarded_code";
import { getText, texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { reachesDevices } from "@/platform/device_plugins";
import { cameramanagerAccountService } from "@/services/cameras/cameramanager_account_service";
import { register } from "@/services/cameras/cloud_registration";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { KindName } from "@/services/devices/kinds";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { runtimeService } from "@/services/phone/runtime_service";
import {
  displayFeaturesLimitationsMessage,
  displayFeaturesLimitationsMessageHDCamera,
} from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { countOf } from "@/services/plan/restriction";
import { pincodeService } from "@/services/session/pincode_service";
import { showAddRemove } from "@/services/smart_home/zwave/controller_role";
import { isRepeaterKind, isZwaveKind } from "./kind_groups";
import { addingOf } from "./kinds";

const toast = (message: string) => PubSubService.publish("openToast", message);

/**
 * Handles a tap on a kind of device. Tells the user why it can't be added, or opens the screen that
 * has to come first. Returns true if the hub can look for the device at once.
 */
export function takeFirstStep(kind: KindName): boolean {
  // A kind refused here leaves the earlier choices untouched, whereas the refusals further down
  // come after they have been replaced.
  if (!isAllowed(kind)) return false;
  // Choices that an earlier attempt has left were made for another device.
  newDeviceChoices.clear();
  newDeviceChoices.set({ deviceType: kind });
  if (isZwaveKind(kind) && !isNetworkReady()) return false;
  if (kind === "SmartRepeater" && !isRoomForRepeater()) return false;
  if (kind === "CameramanagerCamera") {
    // Not awaited, since the answer is false either way: the caller must not begin its own search
    // for these cameras.
    if (isRoomForCloudCamera()) void findCloudCameras();
    return false;
  }
  const next = findNextScreen(kind);
  // If a screen has to come first, the result is false, and the kind stored above waits there for
  // the user's remaining choices.
  if (next) location.hash = next;
  return !next;
}

function isAllowed(kind: KindName): boolean {
  if (kind === "Tag" && !panelsSynchronizationService.isSystemSynced()) {
    toast(texts.devicesSection.toastMessages.syncIssues);
    return false;
  }
  if (addingOf(kind).isByPhone && !reachesDevices()) {
    toast(getText("toastUseMobile"));
    return false;
  }
  // `limit` is false for other kinds, so IPD devices are counted only for a "PhotoPir". If
  // `countOf` gives 4, three existing devices let another one in and four refuse it.
  const limit = kind === "PhotoPir" && panelServicePackage.isActionRestricted("MaxIPDDevices");
  if (limit && devicesManager.getIPDDevices().length >= countOf(limit)) {
    const featureName = getText("featureLimitCameraNumber");
    displayFeaturesLimitationsMessage({ featureName });
    return false;
  }
  return true;
}

function isNetworkReady(): boolean {
  const controller = devicesManager.getController();
  // A controller alone isn't enough, it must also pass `showAddRemove`. If it doesn't, the
  // "dongleSecondary" texts are shown; without a controller it's "dongleNotFound".
  if (controller && showAddRemove(controller)) return true;
  const section = controller ? "dongleSecondary" : "dongleNotFound";
  const appName = runtimeService.get("productName") ?? "";
  const message = markup(["devicesSection", "popups", section, "message"], { appName });
  // `message` comes after the spread so that the text with the app's name replaces the section's
  // own `message`.
  showMessage({ ...texts.devicesSection.popups[section], message });
  return false;
}

function isRoomForRepeater(): boolean {
  if (devicesManager.getRepeaters().length === panelServicePackage.getMaxRepeatersRestriction()) {
    toast(texts.devicesSection.toastMessages.cannotAddDeviceSystemLimit);
    return false;
  }
  const duplicates = devicesManager.getTagAccessCodeDuplications();
  // The message is left to run by itself because it waits for the user's rights, while the caller
  // needs its answer at once.
  if (duplicates.length) void tellOfDuplicates(duplicates);
  return !duplicates.length;
}

/**
 * Shows which codes are used by several tags. Each of them disarms the house, so users who may not
 * disarm see dots instead.
 */
async function tellOfDuplicates(duplicates: string[]): Promise<void> {
  // Taken before the wait, so that it refers to the screen on which the user tapped. The codes
  // aren't shown if the user has left it meanwhile.
  const { isHere } = fromHere();
  const shown = (await pincodeService.mayDisarm()) ? duplicates : duplicates.map(toDots);
  const path = ["devicesSection", "toastMessages", "tagAccessCodeDuplication"] as const;
  if (isHere()) toast(getText(path, { duplicatedCodes: shown.join(", ") }));
}

function isRoomForCloudCamera(): boolean {
  const plan = cameramanagerAccountService.getServicePackageFromPollingResponse();
  const cameras = devicesManager.getDevicesByTypes([codes.deviceTypes.CameramanagerCamera]);
  // Without a plan no camera is allowed, and the message below differs. With a maximum of 2, one
  // existing camera passes and two are refused.
  if (plan && cameras.length < plan.MaximumNrCameras) return true;
  const featureName = getText(
    plan ? "featureLimitHdCameraNumber" : "featureLimitHdCameraNoServiceConfigures",
  );
  displayFeaturesLimitationsMessageHDCamera({ featureName });
  return false;
}

/** Opens the search for cloud cameras. The hub needs an account with their service first. */
async function findCloudCameras(): Promise<void> {
  // Also taken before the wait, as the registration may end after the user has gone elsewhere.
  const { goTo } = fromHere();
  if (await register()) goTo("#controls/add/findIpCamera");
}

function findNextScreen(kind: KindName): string | undefined {
  const hasRepeater = devicesManager.getRepeaters().length > 0;
  // The choice of a panel goes before the kind's own first screen. Without a repeater there is
  // nothing to choose, and that first screen, if any, is used.
  if (hasRepeater && (isZwaveKind(kind) || isRepeaterKind(kind)))
    return `#addDeviceToPanel/${kind}`;
  return addingOf(kind).first?.address;
}
