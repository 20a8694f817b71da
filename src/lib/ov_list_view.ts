/*
 * Draws one item view per record of a collection inside a "ul". A change that it listens for
 * discards all rows and builds them anew, so rows keep no state between redraws. The list owns its
 * rows and removes them with itself.
 */
import { type AnyModel, type AnyView, View, type ViewClass, type ViewOptions } from "@/base/view";

interface ListOptions extends ViewOptions {
  itemView: ViewClass;
  className?: string;
}

/** A plain list that redraws all of its rows when records are added or replaced. */
export class OvListView extends View<ListOptions> {
  readonly #itemView = this.options.itemView;
  #items: AnyView[] = [];

  override tagName(): string {
    return "ul";
  }

  override className(): string {
    return this.options.className ?? "";
  }

  protected override followData(): void {
    // "add" fires once per record, so adding three at once redraws the list three times. Removing
    // or sorting records doesn't redraw it.
    if (this.collection) this.listenTo(this.collection, "add reset", this.render);
  }

  override render(): this {
    super.render();
    // Without this, the new rows would be appended after the old ones.
    this.#removeItems();
    this.collection?.each((model: AnyModel) => {
      const item = new this.#itemView({ model, collection: this.collection });
      this.#items.push(item);
      this.el.append(item.render().el);
    });
    // Comes last, so listeners find all rows in the element.
    this.trigger("rendered");
    return this;
  }

  override remove(): void {
    this.#removeItems();
    super.remove();
  }

  #removeItems(): void {
    // `splice(0)` empties the array while handing over its rows, so a second call finds nothing to
    // remove.
    for (const item of this.#items.splice(0)) item.remove();
  }
}
