import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import {
  EventBase,
  type OpenPopupMessage,
  type PopupHandle,
  type PopupName,
  type PopupOptions,
} from "@/base/vent";
import type { AnyView } from "@/base/view";
import { texts } from "@/i18n/manager";
import * as notices from "@/services/polling/update_notices";
import { askToRetry } from "./load_failure";
import { focusLayer, openLayer, raiseLayer } from "./modal_layers";
import { type PopupAnswer, popupAnswers } from "./popup_answers";
import { showToast } from "./toast";

export type PopupView = AnyView & {
  shouldPreventClose?(): boolean;
  wayOut?(): HTMLElement | null;
};

/** Makes a popup's view, at once or when its code has been fetched. */
export type MakePopup = (options: PopupOptions) => PopupView | Promise<PopupView>;

export interface OpenPopup extends PopupHandle {
  readonly name: PopupName;
  /** Nothing while its code is being fetched. */
  view?: PopupView;
}

interface SignalTest {
  diySignalStrengthTest?: boolean;
  device: unknown;
}

interface StackEntry extends OpenPopup {
  readonly el: HTMLElement;
  readonly options: PopupOptions;
  /** Also the callbacks of messages that were not shown because this one was there. */
  readonly waiting: Set<() => void>;
}

type Callbacks = Pick<OpenPopupMessage, "acceptCb" | "cancelCb">;

const isFunction = (callback: unknown): callback is (data?: unknown) => void =>
  typeof callback === "function";

class PopupManager extends EventBase {
  #popups: Readonly<Record<string, MakePopup>> = {};
  #stack: StackEntry[] = [];
  #tutorial: { showTutorial?: boolean; isRepeater?: boolean } = {};

  /** The open popups, oldest first. */
  get popupStack(): readonly OpenPopup[] {
    return this.#stack;
  }

  start(popups: Readonly<Record<string, MakePopup>>): void {
    this.#popups = popups;
    PubSubService.subscribe("openPopup", ({ popupName, acceptCb, cancelCb, options, opened }) => {
      if (!popupName) return;
      const popup = this.openPopup(popupName, acceptCb, cancelCb, options);
      if (popup) opened?.(popup);
    });
    PubSubService.subscribe("closePopup", ({ popupName, forceClose }) => {
      if (popupName) this.closePopup(popupName, forceClose);
    });
    PubSubService.subscribe("closeCurrentPopup", ({ options, forceClose }) =>
      this.closeCurrentPopup(options, forceClose),
    );
    // What they say is for the user who leaves, and some lie hidden under a PIN prompt.
    PubSubService.subscribe("session:logout", () => {
      for (const entry of this.#stack) close(entry, true);
      this.#tutorial = {};
    });
    // A question about one hub would be answered for the next. Alarms and the session's end stay.
    PubSubService.subscribe("hubSwitched", () => {
      for (const entry of this.#stack) if (!entry.options.container) close(entry, true);
    });
    PubSubService.subscribe("openToast", showToast);
    PubSubService.subscribe(
      "displayStoreApplicationUpdateMessage",
      notices.displayStoreApplicationUpdateMessage,
    );
    notices.announceUpdates();
    document.addEventListener("keydown", (event) => {
      if (event.key === "Escape") this.leaveTop();
    });
  }

  /** Gives nothing when a `singleton` is open already. */
  openPopup(
    name: PopupName,
    acceptCb?: Callbacks["acceptCb"],
    cancelCb?: Callbacks["cancelCb"],
    options: PopupOptions = {},
  ): OpenPopup | undefined {
    if (options.singleton && this.isPopupOpen(name)) return undefined;
    const shown = this.#findReusable(name);
    const popup = shown
      ? this.#reuse(shown, cancelCb)
      : this.#open(name, { acceptCb, cancelCb }, options);
    this.trigger("popup:opening");
    console.log(`Showing popup: ${name}`);
    return popup;
  }

  /** Popups don't cover their own kind. */
  #findReusable(name: PopupName): StackEntry | undefined {
    const newest = this.#stack.at(-1);
    return newest?.name === name ? newest : undefined;
  }

  #reuse(shown: StackEntry, cancelCb: Callbacks["cancelCb"]): OpenPopup {
    const { name, view, el, waiting } = shown;
    this.#stack = [...this.#stack.filter((entry) => entry !== shown), shown];
    raiseLayer(el);
    view?.render();
    // A question that isn't shown has gone without an answer.
    if (name !== "message") return { name, view, close() {}, whenGone: queueMicrotask };
    const later = new Set<() => void>();
    const run = () => {
      if (isFunction(cancelCb)) cancelCb();
      for (const step of later) step();
    };
    waiting.add(run);
    return {
      name,
      view,
      close: () => void waiting.delete(run),
      whenGone: (step) => void later.add(step),
    };
  }

  #open(name: PopupName, callbacks: Callbacks, options: PopupOptions): OpenPopup {
    const make = this.#popups[name];
    if (!make) throw new Error(`There is no popup "${name}"`);
    const el = document.createElement("div");
    const load = () => make({ ...options, el });
    const made = load();
    const closeLayer = openLayer(el, options.container ?? findContainer(), options.isLowest);
    const entry: StackEntry = {
      name,
      el,
      options,
      waiting: new Set(),
      close: () => {
        if (!this.#stack.includes(entry)) return;
        this.#stack = this.#stack.filter((other) => other !== entry);
        closeLayer();
        if (entry.view) this.stopListening(entry.view);
        entry.view?.remove();
        for (const run of entry.waiting) queueMicrotask(run);
      },
      whenGone: (run) => void entry.waiting.add(run),
    };
    this.#stack = [...this.#stack, entry];
    if (made instanceof Promise) void this.#showLater(entry, made, load, callbacks);
    else this.#show(entry, made, callbacks);
    return entry;
  }

  async #showLater(
    entry: StackEntry,
    made: ReturnType<MakePopup>,
    load: () => ReturnType<MakePopup>,
    callbacks: Callbacks,
  ): Promise<void> {
    let view: PopupView;
    try {
      view = await made;
    } catch (error) {
      reportError(error);
      if (!this.#stack.includes(entry)) return;
      if (await askToRetry(error)) return this.#showLater(entry, load(), load, callbacks);
      entry.close();
      if (isFunction(callbacks.cancelCb)) callbacks.cancelCb();
      return;
    }
    this.#show(entry, view, callbacks);
  }

  #show(entry: StackEntry, view: PopupView, callbacks: Callbacks): void {
    if (!this.#stack.includes(entry)) {
      view.remove();
      return;
    }
    entry.view = view;
    this.listenTo(view, "all", (event: string, argument: unknown) => {
      const answer = popupAnswers[event];
      if (answer) this.#answer(answer, entry.name, argument, callbacks);
      else this.#answerSpecially(event, entry.name, argument, callbacks);
    });
    view.render();
    focusLayer(entry.el);
    view.triggerMethod("show");
  }

  #answer(answer: PopupAnswer, name: PopupName, argument: unknown, callbacks: Callbacks): void {
    const data = answer.data?.(argument);
    if (answer.needsData && !data) return;
    if (answer.raises) this.trigger(answer.raises, name);
    if (answer.closes) this.closePopup(name, answer.closes === "forced");
    const callback = answer.calls && callbacks[answer.calls];
    if (!isFunction(callback)) return;
    if (answer.data) callback(data);
    else callback();
  }

  #answerSpecially(event: string, name: PopupName, argument: unknown, callbacks: Callbacks): void {
    switch (event) {
      case "popup:checkSignalNoConnectivity":
        this.closePopup(name);
        this.#tellOfNoSignal(argument as SignalTest, callbacks);
        break;
      case "popup:ReplaceZwaveTimeout":
        this.closeCurrentPopup();
        this.openPopup("message", undefined, undefined, {
          modelParams: {
            title: texts.errors.errorPopupTitle,
            message: texts.errors.errorPopupTitle,
            button: texts.popupClose,
          },
        });
        break;
      case "popupManager:pairing":
        this.closePopup("addNewZwaveDevicePairPopup");
        this.trigger("devices:onPairing");
        break;
      case "pairing:close":
        this.closeCurrentPopup();
    }
  }

  #tellOfNoSignal({ diySignalStrengthTest, device }: SignalTest, callbacks: Callbacks): void {
    const callback = diySignalStrengthTest ? callbacks.acceptCb : callbacks.cancelCb;
    const { title, message, accept } = texts.installationTool.popups.connectFail;
    this.openPopup("message", undefined, () => isFunction(callback) && callback(device), {
      preventClose: true,
      modelParams: { title, message, button: accept },
    });
  }

  /** Closes all popups of the name. */
  closePopup(name: PopupName, force = false): void {
    for (const entry of this.#stack.filter((popup) => popup.name === name)) close(entry, force);
  }

  /** Closes the newest popup of those that the options don't leave out. An alarm stays. */
  closeCurrentPopup(options: PopupOptions = {}, force = false): void {
    const { doNotCloseDialog, doNotCloseConnectionOffline } = options;
    const current = this.#stack.findLast(
      ({ name }) =>
        name !== "alarm" &&
        !(doNotCloseDialog && /dialog/i.test(name)) &&
        !(doNotCloseConnectionOffline && name === "panelOffline"),
    );
    if (current) close(current, force);
  }

  isPopupOpen(name?: PopupName): boolean {
    return this.#stack.some((entry) => name === undefined || entry.name === name);
  }

  showGeneralToast = showToast;
  displayStoreApplicationUpdateMessage = notices.displayStoreApplicationUpdateMessage;
  displayPopupBeforeAppCacheUpdate = notices.displayPopupBeforeAppCacheUpdate;
  displayAppcacheApplicationUpdateMessage = notices.displayAppcacheApplicationUpdateMessage;
  displayDeviceReadyFailedMessage = notices.displayDeviceReadyFailedMessage;

  /** Notes that the dashboard's tutorial is due. */
  setDashboardTutorialShown(showTutorial: boolean, isRepeater: boolean): void {
    this.#tutorial = { showTutorial, isRepeater };
  }

  isDashboardTutorialShown = () => this.#tutorial;

  /**
   * The Escape key and the phone's back key press the button that leaves the popup on top, if it has
   * one. Gives false when none of these popups lies there: what covers just the screen goes with it.
   */
  leaveTop(): boolean {
    const top = this.#stack.find(({ el }) => !el.closest("[inert], .body-container"));
    top?.view?.wayOut?.()?.click();
    return Boolean(top);
  }
}

function close({ view, options, close: closeIt }: StackEntry, force: boolean): void {
  const refuses = view?.shouldPreventClose?.() ?? options.preventClose;
  if (force || !refuses) closeIt();
}

function findContainer(): Element {
  return document.querySelector("body > .popups-container") ?? document.body;
}

export const popupManager = new PopupManager();
