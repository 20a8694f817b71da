import { Vent } from "./vent";
import { type AnyModel, type AnyView, View, type ViewClass, type ViewOptions } from "./view";

/** A list with one child view for each record, and an empty view when there is none. */
export abstract class CollectionView<
  Options extends ViewOptions = ViewOptions,
> extends View<Options> {
  readonly children: AnyView[] = [];
  /** Triggers every event of every child again, with the child as the first argument. */
  readonly childVent = new Vent();
  #container: HTMLElement | undefined;
  #emptyView: AnyView | undefined;

  abstract itemView(record: AnyModel): ViewClass;

  emptyViewType(): ViewClass | undefined {
    return undefined;
  }

  /** Selector of the element in the list's own markup that holds the rows. */
  itemContainer(): string | undefined {
    return undefined;
  }

  emptyViewContainer(): string | undefined {
    return undefined;
  }

  /** Calls `visit` for each record to show. A subclass may filter or sort them. */
  collectionIterator(visit: (record: AnyModel) => void): void {
    this.collection?.each(visit);
  }

  onAddChildView?(child: AnyView): void;

  createItemView(record: AnyModel): AnyView {
    const ItemView = this.itemView(record);
    return new ItemView({ model: record, parent: this });
  }

  addChildView(record: AnyModel): AnyView | undefined {
    if (!this.#container) return undefined;
    this.#removeEmptyView();
    const child = this.createItemView(record);
    this.children.push(child);
    this.childVent.listenTo(child, "all", (name: string, ...args: unknown[]) =>
      this.childVent.trigger(name, child, ...args),
    );
    this.#container.append(child.render().el);
    child.triggerMethod("show");
    this.triggerMethod("add:child:view", child);
    return child;
  }

  removeChildView(record: AnyModel): void {
    for (const child of this.children.filter(({ model }) => model === record)) {
      this.children.splice(this.children.indexOf(child), 1);
      this.#drop(child);
    }
    if (this.#container && this.children.length === 0) this.renderEmptyView();
  }

  renderEmptyView(): void {
    const EmptyView = this.emptyViewType();
    if (!EmptyView || this.#emptyView) return;
    this.#emptyView = new EmptyView({ parent: this }).render();
    this.#place(this.emptyViewContainer()).append(this.#emptyView.el);
    this.#emptyView.triggerMethod("show");
  }

  override render(): this {
    super.render();
    this.#container = this.#place(this.itemContainer());
    this.#removeChildren();
    if (this.collection?.length) this.collectionIterator((record) => this.addChildView(record));
    if (this.children.length === 0) this.renderEmptyView();
    this.triggerMethod("render", this);
    return this;
  }

  override remove(): void {
    super.remove();
    this.#removeChildren();
    this.childVent.stopListening();
  }

  /**
   * Adds and removes rows with the records, and redraws the list when they are sorted or replaced.
   * Changes of the view's own model don't redraw it.
   */
  protected override followData(): void {
    if (!this.collection) return;
    this.listenTo(this.collection, "add", this.addChildView);
    this.listenTo(this.collection, "remove", this.removeChildView);
    this.listenTo(this.collection, "sort reset", this.render);
  }

  #place(selector: string | undefined): HTMLElement {
    return (selector && this.find(selector)) || this.el;
  }

  #removeChildren(): void {
    this.#removeEmptyView();
    for (const child of this.children.splice(0)) this.#drop(child);
  }

  #removeEmptyView(): void {
    this.#emptyView?.remove();
    this.#emptyView = undefined;
  }

  #drop(child: AnyView): void {
    child.remove();
    this.childVent.stopListening(child);
  }
}
