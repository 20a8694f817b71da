/*
 * Exercises views, lists, layouts and regions against real DOM elements, with a few small view
 * classes as subjects. Each test draws a view, changes its records or removes it, and then reads
 * the text of its element. Redraws caused by `model` are synchronous, while those caused by
 * `viewModel` wait on a timer, so time is faked and moved on by hand.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "./bus";
import { CollectionView } from "./collectionview";
import { Layout } from "./layout";
import { Region } from "./region";
import { type AnyModel, View } from "./view";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

class Lamp extends View {
  /**
   * Set after the base constructor has run, so it replaces whatever `options.viewModel` put there.
   * `render` binds the listeners later and therefore finds this model.
   */
  override viewModel: AnyModel = new Backbone.Model({ busy: false });
  renders = 0;
  override events() {
    return { "click .js-toggle": () => this.trigger("toggled") };
  }
  /**
   * The declared parameter matters: `render` calls `serializeData` only if `template.length` is
   * above 0.
   */
  override template(data: { name: string; busy: boolean }) {
    this.renders += 1;
    return html`<b>${data.name}</b><button class="js-toggle"><i>${data.busy}</i></button>`;
  }
}

test("a view redraws at once when its `model` changes, but only once for several changes of its `viewModel`", () => {
  const model = new Backbone.Model({ name: "<Hall>" });
  const view = new Lamp({ model }).render();
  expect(view.el.querySelector("b")?.textContent).toBe("<Hall>");

  model.set("name", "Attic");
  expect(view.el.textContent).toBe("Atticfalse");
  // The first change starts the 10 ms timer and the second finds it pending, so both end in one
  // drawing. The view-model's "Cellar" covers the model's "Attic", because `serializeData` spreads
  // it later.
  view.viewModel.set({ busy: true });
  view.viewModel.set({ name: "Cellar" });
  vi.advanceTimersByTime(10);
  expect(view.el.textContent).toBe("Cellartrue");
  // First drawing, "Attic", and one for both view-model changes.
  expect(view.renders).toBe(3);
});

test("a removed view draws nothing, reacts to no events and runs no timers", () => {
  const model = new Backbone.Model({ name: "Hall" });
  const view = new Lamp({ model }).render();
  const heard = vi.fn();
  view.on("toggled", heard);
  view.subscribe("closeCurrentPopup", heard);
  view.after(5, heard);
  // The click lands on the `<i>` inside the button, so the handler runs only because `closest`
  // looks upwards from the target.
  view.el.querySelector("i")?.click();
  expect(heard).toHaveBeenCalledTimes(1);

  // Leaves a redraw pending, which `remove` has to cancel.
  view.viewModel.set("busy", true);
  view.remove();
  view.el.querySelector("i")?.click();
  model.set("name", "Attic");
  // Code that waited for an answer may go on without checking whether the view still exists.
  view.subscribe("closeCurrentPopup", heard);
  // On a removed view `whenRemoved` runs its end function at once, so this timer is cleared as
  // soon as it is set.
  view.after(5, heard);
  PubSubService.publish("closeCurrentPopup", {});
  vi.advanceTimersByTime(100);
  expect(heard).toHaveBeenCalledTimes(1);
  expect(view.renders).toBe(1);
});

class Row extends View {
  override template() {
    // The model is optional, as a `Row` is also made without one below.
    return html`${this.model?.get("name")}`;
  }
}
class Nothing extends View {
  override template() {
    return html`none`;
  }
}
class List extends CollectionView {
  override itemView() {
    return Row;
  }
  override emptyViewType() {
    return Nothing;
  }
}

test("a list follows its collection, and shows its empty view only while the collection is empty", () => {
  const collection = new Backbone.Collection<Backbone.Model>();
  const list = new List({ collection }).render();
  const relayed = vi.fn();
  list.childVent.on("opened", relayed);
  expect(list.el.textContent).toBe("none");

  collection.add([{ name: "Hall " }, { name: "Attic " }]);
  expect(list.el.textContent).toBe("Hall Attic ");
  // The relayed event carries the child in front of the event's own arguments.
  list.children[1]?.trigger("opened", 7);
  expect(relayed).toHaveBeenCalledWith(list.children[1], 7);

  collection.shift();
  expect(list.el.textContent).toBe("Attic ");
  collection.reset();
  expect(list.el.textContent).toBe("none");
});

class Page extends Layout<"content"> {
  override regionSpecs() {
    return { content: ".content" };
  }
  override template() {
    const place = html`<main class="content"></main>`;
    // The two results are different templates, so lit-html builds a new `<main>` when "wide"
    // changes, and the region has to move its view there.
    return this.model?.get("wide") ? html`<div>${place}</div>` : place;
  }
}

test("a region still shows its view after the layout around it has been redrawn", () => {
  const model = new Backbone.Model({ wide: false });
  const page = new Page({ model }).render();
  const { content } = page.regions;
  const row = content.showInstance(Row, { model: new Backbone.Model({ name: "Hall" }) });
  model.set("wide", true);
  expect(page.el.querySelector("div .content")?.textContent).toBe("Hall");

  expect(content.showInstance(Row)).toBe(row);
  // The same class without a key gave back the current view; a different key forces a new one and
  // removes the old.
  expect(content.showInstance(Row, {}, { key: 12 })).not.toBe(row);
  expect(row?.isRemoved).toBe(true);
  const last = content.currentView;
  page.remove();
  expect(last?.isRemoved).toBe(true);
});

test("a region without an element shows the view that was opened last as soon as it gets an element", () => {
  const region = new Region({ el: document.createElement("main") });
  const views = ["Hall", "Attic", "Cellar"].map(
    (name) => new Row({ model: new Backbone.Model({ name }) }),
  );
  const [first, ...others] = views;
  if (first) region.show(first);
  region.setElement(null);
  // "Attic" is replaced by "Cellar" before there is an element, and must still be removed.
  for (const view of others) region.show(view);
  region.setElement(document.createElement("main"));
  expect(region.el?.textContent).toBe("Cellar");
  expect(views.map(({ isRemoved }) => isRemoved)).toEqual([true, true, false]);
});
