import { Region, type ShowOptions } from "@/base/region";
import type { AnyView, View, ViewOptions } from "@/base/view";

interface TransitionOptions extends ShowOptions {
  animation?: "slide" | "fade";
  /** Truthy if the user goes back. */
  direction?: unknown;
  skipAnimation?: boolean;
}

interface TransitionHooks {
  willBeRemoved?(): void;
  wasRemoved?(): void;
  willShow?(): void;
  didShow?(): void;
}

// The longest transition takes half a second. If its end event never comes, it is ended after this
// time.
const transitionLimit = 800;

/**
 * Slides or fades from one screen to the next. A screen that is shown during a transition is queued
 * until that transition has ended.
 */
export class TransitionRegion extends Region {
  defaultAnimationClass = "slide" as const;
  inProgress = false;
  #options: TransitionOptions = {};
  /** The screen that is being replaced. */
  #old: AnyView | undefined;
  readonly #waiting: { view: AnyView; options: TransitionOptions }[] = [];

  override showInstance<O extends ViewOptions>(
    viewClass: new (options: O) => View<O>,
    options?: O,
    showOptions: TransitionOptions = {},
  ): AnyView | undefined {
    const next = this.#waiting.at(-1) ?? {
      view: this.currentView,
      options: { key: this.shownKey },
    };
    const isSame = next.view?.constructor === viewClass && next.options.key === showOptions.key;
    if (isSame && !showOptions.force) return next.view;
    return this.show(new viewClass(options ?? ({} as O)), showOptions);
  }

  override show(view: AnyView, options: TransitionOptions = {}): AnyView | undefined {
    if (this.inProgress) {
      // The user has left this screen while it was still sliding in, so it takes no more taps.
      if (this.currentView) this.currentView.el.inert = true;
      this.#waiting.push({ view, options });
      return view;
    }
    this.#options = options;
    const shown = super.show(view, options);
    console.log(`end of render page:${location.hash.slice(1)}`);
    return shown;
  }

  /** Does nothing: the old screen is removed at the end of the transition. */
  override close(): void {}

  override open(view: AnyView): void {
    const old = this.currentView;
    if (!old || old === view || this.#options.skipAnimation) this.#swap(old, view);
    else this.#animate(old, view);
  }

  override remove(): void {
    this.removeLeft();
    for (const { view } of this.#waiting.splice(0)) view.remove();
    this.currentView?.remove();
    super.remove();
  }

  override removeLeft(): void {
    const waiting = this.#waiting.map(({ view }) => view);
    for (const view of [this.#old, this.currentView, ...waiting].slice(0, -1)) view?.remove();
  }

  #swap(old: AnyView | undefined, view: AnyView): void {
    if (old && old !== view) {
      hooks(old).willBeRemoved?.();
      old.remove();
      hooks(old).wasRemoved?.();
    }
    hooks(view).willShow?.();
    super.open(view);
    hooks(view).didShow?.();
  }

  /**
   * Shows the queued screens in order. Only the last one is animated, since the user has left the
   * others.
   */
  #showWaiting(): void {
    const last = this.#waiting.pop();
    for (const { view, options } of this.#waiting.splice(0)) {
      this.show(view, { ...options, skipAnimation: true });
    }
    if (last) this.show(last.view, last.options);
  }

  #animate(old: AnyView, view: AnyView): void {
    const { animation = this.defaultAnimationClass, direction } = this.#options;
    const [start, end] = direction ? ["out", "in"] : ["in", "out"];
    this.inProgress = true;
    this.#old = old;
    hooks(old).willBeRemoved?.();
    hooks(view).willShow?.();
    view.el.classList.add("trans", animation, start);
    old.el.classList.add("trans", animation, "center");
    // The old screen takes no taps or keys while the new one comes in.
    old.el.inert = true;
    this.el?.append(view.el);
    view.el.scrollTop = 0;
    // Reading the width makes the browser lay out the start position before the transition begins.
    void view.el.offsetWidth;
    const ended = Promise.all([transitionEnd(view), transitionEnd(old)]);
    setTimeout(() => {
      view.el.classList.replace(start, "center");
      old.el.classList.replace("center", end);
    });
    ended.then(() => {
      old.remove();
      hooks(old).wasRemoved?.();
      view.el.classList.remove("trans", animation, "center", start);
      hooks(view).didShow?.();
      this.inProgress = false;
      this.#old = undefined;
      this.#showWaiting();
    });
  }
}

function hooks(view: AnyView): TransitionHooks {
  return view as TransitionHooks;
}

function transitionEnd(view: AnyView): Promise<void> {
  const { el } = view;
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(limit);
      el.removeEventListener("transitionend", ended);
      resolve();
    };
    const ended = (event: Event) => {
      if (event.target === el) finish();
    };
    const limit = setTimeout(finish, transitionLimit);
    el.addEventListener("transitionend", ended);
    view.whenRemoved(finish);
  });
}
