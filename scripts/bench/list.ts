/*
 * Measures how much longer a Backbone view takes to redraw 1000 rows after one has changed than
 * the browser takes to parse the same markup through innerHTML. Each round changes a row and
 * redraws the view, then writes the view's markup into a plain element beside it, so both show the
 * same content.
 */
import Backbone from "backbone";
import { View } from "../../src/base/view";
import { list, listRow } from "../../src/common/templates";
import { ratio } from "./ratio";

const rows = new Backbone.Collection(
  Array.from({ length: 1000 }, (_, id) => ({ id, name: `Device ${id}`, state: "Closed" })),
);

class Rows extends View {
  override template() {
    return list(
      rows.map((row) =>
        listRow({ title: row.get("name"), subtitle: row.get("state"), key: row.id, chevron: true }),
      ),
    );
  }
}

/**
 * Compares redrawing the list after one change with rewriting its markup. Both include the layout.
 */
export function measureList(): Promise<number> {
  const drawn = new Rows({ collection: rows });
  const written = document.createElement("div");
  document.body.append(drawn.render().el, written);
  const timed = (element: HTMLElement, draw: () => void) => {
    const start = performance.now();
    draw();
    // Reading the box forces the layout to happen before the clock stops.
    element.getBoundingClientRect();
    return performance.now() - start;
  };
  let changes = 0;
  return ratio(
    () => {
      changes += 1;
      // Picks another row each round: 7, 14 and so on up to 420 in the 60 rounds that `ratio` runs
      // by default.
      rows.at(changes * 7)?.set({ state: `Open ${changes}` });
      return timed(drawn.el, () => drawn.render());
    },
    () => {
      // Read before the clock starts, so that serialising the markup isn't counted.
      const markup = drawn.el.innerHTML;
      return timed(written, () => {
        written.innerHTML = markup;
      });
    },
  );
}
