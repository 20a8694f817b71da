import type { AnyView, View, ViewOptions } from "./view";

export interface ShowOptions {
  /** Show a new instance even if one of this class is there. */
  force?: boolean;
  /** What the view is about, such as a device's id: another key makes another instance. */
  key?: string | number;
}

/** A place on the page that shows one view at a time. */
export class Region {
  el: HTMLElement | undefined;
  currentView: AnyView | undefined;
  protected shownKey: ShowOptions["key"];
  #pending: { view: AnyView; options: ShowOptions } | undefined;

  constructor({ el }: { el?: HTMLElement | null } = {}) {
    this.el = el ?? undefined;
  }

  /** Takes a new element and brings along what it shows, or what was waiting for a place. */
  setElement(el: HTMLElement | null): void {
    if (el === this.el) return;
    this.el = el ?? undefined;
    if (!el) return;
    if (this.currentView) el.replaceChildren(this.currentView.el);
    if (this.#pending) {
      const { view, options } = this.#pending;
      this.#pending = undefined;
      this.show(view, options);
    }
  }

  show(view: AnyView, options: ShowOptions = {}): AnyView | undefined {
    if (!this.el) {
      this.#pending?.view.remove();
      this.#pending = { view, options };
      return undefined;
    }
    if (view !== this.currentView || options.force) {
      this.shownKey = options.key;
      this.close();
      view.render();
      this.open(view);
      this.currentView = view;
      view.triggerMethod("show");
    }
    return this.currentView;
  }

  /** Keeps the view that is there when it is of this very class and about the same thing. */
  showInstance<O extends ViewOptions>(
    viewClass: new (options: O) => View<O>,
    options?: O,
    showOptions: ShowOptions = {},
  ): AnyView | undefined {
    const isSame = this.currentView?.constructor === viewClass && this.shownKey === showOptions.key;
    if (isSame && !showOptions.force) return this.currentView;
    return this.show(new viewClass(options ?? ({} as O)), showOptions);
  }

  close(view = this.currentView): void {
    view?.remove();
  }

  open(view: AnyView): void {
    this.el?.replaceChildren(view.el);
  }

  /** Ends what has been left and is still there, because it moves or waits for its turn. */
  removeLeft(): void {}

  /** Ends with the layout that owns it. */
  remove(): void {
    this.#pending?.view.remove();
    this.close();
    this.currentView = undefined;
  }
}
