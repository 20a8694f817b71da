import { attempt } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { EventBase } from "@/base/vent";
import type { OpenPopupMessage, PopupOptions } from "@/lib/popups";
import { isNative } from "@/platform/shell";
import { whileSessionLasts } from "@/services/session/lifetime";
import { focusLayer, openLayer } from "./modal_layers";
import type { PopupView } from "./popup_entry";

export type BlockingPopupName = "message" | "dialog" | "offline" | "setPincode" | "askPincode";

type MakeBlockingPopup = (options: PopupOptions) => PopupView;

declare module "@/base/bus" {
  interface Topics {
    openBlockingLayerPopup: Omit<OpenPopupMessage, "popupName" | "opened"> & {
      popupName: BlockingPopupName;
    };
    closeBlockingLayerPopup: BlockingPopupName;
    "pincodePopupDesktop:close": undefined;
  }
}

interface BlockingPopup {
  readonly name: BlockingPopupName;
  readonly view: PopupView;
  readonly options: PopupOptions;
  /** Functions that are called with the PIN once the user has entered it. */
  readonly completions: ((digits: string) => void)[];
  /** Functions that open the popups queued behind this one. */
  readonly next: (() => void)[];
  /** Closes only this popup. */
  close(): void;
}

const prompts = ["askPincode", "setPincode"];

/**
 * Shows the popups that cover everything else, other popups included, such as PIN prompts and the
 * offline notice.
 */
class BlockingLayerPopupManager extends EventBase {
  #popups: Partial<Record<BlockingPopupName, MakeBlockingPopup>> = {};
  #stack: BlockingPopup[] = [];

  /** The open popups, oldest first. */
  get popupStack(): readonly BlockingPopup[] {
    return this.#stack;
  }

  start(popups: Readonly<Record<BlockingPopupName, MakeBlockingPopup>>): void {
    this.#popups = popups;
    PubSubService.subscribe(
      "openBlockingLayerPopup",
      ({ popupName, acceptCb, cancelCb, options }) => {
        if (popupName) this.openPopup(popupName, acceptCb, cancelCb, options);
      },
    );
    PubSubService.subscribe("closeBlockingLayerPopup", (name) => this.closePopup(name));
    // A PIN entered for the old hub must not allow anything in the next one.
    PubSubService.subscribe("hubSwitched", () => this.callOffPrompts());
    document.addEventListener("keydown", ({ key }) => {
      const view = this.#stack.at(-1)?.view;
      if (key === "Escape" && !view?.el.closest("[inert]")) view?.wayOut?.()?.click();
    });
  }

  /**
   * Opens a popup. A second request for the PIN opens no other prompt: it gets the PIN that the
   * user enters in the first. A second message, question or offline notice is queued until the
   * first has been answered.
   */
  openPopup(
    name: BlockingPopupName,
    acceptCb?: OpenPopupMessage["acceptCb"],
    cancelCb?: OpenPopupMessage["cancelCb"],
    options: PopupOptions = {},
  ): void {
    const complete = whileSessionLasts((digits: string) => options.complete?.(digits));
    const open = this.find(name);
    if (open && (options.singleton || name === "askPincode")) {
      open.completions.push(complete);
      return;
    }
    if (open && name !== "setPincode") {
      open.next.push(() => this.openPopup(name, acceptCb, cancelCb, options));
      return;
    }
    const make = this.#popups[name];
    if (!make) throw new Error(`There is no popup "${name}" in the blocking layer`);
    if (name === "askPincode") this.trigger("askPincodePopUp");

    const view = make(options);
    const closeLayer = openLayer(view.el, options.container ?? findContainer());
    const popup: BlockingPopup = {
      name,
      view,
      options,
      completions: [complete],
      next: [],
      close: () => {
        if (!this.#stack.includes(popup)) return;
        this.#stack = this.#stack.filter((other) => other !== popup);
        closeLayer();
        this.stopListening(view);
        view.remove();
        if (name === "askPincode") this.trigger("pincodePopupClose");
      },
    };
    this.#stack = [...this.#stack, popup];
    const answer = (callback: (() => void) | undefined) => {
      popup.close();
      for (const step of [callback, ...popup.next]) attempt(() => step?.());
    };
    this.listenTo(view, "popup:accept", () => answer(acceptCb));
    this.listenTo(view, "popup:cancel", () => answer(cancelCb));
    this.listenTo(view, "popup:complete", (digits: string) => this.#complete(popup, digits));
    view.render();
    focusLayer(view.el);
  }

  /** Closes a prompt whose PIN was accepted, and runs what has waited for the PIN. */
  #complete(prompt: BlockingPopup, digits: string): void {
    prompt.close();
    // The question whether to reset a forgotten PIN may still be open above the prompt.
    this.closePopup("dialog");
    for (const complete of prompt.completions) attempt(() => complete(digits));
    const isLock = prompt.name === "askPincode" && !prompt.options.dontShowForgetButton;
    if (isLock && !isNative()) PubSubService.publish("pincodePopupDesktop:close");
  }

  /**
   * Closes the PIN prompts for single actions, such as "Disarm", and the actions aren't done. The
   * prompt that locks the app stays. Also called when a prompt has been open for long, and when the
   * user returns after a while or by a tapped message: they might take such a prompt for the app's
   * lock, and disarm the house by it.
   */
  callOffPrompts(): void {
    for (const popup of this.#stack) {
      if (prompts.includes(popup.name) && !popup.options.notShowCancel) popup.close();
    }
    if (!this.findPrompt()) this.closePopup("dialog");
  }

  /** Closes all popups of the name. */
  closePopup(name: string): void {
    for (const popup of this.#stack) if (popup.name === name) popup.close();
  }

  /** Cancels the PIN prompt, or the question above it if there is one. */
  closePincodePopup(): void {
    const popup = this.find("dialog") ?? this.findPrompt();
    popup?.view.triggerMethod("popup:cancel");
  }

  /** Closes all PIN prompts and their messages, for a screen that has nothing to hide. */
  closeAllPrompts(): void {
    for (const name of [...prompts, "dialog", "message"]) this.closePopup(name);
  }

  find(name: string): BlockingPopup | undefined {
    return this.#stack.findLast((popup) => popup.name === name);
  }

  /** Whether the app is locked: its PIN prompt can't be cancelled. */
  isLocked(): boolean {
    return Boolean(this.findPrompt()?.options.notShowCancel);
  }

  /** The PIN prompt that the user sees, if there is one. */
  findPrompt(): BlockingPopup | undefined {
    return this.#stack.findLast((popup) => prompts.includes(popup.name));
  }
}

function findContainer(): Element {
  return document.querySelector("body > .blocking-layer-popups-container") ?? document.body;
}

export const blockingLayerPopupManager = new BlockingLayerPopupManager();
