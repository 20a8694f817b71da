import { attempt } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import { EventBase } from "@/base/vent";
import { texts } from "@/i18n/manager";
import { isComposed } from "@/lib/composition";
import { noPopup, type PopupName, type PopupOptions, popupsOpenedBy } from "@/lib/popups";
import { blockingLayerPopupManager } from "./blocking_layer_popup_manager";
import { askToRetry } from "./load_failure";
import { focusLayer, followFocus, openLayer, raiseLayer } from "./modal_layers";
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
  /** Creates the popup's view. Returns a promise if the view's code has to be loaded first. */
  make(options: Options): PopupView | Promise<PopupView>;
}

/**
 * Which new messages and questions an alarm on the home screen holds back: "all" until the user's
 * next tap, then only those with `waitsForAlarm` ("unasked"), and "none" once it is over.
 */
type HeldBack = "all" | "unasked" | "none";

interface SignalTest {
  diySignalStrengthTest?: boolean;
  device: unknown;
}

class PopupManager extends EventBase {
  #popups: Readonly<Record<string, PopupRow>> = {};
  #stack: readonly PopupEntry[] = [];
  /** Popups that wait to be shown, the oldest first. */
  #waiting: readonly PopupEntry[] = [];
  /** Popups held back while the home screen shows an alarm. */
  #putOff = new Set<PopupEntry>();
  #heldBack: HeldBack = "none";
  #isEndUnknown = () => false;
  #tutorial: { showTutorial?: boolean; isRepeater?: boolean } = {};

  /** The open popups, the one on top last. */
  get popupStack(): readonly PopupEntry[] {
    return this.#stack;
  }

  /**
   * All popups, the queued ones first: when all are closed one after the other, no queued popup
   * opens in between.
   */
  get #all(): readonly PopupEntry[] {
    return [...this.#waiting, ...this.#stack];
  }

  start(popups: Readonly<Record<string, PopupRow>>): void {
    this.#popups = popups;
    followFocus();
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
    // The popups are for the user who logs out. Those under a PIN prompt would appear on the login
    // screen.
    PubSubService.subscribe("session:logout", () => {
      for (const entry of this.#all) close(entry, true);
      this.#tutorial = {};
    });
    // A question about the old hub would be answered for the next one. Questions that name their
    // own hub stay open (`outlivesHub`), and so do popups with a container of their own, such as
    // the end of the session.
    PubSubService.subscribe("hubSwitched", () => {
      for (const entry of this.#all) {
        if (!entry.options.container && !entry.options.outlivesHub) close(entry, true);
      }
      // The old hub's alarm must not hold back popups any longer.
      this.bringBack();
      // The tutorial about a new repeater belongs to the old hub.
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
    // A tap on a button or field ends the quiet, so that the user sees messages about what the tap
    // did. Taps on the PIN pad of the locked app don't count, nor do answers to questions about
    // other hubs. Nor do taps beside all buttons: the user may have tapped the pad once too often.
    const heedTap = ({ target }: Event) => {
      const button = target instanceof Element && target.closest("a, button, label, input");
      if (!button || blockingLayerPopupManager.isLocked()) return;
      const isElsewhere = this.#stack.some(
        ({ el, options }) => options.outlivesHub && el.contains(button),
      );
      if (!isElsewhere) this.endQuiet();
    };
    document.addEventListener("click", heedTap, true);
  }

  /**
   * Opens a popup or queues it. A message waits until the message before it is closed, a question
   * until all messages and questions are. All other popups open at once. If the same message or
   * question is open or queued already, no second one is added. With the option `singleton`,
   * returns `undefined` if any popup of this name is open or queued.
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
    const ownRank = options.showsProgress ? "other" : row.rank;
    const rank = options.isUrgent ? "message" : ownRank;
    const shown = rank === "other" && this.#findReusable(name);
    if (shown) return this.#reuse(shown);

    const own: PopupEntry = new PopupEntry(name, rank, options, () => this.#close(own));
    const like = this.#all.find((entry) => entry.saysTheSameAs(own));
    const popup = (like ?? own).join({ acceptCb, cancelCb });
    if (!like) this.#waiting = [...this.#waiting, own];
    const isHeldBack =
      this.#heldBack === "all" || (this.#heldBack === "unasked" && options.waitsForAlarm);
    if (isHeldBack && canWait(own) && !this.#isEndUnknown()) this.#putOff.add(like ?? own);
    // It was opened once more, so it is no longer held back.
    else if (like) this.#putOff.delete(like);
    this.#showNext();
    if (options.container) this.#uncover(own);
    return popup;
  }

  /**
   * Brings what the user has to answer first to the front of the popup's container. The lock of an
   * idle browser may have covered it since.
   */
  #uncover(popup: PopupEntry): void {
    const first = this.#stack.findLast((entry) => entry.keepsWaiting(popup));
    if (first?.el.previousElementSibling) raiseLayer(first.el);
  }

  /**
   * Returns the newest popup of the rank "other" if it has this name. It is shown again, so that no
   * second one covers it.
   */
  #findReusable(name: PopupName): PopupEntry | undefined {
    const newest = this.#stack.findLast(({ rank }) => rank === "other");
    return newest?.name === name ? newest : undefined;
  }

  /**
   * Brings an open popup to the top again. The returned handle can't close it, since another caller
   * has opened it.
   */
  #reuse(entry: PopupEntry): OpenPopup {
    const { name, view } = entry;
    this.#stack = this.#stack.filter((other) => other !== entry);
    raiseLayer(entry.el, this.#putOnStack(entry)?.el);
    view?.render();
    this.#reportOpening(name);
    return { name, view, ...noPopup };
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
   * Sets the function that says when nobody can report the end of an alarm. New popups don't wait
   * for it then.
   */
  showNewOnes(when: () => boolean): void {
    this.#isEndUnknown = when;
  }

  /** Hides all messages and questions until `bringBack` is called, and holds back new ones. */
  putOff(): void {
    this.#heldBack = "all";
    // Nothing could bring back what is hidden now.
    if (this.#isEndUnknown()) return;
    const shown = this.#stack.filter(canWait);
    this.#stack = this.#stack.filter((entry) => !canWait(entry));
    this.#waiting = [...shown, ...this.#waiting];
    this.#putOff = new Set(this.#waiting.filter(canWait));
    for (const entry of shown) {
      entry.announceWithdrawal();
      entry.hide();
    }
    // Another house's alarm may have waited behind a message.
    this.#showNext();
  }

  /** Shows new messages and questions again. Those that an alarm has hidden stay hidden. */
  endQuiet(): void {
    if (this.#heldBack === "all") this.#heldBack = "unasked";
  }

  /** Runs a function whose messages and questions wait for the end of an alarm, if there is one. */
  openLater(run: () => void): void {
    const heldBack = this.#heldBack;
    if (heldBack === "unasked") this.#heldBack = "all";
    run();
    this.#heldBack = heldBack;
  }

  /**
   * Closes the popups that are neither messages nor questions, such as the search for a device,
   * even if they have `preventClose`. Spinners stay, since they close by themselves, and so do
   * popups with a container of their own, such as the alarm.
   */
  closeWork(): void {
    for (const entry of this.#all) {
      const isWork = entry.rank === "other" && !entry.options.container;
      if (isWork && !waits.includes(entry.name)) leave(entry);
    }
  }

  bringBack(): void {
    this.#heldBack = "none";
    this.#putOff.clear();
    this.#showNext();
  }

  /** Adds a popup to the stack. Returns the popup right above it, if there is one. */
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
    entry.shownAt = performance.now();
    entry.hide = openLayer(el, options.container ?? findContainer(), above?.el);
    if (view) focusLayer(el);
    else if (made instanceof Promise) void this.#showLater(entry, made, load);
    else this.#showView(entry, made);
    this.#reportOpening(name);
  }

  #reportOpening(name: PopupName): void {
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
      // The popup was never shown, so it counts as left without an answer: `leave` is called, or
      // the cancel callback if there is no `leave`.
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
        this.#showNoSignal(entry, argument as SignalTest);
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

  /**
   * Tells the user that the device has no signal. The callback that goes on with the device runs
   * when the user closes this message. A test that the user has started ends at once.
   */
  #showNoSignal(entry: PopupEntry, { diySignalStrengthTest, device }: SignalTest): void {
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

  /** Closes all popups of this name. */
  closePopup(name: PopupName, force = false): void {
    for (const entry of this.#all) if (entry.name === name) close(entry, force);
  }

  /**
   * Closes the newest popup without an answer, except for those that the options exclude. Alarms
   * always stay open. Messages, questions and popups with `preventClose` stay unless `force` is
   * set.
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

  /** Sets which tutorial the home screen has to show, if any. */
  setDashboardTutorialShown(showTutorial: boolean, isRepeater: boolean): void {
    this.#tutorial = { showTutorial, isRepeater };
  }

  /** Which tutorial the home screen has to show, if any. */
  isDashboardTutorialShown = () => this.#tutorial;

  /**
   * Leaves the topmost popup when the Escape key or the phone's back key is pressed: with its
   * `leave`, or else by a click on the button that changes nothing, if it has one. Returns false if
   * no popup of this manager is on top. A spinner inside a screen doesn't count, since it closes
   * with that screen.
   */
  leaveTop(): boolean {
    const top = this.#stack.find(({ el }) => !el.closest("[inert], .body-container"));
    if (top?.leave) leave(top);
    else top?.view?.wayOut?.()?.click();
    return Boolean(top);
  }
}

const waits: readonly PopupName[] = ["spinner", "loading"];

/**
 * Whether an alarm may hold the popup back. It may hold back messages and questions, except for
 * those with `isUrgent` or with a container of their own, such as the end of the session.
 */
const canWait = ({ rank, options }: PopupEntry): boolean =>
  rank !== "other" && !options.container && !options.isUrgent;

const isKept = ({ view, options }: PopupEntry): boolean =>
  Boolean(view?.shouldPreventClose?.() ?? options.preventClose);

function close(entry: PopupEntry, force: boolean): void {
  if (force || !isKept(entry)) entry.close();
}

/** Closes a popup without an answer, after its `leave` has ended what the popup is about. */
function leave(entry: PopupEntry): void {
  attempt(() => entry.leave?.());
  entry.close();
}

function findContainer(): Element {
  return document.querySelector("body > .popups-container") ?? document.body;
}

export const popupManager = new PopupManager();
