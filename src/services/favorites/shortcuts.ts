import { isEqual, partition } from "underscore";
import { attemptEach } from "@/base/attempt";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { forHub } from "@/services/session/lifetime";
import { userStorage } from "@/services/session/storageserver_savedata";
import type { ShortcutRecord } from "@/wire/storage";
import { createShortcut, inOrder, type Target } from "./shortcut";

interface Fields {
  /** The favorites in their order. Undefined until a poll has returned them. */
  list: readonly ShortcutRecord[];
}

/** The user's favorites on this hub. The server stores them. Every change sends the whole list. */
class Shortcuts extends Model<Fields> {
  /** Records that this version of the app can't read. They are stored again with the others. */
  #unreadable: readonly ShortcutRecord[] = [];

  start(): void {
    this.listenTo(updateAgent, "success:getData", this.getShortcuts);
  }

  isKnown = () => this.get("list") !== undefined;
  getAll = () => this.get("list") ?? [];

  /** Shows the favorites that the server has stored. */
  getShortcuts(): void {
    const stored = pollingRecord.getUserStorageDataPanelLevel()?.shortcuts ?? [];
    const [readable, others] = partition(stored, isReadable);
    this.#unreadable = others;
    const list = inOrder(readable.toSorted((a, b) => placeOf(a) - placeOf(b)));
    this.#show(
      hasNestAccount() ? list : inOrder(list.filter(({ shortcutType }) => !isNest(shortcutType))),
    );
  }

  /**
   * Shows a new list at once and stores it. If that fails, the list that the server has is shown
   * again and the user gets a message.
   */
  store(list: readonly ShortcutRecord[]): void {
    this.#show(inOrder(list));
    userStorage.sendShortcuts([...this.getAll(), ...this.#unreadable], () => this.getShortcuts());
  }

  /**
   * Updates the shortcuts of rules and devices that have changed, or removes those of deleted ones.
   */
  updateShortcuts(
    targets: readonly Target[],
    isRemoval: boolean,
    { overwrite = false } = {},
  ): void {
    const news = new Map(
      attemptEach(targets, (target) => {
        const shortcut = createShortcut(target);
        return [String(shortcut?.shortcutId), shortcut] as const;
      }),
    );
    const newsOf = ({ shortcutId }: ShortcutRecord) => news.get(String(shortcutId));
    const before = this.getAll();
    const list = isRemoval
      ? before.filter((shortcut) => !newsOf(shortcut))
      : before.map((shortcut) => ({ ...shortcut, ...newsOf(shortcut) }));
    if (isEqual(list, before)) return;
    // The changes in a full poll are old: some phone has already updated the stored favorites.
    if (overwrite) this.#show(inOrder(list));
    else this.store(list);
  }

  /**
   * Changes a shortcut whose device gets another kind, and so another id: a switch may become a
   * power strip.
   */
  updateShortcutOfDevice(before: Target, after: Target): void {
    const id = createShortcut(before)?.shortcutId;
    const list = this.getAll();
    if (!list.some(({ shortcutId }) => sameId(shortcutId, id))) return;
    this.store(
      list.map((shortcut) =>
        sameId(shortcut.shortcutId, id) ? { ...shortcut, ...createShortcut(after) } : shortcut,
      ),
    );
  }

  async removeAndUpdateShortcut({ shortcutId }: ShortcutRecord): Promise<void> {
    if (!(await updateAgent.catchUp())) return;
    this.store(this.getAll().filter((shortcut) => !sameId(shortcut.shortcutId, shortcutId)));
  }

  clearData(): void {
    this.#unreadable = [];
  }

  #show(list: readonly ShortcutRecord[]): void {
    if (!isEqual(list, this.get("list"))) this.set({ list });
  }
}

const isNest = (type: number) => type === codes.shortcutTypes.Nest;

function isReadable(record: Partial<ShortcutRecord> | null): boolean {
  const { shortcutId, shortcutName, shortcutType } = record ?? {};
  const hasId = typeof shortcutId === "number" || typeof shortcutId === "string";
  return hasId && typeof shortcutName === "string" && typeof shortcutType === "number";
}

/** The shortcut's position. One without a position comes last. */
function placeOf({ shortcutPosition }: ShortcutRecord): number {
  const place = Number.parseInt(String(shortcutPosition), 10);
  return Number.isNaN(place) ? Number.MAX_SAFE_INTEGER : place;
}

/** Whether a Nest account is linked. Also true until a poll has returned the linked accounts. */
function hasNestAccount(): boolean {
  const parties = pollingRecord.getExternalParties();
  return !parties || Boolean(parties.Nest);
}

export const shortcuts = forHub(new Shortcuts());
