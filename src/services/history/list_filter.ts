import { EventBase } from "@/base/vent";

/**
 * Entries that the user adds and removes with switches. The switches work at once, and the screen
 * restores the last snapshot if the user doesn't accept the changes. Triggers "reset".
 */
export class ListFilter<Entry extends { serialNumber: string | number }> extends EventBase {
  #entries: readonly Entry[] = [];
  #kept: readonly Entry[] = [];

  get entries(): readonly Entry[] {
    return this.#entries;
  }

  /** The entries of the last snapshot. Later changes haven't been accepted yet. */
  protected get accepted(): readonly Entry[] {
    return this.#kept;
  }

  isFiltered({ serialNumber }: Pick<Entry, "serialNumber">): boolean {
    return this.#entries.some((entry) => entry.serialNumber === serialNumber);
  }

  toggleFilter(item: Entry): void {
    const others = this.#entries.filter((entry) => entry.serialNumber !== item.serialNumber);
    this.replace(this.isFiltered(item) ? others : [...others, item]);
  }

  protected replace(entries: readonly Entry[]): void {
    this.#entries = entries;
    this.trigger("reset");
  }

  takeSnapshot(): void {
    this.#kept = this.#entries;
  }

  restoreSnapshot(): void {
    this.replace(this.#kept);
  }
}
