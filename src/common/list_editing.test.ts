/*
 * Runs `ListEditing` on a small screen whose rows come from the shared array `contacts`. The
 * header button is caught from the events that `HeaderButton` triggers, so a test can tap it
 * although it isn't part of the screen. Tests change the array by a tap, or directly as a poll
 * would, and the next drawing has to bring the open "Delete" in line with it. The last test draws
 * `recordList` alone.
 */
import { html, render } from "lit-html";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { View } from "@/base/view";
import { appState } from "@/services/navigation/app_state";
import type { ContextButton } from "./context_button";
import { ListEditing } from "./list_editing";
import { listRow, recordList } from "./templates";

interface Contact {
  id: number;
  name: string;
  isEmpty?: true;
}

let contacts: Contact[];
let headerButton: ContextButton | undefined;
const done = vi.fn();

appState.on("ctxButton:show", (button: ContextButton) => {
  headerButton = button;
});
appState.on("ctxButton:hide", (cid: string) => {
  // A late "hide" for an earlier button must not drop the one that has been shown since.
  if (headerButton?.cid === cid) headerButton = undefined;
});

class Contacts extends View {
  readonly #editing = new ListEditing(this, {
    whenDone: done,
    // The record is taken out before it is put back, so `to` is its place in the finished list: 0
    // to 1 turns Anna, Ben, Cleo into Ben, Anna, Cleo.
    move: (from, to) => {
      contacts.splice(to, 0, ...contacts.splice(from, 1));
      this.render();
    },
  });

  override template() {
    return html`${recordList(
      contacts,
      ({ id }) => id,
      ({ id, name, isEmpty }) =>
        listRow({
          title: name,
          ...this.#editing.slots({ key: id, name, remove: isEmpty ? undefined : () => remove(id) }),
        }),
    )}`;
  }

  override onRender(): void {
    this.#editing.follow(contacts.length > 0);
  }
}

const remove = (id: number) => {
  contacts = contacts.filter((contact) => contact.id !== id);
  screen.render();
};

let screen: Contacts;
const names = () => Array.from(screen.el.querySelectorAll(".row-title"), (el) => el.textContent);
/**
 * Looks at the `aria-label` first and at the text only without one. So "Delete Anna" is the mark
 * in her row, while "Delete" is the button that a mark opens.
 */
const press = (label: string) =>
  Array.from(screen.el.querySelectorAll("button"))
    .find((el) => (el.getAttribute("aria-label") ?? el.textContent?.trim()) === label)
    ?.click();

beforeEach(() => {
  contacts = [
    { id: 1, name: "Anna" },
    { id: 2, name: "Ben" },
    { id: 3, name: "Cleo" },
  ];
  screen = new Contacts().render();
  document.body.append(screen.el);
});
afterEach(() => screen.remove());

test('after a tap on "EDIT", rows can be deleted one by one until the user taps "Done"', () => {
  expect(screen.el.querySelector(".row-mark")).toBeNull();
  headerButton?.el.click();
  expect(headerButton?.el.textContent).toContain("Done");
  press("Delete Anna");
  press("Delete Ben");
  // Ben's mark has closed Anna's button, so the next "Delete" can only mean Ben.
  expect(screen.el.querySelectorAll(".row-delete")).toHaveLength(1);
  press("Delete");
  expect(names()).toEqual(["Anna", "Cleo"]);
  expect(done).not.toHaveBeenCalled();
  headerButton?.el.click();
  expect(done).toHaveBeenCalledOnce();
  expect(headerButton?.el.textContent).toContain("EDIT");
  screen.remove();
  expect(headerButton).toBeUndefined();
});

test('after a row was deleted, no "Delete" is open in the row that gets the deleted row\'s key', () => {
  headerButton?.el.click();
  press("Delete Anna");
  press("Delete");
  // Ben gets the key 1 that Anna's open row had.
  contacts = [{ id: 1, name: "Ben" }];
  screen.render();
  expect(names()).toEqual(["Ben"]);
  expect(screen.el.querySelector(".row-delete")).toBeNull();
});

test('an open "Delete" hides if a poll puts another record into its row', () => {
  headerButton?.el.click();
  press("Delete Anna");
  // Drawing the same records again keeps the button open, so it's the exchange below that hides
  // it.
  screen.render();
  expect(screen.el.querySelector(".row-delete")).not.toBeNull();
  contacts = [
    { id: 1, name: "Ben" },
    { id: 2, name: "Anna" },
  ];
  screen.render();
  expect(screen.el.querySelector(".row-delete")).toBeNull();
});

test('a row that can no longer be deleted loses its "Delete", but can still be moved', () => {
  headerButton?.el.click();
  press("Delete Anna");
  // Key and name still match the open row. Only the missing `remove` closes it, and the handle
  // returns because it is left out just for open rows.
  contacts = [{ id: 1, name: "Anna", isEmpty: true }];
  screen.render();
  expect(screen.el.querySelector(".row-delete")).toBeNull();
  expect(screen.el.querySelector("[aria-label='Drag Anna']")).not.toBeNull();
});

test("a row can be moved with the arrow keys, and its handle keeps the focus", () => {
  headerButton?.el.click();
  const handle = screen.el.querySelector<HTMLElement>("[aria-label='Drag Anna']");
  handle?.focus();
  handle?.dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowDown", bubbles: true }));
  expect(names()).toEqual(["Ben", "Anna", "Cleo"]);
  expect(document.activeElement?.getAttribute("aria-label")).toBe("Drag Anna");
});

test("a row keeps its element when other rows are added or removed, and a long list is drawn in portions", () => {
  vi.useFakeTimers();
  const place = document.createElement("div");
  document.body.append(place);
  const draw = (ids: number[]) =>
    render(
      recordList(
        ids,
        (id) => id,
        (id) => listRow({ title: id }),
      ),
      place,
    );
  draw([1, 2, 3]);
  const third = place.querySelectorAll("li")[2];
  draw([3, 4]);
  // Row 3 moves from the third place to the first. `toBe` compares identity, so a new element with
  // the same text would fail.
  expect(place.querySelector("li")).toBe(third);

  draw(Array.from({ length: 1000 }, (_, id) => id));
  const drawn = () => place.querySelectorAll("li > .row").length;
  expect(drawn()).toBeLessThan(100);
  // The timers were faked before the drawing, so the remaining portions wait until here.
  vi.runAllTimers();
  expect(drawn()).toBe(1000);
  vi.useRealTimers();
});
