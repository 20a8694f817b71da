import { attempt } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import { EventBase } from "@/base/vent";
import { texts } from "@/i18n/manager";
import { isComposed } from "@/lib/composition";
import { type PopupName, type PopupOptions, popupsOpenedBy } from "@/lib/popups";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";
import { askToRetry } from "./load_failure";
import { focusLayer, openLayer, raiseLayer } from "./modal_layers";
import { type PopupAnswer, popupAnswers } from "./popup_answers";
import {
  type Callbacks,
  type OpenPopup,
  PopupEntry,
  type PopupView,
  type Rank,
} from "./popup_entry";
import { showToast } from "./toast";
import { announceUpdates, displayStoreApplicationUpdateMessage } from "./update_notices";

export interface PopupRow<Options = PopupOptions> {
  rank: Rank;
  /** Makes its view, at once or when its code has been fetched. */
  make(options: Options): PopupView | Promise<PopupView>;
}

interface SignalTest {
  diySignalStrengthTest?: boolean;
  device: unknown;
}

class PopupManager extends EventBase {
  #popups: Readonly<Record<string, PopupRow>> = {};
  #stack: readonly PopupEntry[] = [];
  /** Who has yet to speak, the first of them first. */
  #waiting: readonly PopupEntry[] = [];
  /** Who doesn't speak now, turn or no turn. */
  #putOff = new Set<PopupEntry>();
  /** Nor does anybody else. */
  #isQuiet = false;
  #tutorial: { showTutorial?: boolean; isRepeater?: boolean } = {};

  /** The open popups, the one on top last. */
  get popupStack(): readonly PopupEntry[] {
    return this.#stack;
  }

  /** Those that wait come first: when all are closed, none has its say in between. */
  get #all(): readonly PopupEntry[] {
    return [...this.#waiting, ...this.#stack];
  }

  start(popups: Readonly<Record<string, PopupRow>>): void {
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
      for (const entry of this.#all) close(entry, true);
      this.#tutorial = {};
    });
    // A question about one hub would be answered for the next, unless it names its own hub. Alarms and
    // the session's end stay.
    PubSubService.subscribe("hubSwitched", () => {
      for (const entry of this.#all) {
        if (!entry.options.container && !entry.options.outlivesHub) close(entry, true);
      }
      // The alarm that held the others back was the old hub's.
      this.bringBack();
      // The next hub has no new repeater to be shown.
      if (this.#tutorial.isRepeater) this.#tutorial = {};
    });
    PubSubService.subscribe("openToast", showToast);
    PubSubService.subscribe(
      "displayStoreApplicationUpdateMessage",
      displayStoreApplicationUpdateMessage,
    );
    announceUpdates();
    document.addEventListener("keydown", (event) => {
      if (event.key === "Escape" && !isComposed(event)) this.leaveTop();
    });
    // Whoever does something reads what comes of it. The keys of the app's lock only lead there, and
    // one tap too many on them lands on the page.
    const hear = ({ target }: Event) => {
      const isDone = target instanceof Element && target.closest("a, button, label, input");
      if (isDone && !blockingLayerPopupManager.isLocked()) this.#isQuiet = false;
    };
    document.addEventListener("click", hear, true);
  }

  /**
   * A message waits until the one before it has been read, and a question until there is nothing to
   * read or to answer. The same isn't said twice meanwhile. Gives nothing when a `singleton` is open.
   */
  openPopup(
    name: PopupName,
    acceptCb?: Callbacks["acceptCb"],
    cancelCb?: Callbacks["cancelCb"],
    options: PopupOptions = {},
  ): OpenPopup | undefined {
    if (options.singleton && this.#all.some((entry) => entry.name === name)) return undefined;
    const row = this.#popups[name];
    if (!row) throw new Error(`There is no popup "${name}"`);
    const rank = options.showsProgress ? "other" : row.rank;
    const shown = rank === "other" && this.#findReusable(name);
    if (shown) return this.#reuse(shown);

    const own: PopupEntry = new PopupEntry(name, rank, options, () => this.#close(own));
    const like = this.#all.find((entry) => entry.saysTheSameAs(own));
    const popup = (like ?? own).join({ acceptCb, cancelCb });
    if (!like) this.#waiting = [...this.#waiting, own];
    if (this.#isQuiet && canWait(own)) this.#putOff.add(like ?? own);
    // It is news once more.
    else if (like) this.#putOff.delete(like);
    this.#showNext();
    return popup;
  }

  /** Popups don't cover their own kind. */
  #findReusable(name: PopupName): PopupEntry | undefined {
    const newest = this.#stack.findLast(({ rank }) => rank === "other");
    return newest?.name === name ? newest : undefined;
  }

  /** Who opens what is there already has no popup of its own. */
  #reuse(entry: PopupEntry): OpenPopup {
    const { name, view } = entry;
    this.#stack = this.#stack.filter((other) => other !== entry);
    raiseLayer(entry.el, this.#putOnStack(entry)?.el);
    view?.render();
    this.#tellOfOpening(name);
    return { name, view, close() {}, whenGone: queueMicrotask };
  }

  #showNext(): void {
    const ready = this.#waiting.filter(
      (entry) =>
        !this.#putOff.has(entry) && !this.#stack.some((other) => other.keepsWaiting(entry)),
    );
    const next = ready.find(({ rank }) => rank === "message") ?? ready[0];
    if (!next) return;
    this.#waiting = this.#waiting.filter((entry) => entry !== next);
    this.#show(next);
  }

  /**
   * Clears the page of all that is to be read or answered, until it is brought back, and keeps it clear
   * until the user does something there.
   */
  putOff(): void {
    const shown = this.#stack.filter(canWait);
    this.#stack = this.#stack.filter((entry) => !canWait(entry));
    this.#waiting = [...shown, ...this.#waiting];
    this.#putOff = new Set(this.#waiting.filter(canWait));
    this.#isQuiet = true;
    for (const { hide } of shown) hide();
  }

  /**
   * Takes what somebody works with off the screen, also where only its own buttons close it. Waits end
   * by themselves.
   */
  closeWork(): void {
    for (const entry of this.#all) {
      const isWork = entry.rank === "other" && !entry.options.container;
      if (isWork && !waits.includes(entry.name)) leave(entry);
    }
  }

  bringBack(): void {
    this.#isQuiet = false;
    this.#putOff.clear();
    this.#showNext();
  }

  /** Gives the one that lies right above it, if there is one. */
  #putOnStack(entry: PopupEntry): PopupEntry | undefined {
    const above = this.#stack.find((other) => other.liesAbove(entry));
    const place = above ? this.#stack.indexOf(above) : this.#stack.length;
    this.#stack = [...this.#stack.slice(0, place), entry, ...this.#stack.slice(place)];
    return above;
  }

  #show(entry: PopupEntry): void {
    const { name, options, el, view } = entry;
    const load = () => (this.#popups[name] as PopupRow).make({ ...options, el });
    const made = view ?? load();
    const above = this.#putOnStack(entry);
    entry.hide = openLayer(el, options.container ?? findContainer(), above?.el);
    if (view) focusLayer(el);
    else if (made instanceof Promise) void this.#showLater(entry, made, load);
    else this.#showView(entry, made);
    this.#tellOfOpening(name);
  }

  #tellOfOpening(name: PopupName): void {
    this.trigger("popup:opening");
    console.log(`Showing popup: ${name}`);
  }

  #close(entry: PopupEntry): void {
    if (!this.#all.includes(entry)) return;
    this.#stack = this.#stack.filter((other) => other !== entry);
    this.#waiting = this.#waiting.filter((other) => other !== entry);
    entry.hide();
    if (entry.view) this.stopListening(entry.view);
    entry.view?.remove();
    entry.closeCompany();
    entry.tellOpeners();
    this.#showNext();
  }

  async #showLater(
    entry: PopupEntry,
    made: ReturnType<PopupRow["make"]>,
    load: () => ReturnType<PopupRow["make"]>,
    isRepeated = false,
  ): Promise<void> {
    let view: PopupView;
    try {
      view = await made;
    } catch (error) {
      reportError(error);
      if (!this.#stack.includes(entry)) return;
      let isRetried = Promise.resolve(false);
      const questions = popupsOpenedBy(() => {
        isRetried = askToRetry(error, isRepeated);
      });
      entry.closeCompany = () => {
        for (const { close } of questions) close();
      };
      if (await isRetried) {
        return this.#showLater(entry, load(), load, true);
      }
      // Nobody has seen it, so nobody has answered it.
      const callbacks = entry.leave ? [] : entry.findCallbacks("cancelCb");
      leave(entry);
      for (const cancel of callbacks) cancel();
      return;
    }
    this.#showView(entry, view);
  }

  #showView(entry: PopupEntry, view: PopupView): void {
    if (!this.#stack.includes(entry)) {
      view.remove();
      return;
    }
    entry.view = view;
    this.listenTo(view, "all", (event: string, argument: unknown) => {
      const answer = popupAnswers[event];
      if (answer) this.#answer(entry, answer, argument);
      else if (event === "popup:checkSignalNoConnectivity") {
        this.#tellOfNoSignal(entry, argument as SignalTest);
      }
    });
    view.render();
    focusLayer(entry.el);
    view.triggerMethod("show");
  }

  #answer(entry: PopupEntry, answer: PopupAnswer, argument: unknown): void {
    const data = answer.data?.(argument);
    if (answer.raises) this.trigger(answer.raises);
    const callbacks = answer.calls ? entry.findCallbacks(answer.calls) : [];
    if (answer.closes) close(entry, answer.closes === "forced");
    for (const callback of callbacks) {
      attempt(() => (answer.data ? callback(data) : callback()));
    }
  }

  /** The message's button tells what becomes of a new device. The user's own test is over at once. */
  #tellOfNoSignal(entry: PopupEntry, { diySignalStrengthTest, device }: SignalTest): void {
    const callbacks = entry.findCallbacks(diySignalStrengthTest ? "acceptCb" : "cancelCb");
    if (diySignalStrengthTest) leave(entry);
    else close(entry, false);
    const goOn = () => {
      for (const callback of callbacks) callback(device);
    };
    const { title, message, accept } = texts.installationTool.popups.connectFail;
    this.openPopup("message", undefined, goOn, {
      preventClose: true,
      modelParams: { title, message, button: accept },
    });
  }

  /** Closes all popups of the name. */
  closePopup(name: PopupName, force = false): void {
    for (const entry of this.#all) if (entry.name === name) close(entry, force);
  }

  /**
   * Leaves the newest popup of those that the options don't leave out, as the back key does. An alarm
   * stays, and what the user has yet to read.
   */
  closeCurrentPopup(options: PopupOptions = {}, force = false): void {
    const { doNotCloseDialog, doNotCloseConnectionOffline } = options;
    const current = this.#stack.findLast(
      ({ name, rank }) =>
        name !== "alarm" &&
        (force || rank === "other") &&
        !(doNotCloseDialog && /dialog/i.test(name)) &&
        !(doNotCloseConnectionOffline && name === "panelOffline"),
    );
    if (current && (force || !isKept(current))) leave(current);
  }

  isPopupOpen(name?: PopupName): boolean {
    return this.#stack.some((entry) => name === undefined || entry.name === name);
  }

  /** Notes that the dashboard's tutorial is due. */
  setDashboardTutorialShown(showTutorial: boolean, isRepeater: boolean): void {
    this.#tutorial = { showTutorial, isRepeater };
  }

  /** Which tutorial is due there, if any. */
  isDashboardTutorialShown = () => this.#tutorial;

  /**
   * The Escape key and the phone's back key press the button that leaves the popup on top, if it has
   * one. Gives false when none of these popups lies there: what covers just the screen goes with it.
   */
  leaveTop(): boolean {
    const top = this.#stack.find(({ el }) => !el.closest("[inert], .body-container"));
    if (top?.leave) leave(top);
    else top?.view?.wayOut?.()?.click();
    return Boolean(top);
  }
}

const waits: readonly PopupName[] = ["spinner", "loading"];

/** What ends the session, or `holdsUp` the app until it has been read, can't. */
const canWait = ({ rank, options }: PopupEntry): boolean =>
  rank !== "other" && !options.container && !options.holdsUp;

const isKept = ({ view, options }: PopupEntry): boolean =>
  Boolean(view?.shouldPreventClose?.() ?? options.preventClose);

function close(entry: PopupEntry, force: boolean): void {
  if (force || !isKept(entry)) entry.close();
}

/** Without an answer. What it has begun ends first. */
function leave(entry: PopupEntry): void {
  attempt(() => entry.leave?.());
  entry.close();
}

function findContainer(): Element {
  return document.querySelector("body > .popups-container") ?? document.body;
}

export const popupManager = new PopupManager();
