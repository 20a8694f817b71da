import { listenToPage, openPage, settleScreen } from "./app";
import { blockingPopups } from "./blocking_popups";
import { guideThroughForms } from "./common/form_guide";
import { guardTaps } from "./common/tap_guard";
import { loadAllTexts, loadTexts } from "./i18n/manager";
import { prefetchHome } from "./modules/main/prefetch";
import { loadOutsideScripts } from "./outside_scripts";
import { hideSplashScreen } from "./platform/screen";
import { startPlatform } from "./platform/start";
import { popups } from "./popups";
import { startRouters } from "./router";
import { appCache } from "./services/phone/app_cache";
import { blockingLayerPopupManager } from "./services/popups/blocking_layer_popup_manager";
import { displayDeviceReadyFailedMessage } from "./services/popups/load_failure";
import { popupManager } from "./services/popups/popup_manager";
import { dataModel } from "./services/session/data_model";
import { keptSession } from "./services/session/kept_session";
import { startServices } from "./services/start";

async function start(): Promise<void> {
  // `start_check.js` has replaced the spinner by a message if this browser is too old.
  if (!document.querySelector("body > .splash > .spinner")) return;
  openPage();
  guardTaps();
  guideThroughForms();
  // The phone's splash screen isn't needed any more. The page shows a splash of its own by now, and
  // can also show a message if the start fails.
  void hideSplashScreen();
  listenToPage();
  popupManager.start(popups);
  blockingLayerPopupManager.start(blockingPopups);

  await startPlatform();
  await Promise.all([loadTexts(), takeUpSession()]);

  startServices();
  // Comes before the routers, so that the first screen is counted, too.
  loadOutsideScripts();
  startRouters();
  void settleScreen();
  void appCache.start();
}

/** Restores the session of a user who is still logged in, and begins to load the home screen. */
async function takeUpSession(): Promise<void> {
  if (keptSession.isThere()) prefetchHome();
  await dataModel.start();
  if (dataModel.session.get("logged")) await loadAllTexts();
}

// Not awaited: a module that is still loading may depend on this one, and would wait for ever.
start().catch((error) => displayDeviceReadyFailedMessage(String(error)));
