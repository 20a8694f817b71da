import { PubSubService } from "@/base/bus";
import { firstTexts } from "@/i18n/first_texts";
import { showMessage } from "@/lib/messages";
import { closePopup, openPopup } from "@/lib/popups";
import { getDevice } from "@/platform/device";
import { isNative } from "@/platform/shell";
import { openInSystemBrowser } from "@/platform/web_page";
import { navigationState } from "@/services/navigation/navigation_state";
import { appCache } from "@/services/phone/app_cache";
import { runtimeService } from "@/services/phone/runtime_service";
import { lastPopup } from "./modal_layers";

declare module "@/base/bus" {
  interface Topics {
    applicationUpdateClicked: undefined;
  }
}

const storeLinks = {
  android: "appLinkOnGooglePlayStore",
  ios: "appLinkOnAppleItunesStore",
} as const;

/** The server refuses this version: the user gets the new one, and is logged out if need be. */
export function displayStoreApplicationUpdateMessage(logoutAfter?: boolean): void {
  const leave = () => {
    if (logoutAfter === true) PubSubService.publish("logout:storeApplicationUpdate");
  };
  const options = logoutAfter === true ? lastPopup() : {};
  if (!isNative()) {
    showMessage(firstTexts().popupDesktopApplicationUpdate, leave, options);
    return;
  }
  const update = () => {
    leave();
    const device = getDevice();
    if (device) openInSystemBrowser(runtimeService.get(storeLinks[device.platform]) ?? "");
  };
  openPopup("dialog", update, leave, {
    ...options,
    modelParams: firstTexts().popupStoreApplicationUpdate,
  });
}

const areCacheNoticesOn = () => runtimeService.get("isAppCachePopupsEnabled") ?? true;

/** A new version is on its way. */
function displayPopupBeforeAppCacheUpdate(): void {
  if (!areCacheNoticesOn()) return;
  const { title, content, showProgressButton, okButton } =
    firstTexts().appCache.detectedUpdatePopup;
  const showProgress = () => navigationState.leaveFor("#about");
  openPopup("appCacheUpdateSeeProgressDialog", undefined, showProgress, {
    modelParams: {
      title,
      message: content,
      buttonCancel: showProgressButton,
      buttonOk: okButton,
    },
  });
}

/** The user put off an update; it comes with the next start. */
let foundUpdate = false;

/** The new version is there: nothing is reloaded before the user says so. */
function displayAppcacheApplicationUpdateMessage(): void {
  if (!areCacheNoticesOn()) return;
  const update = () => {
    foundUpdate = false;
    // The new version opens it, the old one no more.
    history.replaceState(null, "", "#dashboard");
    PubSubService.publish("applicationUpdateClicked");
    location.reload();
  };
  const putOff = () => {
    foundUpdate = true;
  };
  openPopup("dialog", () => navigationState.checkIfCanNavigate(update), putOff, {
    modelParams: firstTexts().popupAppcacheApplicationUpdate,
  });
}

/** A short download needs no word of its own. */
const patience = 3000;

export function announceUpdates(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  appCache.on("downloading", () => {
    timer = setTimeout(() => {
      // That screen shows how far it is.
      if (location.hash !== "#about") displayPopupBeforeAppCacheUpdate();
    }, patience);
  });
  appCache.on("updateready error", () => {
    clearTimeout(timer);
    closePopup("appCacheUpdateSeeProgressDialog");
  });
  appCache.on("updateready", () => {
    if (!foundUpdate) displayAppcacheApplicationUpdateMessage();
  });
}
