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

/**
 * Tells the user that this version of the app is too old for the server. In the native app, a
 * button leads to the store. With `logoutAfter`, the user is logged out once the message is closed.
 */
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

/** Says that a new version is being downloaded. */
function displayPopupBeforeAppCacheUpdate(): void {
  if (!areCacheNoticesOn()) return;
  const { title, content, showProgressButton, okButton } =
    firstTexts().appCache.detectedUpdatePopup;
  const showProgress = () => navigationState.leaveFor("#about");
  openPopup("appCacheUpdateSeeProgressDialog", undefined, showProgress, {
    waitsForAlarm: true,
    modelParams: {
      title,
      message: content,
      buttonCancel: showProgressButton,
      buttonOk: okButton,
    },
  });
}

/**
 * Whether the user has put off an update. The next start of the app brings it, so the user isn't
 * asked again.
 */
let foundUpdate = false;

/** Asks whether to change to the new version now. The page isn't reloaded until the user agrees. */
function displayAppcacheApplicationUpdateMessage(): void {
  if (!areCacheNoticesOn()) return;
  const update = () => {
    foundUpdate = false;
    // Changes the address without opening the home screen. The new version opens it after the
    // reload.
    history.replaceState(null, "", "#dashboard");
    PubSubService.publish("applicationUpdateClicked");
    location.reload();
  };
  const putOff = () => {
    foundUpdate = true;
  };
  openPopup("dialog", () => navigationState.checkIfCanNavigate(update), putOff, {
    waitsForAlarm: true,
    modelParams: firstTexts().popupAppcacheApplicationUpdate,
  });
}

/** Downloads that take less time than this aren't announced, in milliseconds. */
const patience = 3000;

export function announceUpdates(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  appCache.on("downloading", () => {
    timer = setTimeout(() => {
      // The about screen shows the progress itself.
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
