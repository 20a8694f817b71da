import { fromHere } from "@/lib/screen_router";
import { popupManager } from "@/services/popups/popup_manager";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { Reply } from "@/wire/reply";
import { type Asked, askFor, judge } from "./standing";

interface ModeRequest {
  asked: Asked;
  /** Whether the request waits for a poll that shows its result, or for the user to return. */
  isWaiting: boolean;
  isHere(): boolean;
  /** Shows the installer's dashboard. */
  open(): void;
}

/**
 * Whether the dashboard may open now. If the user has gone elsewhere, it only opens on the home
 * screen.
 */
const canOpen = ({ isHere }: ModeRequest) => isHere() || location.hash === "#dashboard";

/**
 * The last request of this phone to start or to end the installation mode. If its answer got lost,
 * later polls show the result.
 */
export class OwnMode {
  #request: ModeRequest | undefined;

  /** Whether the dashboard may still open. */
  get isPending(): boolean {
    return this.#request !== undefined;
  }

  async ask(isOn: boolean, open: () => void): Promise<Outcome<Reply>> {
    const request = { asked: askFor(isOn, Date.now()), isWaiting: false, open, ...fromHere() };
    this.#request = request;
    const body = { ...hubAccountFields(), active: isOn };
    const outcome = await post("Panels/SetPanelInstallationMode", body, { spinner: true });
    request.isWaiting =
      outcome.kind === "failure" || (isOn && isAccepted(outcome) && !canOpen(request));
    if (!request.isWaiting && this.#request === request) this.clear();
    return outcome;
  }

  /** Called with each poll of the hub. */
  followPoll(isShown: boolean): void {
    const request = this.#request;
    if (!request?.isWaiting) return;
    // The user has already opened the dashboard.
    if (popupManager.isPopupOpen("installationToolDashboard")) {
      this.clear();
      return;
    }
    const isOnNow = judge(request.asked, isShown, Date.now());
    if (isOnNow === undefined || (isOnNow && !canOpen(request))) return;
    this.clear();
    if (isOnNow) request.open();
  }

  clear(): void {
    this.#request = undefined;
  }
}
