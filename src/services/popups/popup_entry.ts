import { PubSubService } from "@/base/bus";
import type { AnyView } from "@/base/view";
import type { OpenPopupMessage, PopupHandle, PopupName, PopupOptions } from "@/lib/popups";

export type PopupView = AnyView & {
  shouldPreventClose?(): boolean;
  wayOut?(): HTMLElement | null;
};

export interface OpenPopup extends PopupHandle {
  readonly name: PopupName;
  /** `undefined` while the popup is queued or its code is being loaded. */
  readonly view?: PopupView;
}

/**
 * The ranks of popups, the lowest first. A popup of a higher rank lies above the others, whichever
 * opened first. A message has to be read and a question to be answered. Everything else, such as a
 * spinner or the search for a device, is "other".
 */
const ranks = ["other", "question", "message"] as const;
export type Rank = (typeof ranks)[number];

export type Callbacks = Pick<OpenPopupMessage, "acceptCb" | "cancelCb">;

interface Opener extends Callbacks {
  readonly whenGone: Set<() => void>;
}

type Callback = (data?: unknown) => void;

/** A popup that was on the page for less time, in milliseconds, can't have been seen. */
const glance = 100;

/**
 * A popup and its openers: callers that want to show the same message or question share one popup.
 */
export class PopupEntry {
  readonly el = document.createElement("div");
  view: PopupView | undefined;
  /** When the popup was put on the page. */
  shownAt = 0;
  /** Takes the popup off the page. It may be shown again later. */
  hide = (): void => {};
  /** Closes the question whether to load this popup's code again, if it is open. */
  closeCompany = (): void => {};
  readonly #openers = new Set<Opener>();

  constructor(
    readonly name: PopupName,
    readonly rank: Rank,
    readonly options: PopupOptions,
    readonly close: () => void,
  ) {}

  /**
   * Ends what the popup is about, such as a search, when the popup is left without an answer. The
   * opener passes this function in the options.
   */
  get leave(): (() => void) | undefined {
    return this.options.leave;
  }

  /**
   * Adds an opener and returns its handle. Closing the handle closes the popup only if no other
   * opener is left.
   */
  join(callbacks: Callbacks): OpenPopup {
    const opener: Opener = { ...callbacks, whenGone: new Set() };
    this.#openers.add(opener);
    const entry = this;
    return {
      name: this.name,
      get view() {
        return entry.view;
      },
      get isOnShow() {
        return entry.el.isConnected;
      },
      close: () => {
        if (!this.#openers.delete(opener)) return;
        opener.whenGone.forEach(queueMicrotask);
        if (this.#openers.size > 0) return;
        this.announceWithdrawal();
        this.close();
      },
      whenGone: (run) => void opener.whenGone.add(run),
    };
  }

  /** Call it before a message or question disappears that the user may be about to answer. */
  announceWithdrawal(): void {
    const wasSeen = this.el.isConnected && performance.now() - this.shownAt >= glance;
    if (wasSeen && this.rank !== "other") PubSubService.publish("popupWithdrawn");
  }

  /**
   * Returns the callbacks that a button calls: for a "message" those of all openers, otherwise only
   * the first opener's.
   */
  findCallbacks(which: keyof Callbacks): Callback[] {
    const openers = [...this.#openers];
    return (this.name === "message" ? openers : openers.slice(0, 1))
      .map((opener) => opener[which] as unknown)
      .filter((callback): callback is Callback => typeof callback === "function");
  }

  /** Runs the openers' `whenGone` callbacks once the callback of the answer has run. */
  tellOpeners(): void {
    for (const { whenGone } of this.#openers) whenGone.forEach(queueMicrotask);
    this.#openers.clear();
  }

  /**
   * Whether both popups are messages or both are questions, with the same content and in the same
   * container.
   */
  saysTheSameAs(other: PopupEntry): boolean {
    const isAlike = this.rank !== "other" && this.rank === other.rank && this.#isBeside(other);
    return isAlike && this.#words === other.#words;
  }

  get #words(): string {
    const { title, message } = this.options.modelParams ?? {};
    if (this.name === "message") return JSON.stringify([title, message]);
    const manner = {
      container: undefined,
      preventClose: undefined,
      singleton: undefined,
      waitsForAlarm: undefined,
    };
    return JSON.stringify([this.name, { ...this.options, ...manner }]);
  }

  /**
   * Whether the other popup has to wait until this one closes. A popup whose code is still being
   * loaded holds up no other.
   */
  keepsWaiting(other: PopupEntry): boolean {
    if (other.rank === "other" || !this.view || !this.#isBeside(other)) return false;
    return this.rank === other.rank || this.liesAbove(other);
  }

  liesAbove(other: PopupEntry): boolean {
    const isHigher = ranks.indexOf(this.rank) > ranks.indexOf(other.rank);
    return isHigher && this.view !== undefined && this.#isBeside(other);
  }

  #isBeside({ options }: PopupEntry): boolean {
    return this.options.container === options.container;
  }
}
