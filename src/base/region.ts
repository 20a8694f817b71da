import type { AnyView, View, ViewOptions } from "./view";

export interface ShowOptions {
  /** Show a new instance even if one of this class is there. */
  force?: boolean;
  /** What the view is about, such as a device's id. With another key, a new instance is shown. */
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

  /**
   * Moves the region to a new element, with the view that it shows. A view that was given while
   * there was no element is shown now.
   */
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

  /** Shows a new view, unless the present one has the same class and the same `key`. */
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

  /**
   * Removes the views that the user has left, if a transition still shows or queues them. A region
   * without transitions has none.
   */
  removeLeft(): void {}

  /** Called when the layout that owns the region is removed. */
  remove(): void {
    this.#pending?.view.remove();
    this.close();
    this.currentView = undefined;
  }
}
