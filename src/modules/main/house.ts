import type { Region } from "@/base/region";
import { addDrawings } from "@/common/icons";
import { home } from "@/common/icons/home";
import { stopMediaPlayer } from "@/lib/plugins_util";
import { leaveHere, type Visit } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { hubsService } from "@/services/hub/hubs_service";
import { appState } from "@/services/navigation/app_state";
import { get3rdPartyBillingToken, use3rdPartyBillingProcess } from "@/services/plan/billing_page";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { beforeHubEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { startHouseServices } from "@/services/start_house";
import type { Place } from "./addresses";
import { dashboard } from "./arming/addresses";
import MainView from "./frame/main";
import { type Arrival, type Framed, type FullPage, redirect } from "./screen";

/** How long the home screen stands before the rest is fetched. */
const afterHome = 1000;

/** The home screen does without the table of all other addresses, and without some services. */
async function loadRest() {
  const [{ findPlace }, { startRest }] = await Promise.all([
    import("./addresses"),
    import("@/services/start_rest"),
  ]);
  startRest();
  return findPlace;
}

// Whoever goes on asks again, and is told if it fails.
const loadRestSoon = () => setTimeout(() => void loadRest().catch(() => {}), afterHome);

async function findPlace(address: string): Promise<Place | undefined> {
  if (address === "dashboard") return { row: dashboard, pattern: address, params: {} };
  return (await loadRest())(address);
}

/** A screen is on its way before the finger has left the link to it. */
async function fetchNext({ target }: Event): Promise<void> {
  const link = (target as Element).closest("a[href^='#']");
  const place = link && (await findPlace(link.getAttribute("href")?.slice(1) ?? ""));
  if (place && "load" in place.row) await place.row.load();
}

/** Everything behind the login. Its code comes when somebody enters. */
class House {
  readonly #root: Region;
  #isStarted = false;

  constructor(root: Region) {
    this.#root = root;
    addDrawings(home);
    startHouseServices();
    // Whoever goes there asks again, and is told if it fails.
    window.addEventListener("pointerdown", (event) => void fetchNext(event).catch(() => {}));
  }

  async show({ address, ended }: Visit): Promise<void> {
    // Now, and not when the screen is there: by then the user may have opened it again.
    const frame = this.#root.currentView;
    if (frame instanceof MainView) frame.closeMenu();
    const place = await findPlace(address);
    if (ended.aborted) return;
    if (!place) return redirect("dashboard");
    const { row, pattern, params } = place;
    const arrival = { pattern, params, ended };
    const isDashboard = pattern === "dashboard";
    // After a reload the app begins here: with the PIN and the first poll, as on the dashboard.
    if (!isDashboard && !this.#isStarted && !(await this.#startApp(ended))) return;
    if ("isFullPage" in row) await this.#showPage(row, arrival);
    else if (isDashboard) await this.#showDashboard(row, arrival);
    else await this.#showScreen(row, arrival);
  }

  async #showPage({ load, options }: FullPage, { params, ended }: Arrival): Promise<void> {
    const { default: Screen } = await load();
    if (ended.aborted) return;
    const given = { ...options?.(params), params };
    const page = this.#root.showInstance(Screen, given, { key: location.hash });
    // As in the frame, nothing of the old hub is there when the next one's data comes.
    const leave = () => {
      leaveHere();
      page?.remove();
    };
    page?.whenRemoved(beforeHubEnds(leave).remove);
  }

  #showScreen(row: Framed, arrival: Arrival): Promise<void> {
    return this.#showFrame().activate(row, arrival);
  }

  #showFrame(): MainView {
    return this.#root.showInstance(MainView) as MainView;
  }

  async #showDashboard(row: Framed, arrival: Arrival): Promise<void> {
    stopMediaPlayer();
    const isFirst = !updateAgent.firstPollingReceived();
    // The start of the app loads the list, too.
    if (!isFirst) void hubsService.recoverData();
    else if (!(await this.#startApp(arrival.ended))) return;
    const hasToPay = isFirst && this.#finishRegistration();
    await this.#showScreen(row, arrival);
    loadRestSoon();
    if (hasToPay) {
      void get3rdPartyBillingToken();
    }
  }

  /** Begins to poll, behind the PIN where it protects the app. True when the hub has answered. */
  async #startApp(ended: AbortSignal): Promise<boolean> {
    this.#isStarted = true;
    if (pincodeService.navigatedFromLogin || appState.get("navigatedFromSwitchHub")) {
      appState.startApp();
    } else {
      // If the hub doesn't answer, the menu leads to the others.
      this.#showFrame();
      pincodeService._reload();
      const isProtected = pincodeService.protectsOpening();
      if (isProtected) {
        pincodeService.askForPincodeOnDeviceReady();
      }
      appState.startApp(!isProtected);
    }
    const isThere = await withSpinner(() =>
      waitUntil(() => updateAgent.firstPollingReceived(), ended),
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
