import type { AnyView } from "@/base/view";
import { sameId } from "@/lib/ids";
import { Draft } from "@/services/navigation/draft";
import { updateAgent } from "@/services/polling/update_agent";
import type { ShortcutRecord } from "@/wire/storage";
import { createShortcut, inOrder, leadsTo, type Target } from "./shortcut";
import { shortcuts } from "./shortcuts";

type List = readonly ShortcutRecord[];

/** The favorites while the user edits them. Changes from polls are merged into the edited list. */
export class EditedShortcuts extends Draft<{ list: List }> {
  #stored = shortcuts.getAll();

  constructor(screen: AnyView) {
    super({ list: shortcuts.getAll() });
    this.editedBy(screen);
    screen.listenTo(shortcuts, "change", () => {
      this.#follow();
      // Needed if the list stays empty: the first poll may report that there are no favorites.
      screen.render();
    });
  }

  get list(): List {
    return this.value.list ?? [];
  }

  find(target: Target): ShortcutRecord | undefined {
    return this.list.find((shortcut) => leadsTo(shortcut, target));
  }

  add(target: Target): void {
    const shortcut = createShortcut(target);
    if (shortcut) this.#edit([...this.list, shortcut as ShortcutRecord]);
  }

  remove(shortcut: ShortcutRecord): void {
    this.#edit(this.list.filter((each) => each !== shortcut));
  }

  move(from: number, to: number): void {
    const list = [...this.list];
    list.splice(to, 0, ...list.splice(from, 1));
    this.#edit(list);
  }

  /** Stores the edited list. After a pause, a poll first brings what others have changed in it. */
  async accept(): Promise<void> {
    if (!this.isChanged) return;
    await this.whileSaved(async () => {
      if (!(await updateAgent.catchUp())) return;
      // If the user has left the screen, the list hasn't followed the polls since.
      this.#follow();
      shortcuts.store(this.list);
    });
  }

  #edit(list: List): void {
    this.change({ list: inOrder(list) });
  }

  #follow(): void {
    const now = shortcuts.getAll();
    const list = this.isChanged ? merge(this.#stored, this.list, now) : now;
    this.#stored = now;
    this.keep({ list: now });
    this.#edit(list);
  }
}

/** Combines the user's edits with what has changed in the stored list since `before`. */
function merge(before: List, edited: List, now: List): List {
  const find = (list: List, { shortcutId }: ShortcutRecord) =>
    list.find((each) => sameId(each.shortcutId, shortcutId));
  const isNew = (shortcut: ShortcutRecord) => !find(before, shortcut);
  return [
    ...edited.flatMap((shortcut) => find(now, shortcut) ?? (isNew(shortcut) ? shortcut : [])),
    ...now.filter((shortcut) => isNew(shortcut) && !find(edited, shortcut)),
  ];
}
