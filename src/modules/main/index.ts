import Backbone from "backbone";
import type { Region } from "../../base/region";
import { closeCurrentPopup, closePopup, openPopup } from "../../base/vent";
import { stopMediaPlayer } from "../../lib/plugins_util";
import { ProtectedRouter } from "../../lib/protected_router";
import type { ShowRoute, Visit } from "../../lib/screen_router";
import { waitUntil } from "../../lib/wait_until";
import { appState } from "../../services/app_state";
import { dataModel } from "../../services/data_model";
import { loginService } from "../../services/login_service";
import { pincodeService } from "../../services/pincode_service";
import { popupManager } from "../../services/popup_manager";
import { sessionState } from "../../services/session_state";
import { type FullPage, fullPages } from "./full_pages";
import { servicePackagePayment } from "./neighbours";
import { prefetchHome } from "./prefetch";
import { type MainRoute, routes, type SpecialRoute, type Target } from "./routes";
import type { ScreenMethodName } from "./screen_methods";
import { loadScreen } from "./screens";
import type MainLayout from "./views/main";

/** The screens behind the login. */
class MainRouter extends ProtectedRouter {
  readonly #root: Region;
  #isStarted = false;

  readonly #special: Record<SpecialRoute, ShowRoute> = {
    loadDashboard: () => Backbone.history.navigate("#dashboard", { trigger: true, replace: true }),
    dashboard: (visit) => this.#showDashboard(visit),
    logout: () => this.#logout(),
  };

  constructor(root: Region) {
    super((show) => sessionState.requiresLogin(show));
    this.#root = root;
    // The framework tries the pattern first that came last.
    for (const route of [...routes].reverse()) this.#add(route);
  }

  #add([pattern, name, target = name as Target]: MainRoute): void {
    const special = this.#special[name as SpecialRoute] as ShowRoute | undefined;
    this.addRoute(pattern, name, special ?? ((visit) => this.#show(target, visit)));
  }

  async #show(target: Target, visit: Visit): Promise<void> {
    if (target in fullPages) return this.#showPage(target as FullPage, visit);
    // After a reload the app begins here, and needs what it otherwise gets on the dashboard.
    if (!this.#isStarted && !(await this.#startApp(visit))) return;
    await this.#showScreen(target as ScreenMethodName, visit);
  }

  async #showPage(name: FullPage, { params, ended }: Visit): Promise<void> {
    const { screen, options } = fullPages[name];
    const Screen = await loadScreen(screen);
    if (!ended.aborted) this.#root.showInstance(Screen, options?.(params), { key: name });
  }

  async #showScreen(name: ScreenMethodName, visit: Visit): Promise<void> {
    const layout = await this.#showFrame(visit);
    layout?.closeMenu();
    await layout?.activate(name, visit);
  }

  async #showFrame({ ended }: Visit) {
    const { default: MainView } = await import("./views/main");
    return ended.aborted ? undefined : (this.#root.showInstance(MainView) as MainLayout);
  }

  async #showDashboard(visit: Visit): Promise<void> {
    stopMediaPlayer();
    void prefetchHome();
    const isFirst = !appState.firstPollingReceived();
    if (isFirst && !(await this.#startApp(visit))) return;
    const hasToPay = isFirst && this.#finishRegistration();
    await this.#showScreen("activateDashboard", visit);
    if (hasToPay) {
      openPopup("spinner");
      servicePackagePayment.get3rdPartyBillingToken();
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
        await this.#showFrame(visit);
        pincodeService.askForPincodeOnDeviceReady();
      }
      appState.startApp(!isProtected);
    }
    const isThere = await waitUntil(() => appState.firstPollingReceived(), visit.ended);
    if (!isThere) return false;
    closePopup("spinner");
    pincodeService.navigatedFromLogin = false;
    return true;
  }

  /** Whether a new account's hub is paid for on a page of its own, before any tutorial. */
  #finishRegistration(): boolean {
    const isDue =
      Boolean(dataModel.general.get("check3rdPartyBillingParamsAfterFTR")) &&
      servicePackagePayment.use3rdPartyBillingProcess();
    if (isDue) popupManager.setDashboardTutorialShown(false, false);
    return isDue;
  }

  #logout(): void {
    appState.stopPolling();
    loginService.eulaModel.clear();
    sessionState.logout();
    closeCurrentPopup();
  }
}

export const createMainRouter = (root: Region) => new MainRouter(root);
