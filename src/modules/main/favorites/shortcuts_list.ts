/*
 * Shows the favorites as rows that can be moved and deleted. Moves come from `#editing`, deletions
 * from a row's `remove`, and both go to `#edited`, which is also what the rows are drawn from.
 * `#finish` has it accept the result.
 */
import { type Markup, View } from "@/base/view";
import { ListEditing } from "@/common/list_editing";
import { type Content, emptyList, listRow, recordList, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { EditedShortcuts } from "@/services/favorites/edited_shortcuts";
import { shortcuts } from "@/services/favorites/shortcuts";
import type { ShortcutRecord } from "@/wire/storage";
import { shortcutIcon } from "./shortcut_icon";

/** Lets the user move and delete favorites. The changes are only stored with "Done". */
export default class ShortcutsList extends View<ScreenOptions> {
  readonly #edited = new EditedShortcuts(this);
  readonly #editing = new ListEditing(this, {
    move: (from, to) => this.#edited.move(from, to),
    whenDone: () => void this.#finish(),
  });

  override onShow(): void {
    this.#editing.begin();
  }

  override template(): Markup {
    if (!shortcuts.isKnown()) return waiting();
    const { list } = this.#edited;
    if (!list.length) {
      return emptyList({ icon: "favorites", title: texts.shortcutsDetailEmptyList });
    }
    return recordList(
      list,
      ({ shortcutId }) => shortcutId,
      (shortcut) => this.#row(shortcut),
      texts.favorites,
    );
  }

  override onRender(): void {
    // Runs after a render, so once the last favorite is deleted, the editing learns that no row is
    // left.
    this.#editing.follow(this.#edited.list.length > 0);
  }

  #row(shortcut: ShortcutRecord): Content {
    const { shortcutId, shortcutName } = shortcut;
    return listRow({
      picture: shortcutIcon(shortcut),
      title: shortcutName,
      still: true,
      ...this.#editing.slots({
        key: shortcutId,
        name: shortcutName,
        remove: () => this.#edited.remove(shortcut),
      }),
    });
  }

  async #finish(): Promise<void> {
    // Taken before the await, so it stems from the moment editing ended.
    const { goTo } = fromHere();
    await this.#edited.accept();
    // With one favorite left the list stays open. If `accept` rejects, this line isn't reached.
    if (!this.#edited.list.length) goTo("#favorites");
  }
}
