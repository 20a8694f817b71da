import type { Region } from "@/base/region";
import { addDrawings } from "@/common/icons";
import { home } from "@/common/icons/home";
import { focusTitle } from "@/common/templates";
import { stopMediaPlayer } from "@/lib/plugins_util";
import { leaveHere, type Visit } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { hubsService } from "@/services/hub/hubs_service";
import { appState } from "@/services/navigation/app_state";
import { get3rdPartyBillingToken, use3rdPartyBillingProcess } from "@/services/plan/billing_page";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { coverScreen, withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { beforeHubEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { startHouseServices } from "@/services/start_house";
import type { Place } from "./addresses";
import { dashboard } from "./arming/addresses";
import MainView from "./frame/main";
import { type Arrival, type Framed, type FullPage, redirect } from "./screen";

/** How long after the home screen the rest of the app is loaded, in milliseconds. */
const afterHome = 1000;

/** Loads what the home screen doesn't need: the table of all other addresses, and some services. */
async function loadRest() {
  const [{ findPlace }, { startRest }] = await Promise.all([
    import("./addresses"),
    import("@/services/start_rest"),
  ]);
  startRest();
  return findPlace;
}

// A failure is ignored here. The next screen that the user opens loads the rest again, and reports
// a failure.
const loadRestSoon = () => setTimeout(() => void loadRest().catch(() => {}), afterHome);

async function findPlace(address: string): Promise<Place | undefined> {
  if (address === "dashboard") return { row: dashboard, pattern: address, params: {} };
  return (await loadRest())(address);
}

/** Begins to load a screen as soon as a finger touches the link to it. */
async function fetchNext({ target }: Event): Promise<void> {
  const link = (target as Element).closest("a[href^='#']");
  const place = link && (await findPlace(link.getAttribute("href")?.slice(1) ?? ""));
  if (place && "load" in place.row) await place.row.load();
}

/** Everything behind the login. Its code isn't loaded together with the login screen's. */
class House {
  readonly #root: Region;
  #isStarted = false;

  constructor(root: Region) {
    this.#root = root;
    addDrawings(home);
    startHouseServices();
    // A failure is ignored here. When the link opens its address, the screen is loaded again, and a
    // failure is reported.
    window.addEventListener("pointerdown", (event) => void fetchNext(event).catch(() => {}));
  }

  async show({ address, ended }: Visit): Promise<void> {
    // The menu closes at once. Once the screen has been loaded, the user may have opened the menu
    // again.
    const frame = this.#root.currentView;
    if (frame instanceof MainView) frame.closeMenu();
    const place = await findPlace(address);
    if (ended.aborted) return;
    if (!place) return redirect("dashboard");
    const { row, pattern, params } = place;
    const arrival = { pattern, params, ended };
    const isDashboard = pattern === "dashboard";
    // After a reload, the app may start at any address. It then starts with the PIN and the first
    // poll, as on the home screen.
    if (!isDashboard && !this.#isStarted && !(await this.#startApp(ended))) return;
    if ("isFullPage" in row) await this.#showPage(row, arrival);
    else if (isDashboard) await this.#showDashboard(row, arrival);
    else await this.#showScreen(row, arrival);
    // In an alarm, the next screen's spinner has to wait until the home screen has been left.
    coverScreen();
  }

  async #showPage({ load, options }: FullPage, { params, ended }: Arrival): Promise<void> {
    const { default: Screen } = await load();
    if (ended.aborted) return;
    const given = { ...options?.(params), params };
    const page = this.#root.showInstance(Screen, given, { key: location.hash });
    // As in the frame, the old hub's page has to be removed before the next hub's data comes.
    const leave = () => {
      leaveHere();
      page?.remove();
    };
    page?.whenRemoved(beforeHubEnds(leave).remove);
    focusTitle(page?.el);
  }

  #showScreen(row: Framed, arrival: Arrival): Promise<void> {
    return this.#showFrame().activate(row, arrival);
  }

  #showFrame(): MainView {
    return this.#root.showInstance(MainView) as MainView;
  }

  async #showDashboard(row: Framed, arrival: Arrival): Promise<void> {
    stopMediaPlayer();
    // After a pause, the home screen itself waits for the poll, and offers "Disarm" meanwhile.
    const isFirst = !updateAgent.firstPollingReceived() && !updateAgent.isBehind();
    if (isFirst) {
      // If this hub doesn't answer, the user can go to another one through the header or the menu.
      // So the frame comes first: the spinner then covers only the screen inside it.
      const frame = pincodeService.navigatedFromLogin ? undefined : this.#showFrame();
      const isStarted = this.#startApp(arrival.ended);
      void frame?.prepare(dashboard, arrival);
      if (!(await isStarted)) return;
    } else {
      // `#startApp` does this itself.
      void hubsService.refresh();
    }
    const hasToPay = isFirst && this.#finishRegistration();
    await this.#showScreen(row, arrival);
    loadRestSoon();
    if (hasToPay) {
      void get3rdPartyBillingToken();
    }
  }

  /**
   * Starts polling. If the PIN protects the app, its prompt covers the screen meanwhile. Resolves
   * to true once the first poll has been answered, or to false if the user leaves before.
   */
  async #startApp(ended: AbortSignal): Promise<boolean> {
    const isStart = !this.#isStarted;
    this.#isStarted = true;
    if (pincodeService.navigatedFromLogin || appState.get("navigatedFromSwitchHub")) {
      appState.startApp();
    } else {
      // If this hub doesn't answer, the user can go to another one through the menu.
      this.#showFrame();
      pincodeService._reload();
      const isProtected = pincodeService.protectsOpening();
      if (isProtected) {
        pincodeService.askForPincodeOnDeviceReady();
      }
      // The loading popup also covers the header and the menu, so it is shown only at the start.
      appState.startApp(isStart && !isProtected);
    }
    const isThere = await withSpinner(() =>
      waitUntil(() => updateAgent.firstPollingReceived(), ended),
    );
    if (!isThere) return false;
    pincodeService.navigatedFromLogin = false;
    return true;
  }

  /**
   * Whether the user has to pay for a new account's hub on a page of its own. Then the tutorial
   * isn't shown.
   */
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
