import { html, type TemplateResult } from "lit-html";
import { PubSubService } from "@/base/bus";
import { Popup, type PopupViewOptions } from "@/common/popups/popup";
import { pinPad } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { onPause } from "@/platform/app_life";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { idleTime } from "@/services/session/idle_watch";

export interface PincodeOptions extends PopupViewOptions {
  /** Called with the digits of the right PIN. */
  complete?(digits: string): void;
  /** Asks for the present PIN before it is changed. */
  oldPincodeRequest?: boolean;
  /** Asks for a new PIN, which a second prompt then confirms. */
  newPincode?: boolean;
  /** The new PIN from the first prompt. This prompt asks for it again. */
  pincode?: string;
  notShowCancel?: boolean;
  dontShowForgetButton?: boolean;
}

interface Entry {
  digits: string;
  /** Shown in place of the question, such as an error. */
  title?: string;
  /** The digits are being checked: keys do nothing. */
  isBusy?: boolean;
  isWaiting?: boolean;
  /** The check has failed. The next digit starts a new entry. */
  hasFailed?: boolean;
  /** What was typed right after the failure. It only counts once it is complete. */
  hasty?: string;
}

const length = 4;
/**
 * After a wrong PIN, one to three digits are ignored until none has come for this long, in
 * milliseconds. Whoever typed one digit too many would otherwise begin the next entry with the last
 * one. Four digits count at once: the user has felt the slip and typed the PIN again.
 */
const settleTime = 500;
const pressTime = 200;

/** Screens where the prompt can be cancelled even after a wrong PIN. */
const settings = ["#settings/protection-level", "#settings/pincode"];

/**
 * Closes a prompt for a single action, such as "Disarm", that nobody has answered. On a tablet that
 * never sleeps it would stay open for hours. Whoever takes it for the app's lock would disarm the
 * house by it.
 */
function callOff(): void {
  // Somebody may be typing the PIN at this moment.
  PubSubService.publish("popupWithdrawn");
  blockingLayerPopupManager.callOffPrompts();
}

/** Covers everything and takes four digits, from its own keys or from a keyboard. */
export abstract class PincodePopup extends Popup<PincodeOptions> {
  #entry: Entry = { digits: "" };
  #lastPress = 0;

  constructor(options: PincodeOptions) {
    super(options);
    document.addEventListener("keydown", (event) => this.#readKey(event), { signal: this.removal });
    // Somebody else may open the app next.
    this.whenRemoved(onPause(() => this.startAgain()).remove);
    if (!options.notShowCancel) this.after(idleTime(), callOff);
  }

  /** Checks the digits, then calls `complete` or `fail`. */
  protected abstract validate(digits: string): unknown;

  protected forgetButton(): { label: string; onTap(): void } | undefined {
    return undefined;
  }

  override template(): TemplateResult {
    const { digits, title = this.#question(), isBusy, isWaiting, hasFailed } = this.#entry;
    return html`<div class="overlay is-page is-lock">
      <div role="dialog" aria-modal="true" aria-label=${title} tabindex="-1">
        ${pinPad({
          title,
          length,
          count: digits.length,
          error: hasFailed,
          waiting: isWaiting ? title : undefined,
          start: isBusy ? undefined : this.#startButton(),
          end: isBusy ? undefined : this.forgetButton(),
          onDigit: (digit) => this.press(digit),
        })}
      </div>
    </div>`;
  }

  protected get digits(): string {
    return this.#entry.digits;
  }

  protected show(entry: Entry): void {
    if (this.isRemoved) return;
    this.#entry = entry;
    this.render();
  }

  press(digit: string): void {
    const { digits, isBusy, hasFailed, hasty = "" } = this.#entry;
    const isHasty = hasFailed && Date.now() - this.#lastPress < settleTime;
    this.#lastPress = Date.now();
    if (isBusy) return;
    const before = hasFailed ? "" : digits;
    const entered = (isHasty ? hasty : before) + digit;
    const isComplete = entered.length === length;
    if (isHasty && !isComplete) {
      this.#entry.hasty = entered;
      return;
    }
    this.show({ digits: entered, isBusy: isComplete });
    this.#markKey(digit);
    if (isComplete) this.validate(entered);
  }

  protected complete(): void {
    this.triggerMethod("popup:complete", this.digits);
  }

  /** Drops what was entered. */
  protected startAgain(): void {
    this.show({ digits: "" });
  }

  protected fail(title: string): void {
    this.show({ digits: this.digits, title, hasFailed: true });
  }

  #delete(): void {
    const { digits, isBusy, hasFailed } = this.#entry;
    if (isBusy) return;
    this.show({ digits: hasFailed ? "" : digits.slice(0, -1) });
  }

  #question(): string {
    const { oldPincodeRequest, newPincode, pincode } = this.options;
    if (oldPincodeRequest) return getText("oldPincodeTitle");
    if (newPincode) return getText("newPincodeTitle");
    return getText(pincode === undefined ? "pincodeTitle" : "pincodeTitleVis");
  }

  #startButton() {
    const { digits, hasFailed } = this.#entry;
    if (digits && !hasFailed) return { label: getText("popupDelete"), onTap: () => this.#delete() };
    if (this.options.notShowCancel || (hasFailed && !settings.includes(location.hash))) {
      return undefined;
    }
    return { label: getText("popupCancel"), class: "js-cancel" };
  }

  #readKey(event: KeyboardEvent): void {
    const { key, code, ctrlKey, altKey, metaKey } = event;
    if (ctrlKey || altKey || metaKey || this.el.closest("[inert]")) return;
    // On some keyboards, such as French ones, the upper row types digits only with Shift. There the
    // place of the key counts.
    const digit = /^\d$/.test(key) ? key : /^Digit(\d)$/.exec(code)?.[1];
    if (!digit && key !== "Backspace") return;
    // The last digit may close the prompt, which gives the focus back to a field. Otherwise the
    // digit would be typed there, too.
    event.preventDefault();
    if (digit) this.press(digit);
    else this.#delete();
  }

  #markKey(digit: string): void {
    const key = this.find(`[data-digit="${digit}"]`);
    key?.classList.add("is-pressed");
    this.after(pressTime, () => key?.classList.remove("is-pressed"));
  }
}
