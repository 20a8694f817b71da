import type { AnyView } from "@/base/view";
import type { OpenPopupMessage, PopupHandle, PopupName, PopupOptions } from "@/lib/popups";

export type PopupView = AnyView & {
  shouldPreventClose?(): boolean;
  wayOut?(): HTMLElement | null;
};

export interface OpenPopup extends PopupHandle {
  readonly name: PopupName;
  /** Nothing while it waits for its turn, or for its code. */
  readonly view?: PopupView;
}

/**
 * What lies above what, whichever came first. A message tells, a question asks, and anything else is
 * worked with or waited for.
 */
const ranks = ["other", "question", "message"] as const;
export type Rank = (typeof ranks)[number];

export type Callbacks = Pick<OpenPopupMessage, "acceptCb" | "cancelCb">;

interface Opener extends Callbacks {
  readonly whenGone: Set<() => void>;
}

type Callback = (data?: unknown) => void;

/** A popup, and all who have opened it because they wanted to say the same. */
export class PopupEntry {
  readonly el = document.createElement("div");
  view: PopupView | undefined;
  /** Takes it off the page. It may come back. */
  hide = (): void => {};
  /** Closes what is about it, such as the question whether to fetch it again. */
  closeCompany = (): void => {};
  readonly #openers = new Set<Opener>();

  constructor(
    readonly name: PopupName,
    readonly rank: Rank,
    readonly options: PopupOptions,
    readonly close: () => void,
  ) {}

  /** Ends what it is about, where no button just leaves it: its opener gives it with the options. */
  get leave(): (() => void) | undefined {
    return this.options.leave;
  }

  /** Gives a handle that takes away just what this opener has to say. */
  join(callbacks: Callbacks): OpenPopup {
    const opener: Opener = { ...callbacks, whenGone: new Set() };
    this.#openers.add(opener);
    const entry = this;
    return {
      name: this.name,
      get view() {
        return entry.view;
      },
      close: () => {
        if (!this.#openers.delete(opener)) return;
        opener.whenGone.forEach(queueMicrotask);
        if (this.#openers.size === 0) this.close();
      },
      whenGone: (run) => void opener.whenGone.add(run),
    };
  }

  /** Whom its button reaches: all who told the same, but of those who asked it only the first. */
  findCallbacks(which: keyof Callbacks): Callback[] {
    const openers = [...this.#openers];
    return (this.name === "message" ? openers : openers.slice(0, 1))
      .map((opener) => opener[which] as unknown)
      .filter((callback): callback is Callback => typeof callback === "function");
  }

  /** It has gone; those who wait for that go on after its answer. */
  tellOpeners(): void {
    for (const { whenGone } of this.#openers) whenGone.forEach(queueMicrotask);
    this.#openers.clear();
  }

  /** Whether it tells or asks what another popup does, and in the same place. */
  saysTheSameAs(other: PopupEntry): boolean {
    const isAlike = this.rank !== "other" && this.rank === other.rank && this.#isBeside(other);
    return isAlike && this.#words === other.#words;
  }

  get #words(): string {
    const { title, message } = this.options.modelParams ?? {};
    if (this.name === "message") return JSON.stringify([title, message]);
    const manner = { container: undefined, preventClose: undefined, singleton: undefined };
    return JSON.stringify([this.name, { ...this.options, ...manner }]);
  }

  /** Whether it has to be read or answered first. What is still being fetched says nothing yet. */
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
