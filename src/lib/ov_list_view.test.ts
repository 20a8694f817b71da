/*
 * Draws a list of simple rows from a Backbone collection and counts its "rendered" events, to show
 * when the list redraws and that it stops after removal.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { expect, test, vi } from "vitest";
import { View } from "@/base/view";
import { OvListView } from "./ov_list_view";

class Row extends View {
  override template() {
    return html`${this.model?.get("name")}`;
  }
}

test("a list redraws its rows when records are added, until it is removed", () => {
  const collection = new Backbone.Collection<Backbone.Model>();
  const list = new OvListView({ collection, itemView: Row, className: "rows" });
  const rendered = vi.fn();
  list.on("rendered", rendered);
  list.render();
  collection.add({ name: "Hall" });
  collection.add({ name: "Attic" });
  // lit-html leaves comment nodes as markers in the markup, so they are stripped before comparing.
  expect(list.el.outerHTML.replace(/<!--.*?-->/g, "")).toBe(
    '<ul class="rows"><div>Hall</div><div>Attic</div></ul>',
  );
  // One for the explicit render of the empty list and one for each of the two added records.
  expect(rendered).toHaveBeenCalledTimes(3);
  list.remove();
  collection.reset();
  expect(rendered).toHaveBeenCalledTimes(3);
});
