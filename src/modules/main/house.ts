import type { Region } from "@/base/region";
import { stopMediaPlayer } from "@/lib/plugins_util";
import type { Visit } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { hubsService } from "@/services/hub/hubs_service";
import { appState } from "@/services/navigation/app_state";
import { get3rdPartyBillingToken, use3rdPartyBillingProcess } from "@/services/plan/billing_page";
import { popupManager } from "@/services/popups/popup_manager";
import { withSpinner } from "@/services/requests/sync";
import { dataModel } from "@/services/session/data_model";
import { pincodeService } from "@/services/session/pincode_service";
import { startHouseServices } from "@/services/start_house";
import MainView from "./frame/main";
import { type FullPage, fullPages } from "./full_pages";
import type { Target } from "./routes";
import type { ScreenMethodName } from "./screen_methods";
import { loadScreen } from "./screens";

/** Everything behind the login. Its code comes when somebody enters. */
class House {
  readonly #root: Region;
  #isStarted = false;

  constructor(root: Region) {
    this.#root = root;
    startHouseServices();
  }

  async show(target: Target, visit: Visit): Promise<void> {
    if (target === "dashboard") return this.#showDashboard(visit);
    // After a reload the app begins here: with the PIN and the first poll, as on the dashboard.
    if (!this.#isStarted && !(await this.#startApp(visit))) return;
    if (target in fullPages) await this.#showPage(target as FullPage, visit);
    else await this.#showScreen(target as ScreenMethodName, visit);
  }

  async #showPage(name: FullPage, { params, ended }: Visit): Promise<void> {
    const { screen, options } = fullPages[name];
    const Screen = await loadScreen(screen);
    if (ended.aborted) return;
    this.#root.showInstance(Screen, { ...options?.(params), params }, { key: location.hash });
  }

  #showScreen(name: ScreenMethodName, visit: Visit): Promise<void> {
    const frame = this.#showFrame();
    frame.closeMenu();
    return frame.activate(name, visit);
  }

  #showFrame(): MainView {
    return this.#root.showInstance(MainView) as MainView;
  }

  async #showDashboard(visit: Visit): Promise<void> {
    stopMediaPlayer();
    const isFirst = !appState.firstPollingReceived();
    // The start of the app loads the list, too.
    if (!isFirst) void hubsService.recoverData();
    else if (!(await this.#startApp(visit))) return;
    const hasToPay = isFirst && this.#finishRegistration();
    await this.#showScreen("activateDashboard", visit);
    if (hasToPay) {
      void get3rdPartyBillingToken();
    }
  }

  /** Begins to poll, behind the PIN where it protects the app. True when the hub has answered. */
  async #startApp(visit: Visit): Promise<boolean> {
    this.#isStarted = true;
    if (pincodeService.navigatedFromLogin || appState.get("navigatedFromSwitchHub")) {
      appState.startApp();
    } else {
      pincodeService._reload();
      const isProtected = pincodeService.getProtectionLevel() === "application";
      if (isProtected) {
        this.#showFrame();
        pincodeService.askForPincodeOnDeviceReady();
      }
      appState.startApp(!isProtected);
    }
    const isThere = await withSpinner(() =>
      waitUntil(() => appState.firstPollingReceived(), visit.ended),
    );
    if (!isThere) return false;
    pincodeService.navigatedFromLogin = false;
    return true;
  }

  /** Whether a new account's hub is paid for on a page of its own, before any tutorial. */
  #finishRegistration(): boolean {
    const isDue =
      Boolean(dataModel.general.get("check3rdPartyBillingParamsAfterFTR")) &&
      use3rdPartyBillingProcess();
    if (isDue) popupManager.setDashboardTutorialShown(false, false);
    return isDue;
  }
}

let house: House | undefined;

export function enterHouse(root: Region): House {
  house ??= new House(root);
  return house;
}
