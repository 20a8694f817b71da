import { fromHere } from "@/lib/screen_router";
import { popupManager } from "@/services/popups/popup_manager";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { Reply } from "@/wire/reply";
import { type Asked, askFor, judge } from "./standing";

interface ModeRequest {
  asked: Asked;
  /** For the polls to tell what came of it, or for the user to come back. */
  isWaiting: boolean;
  isHere(): boolean;
  /** Shows the installer's dashboard. */
  open(): void;
}

/** The dashboard takes nobody away from what he has begun elsewhere: it waits on the home screen. */
const canOpen = ({ isHere }: ModeRequest) => isHere() || location.hash === "#dashboard";

/**
 * The installer's mode that this phone has asked the hub to begin or to end. Where the answer got lost,
 * the polls tell what came of it.
 */
export class OwnMode {
  #request: ModeRequest | undefined;

  /** Whether its dashboard may still come. */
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

  /** With each poll of the hub. */
  followPoll(isShown: boolean): void {
    const request = this.#request;
    if (!request?.isWaiting) return;
    // The user has found the way there.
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
