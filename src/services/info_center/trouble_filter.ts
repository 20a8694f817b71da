/*
 * Holds the communication troubles selected in the info center, for the current hub, and turns
 * them into text for a request or for storage.
 */
import { ListFilter } from "@/services/history/list_filter";
import { forHub } from "@/services/session/lifetime";

/** The communication troubles that the info center lists, by their `panelCommErrorStatus`. */
class TroubleFilter extends ListFilter<{ serialNumber: number }> {
  clearData(): void {
    this.replace([]);
  }

  initialize(entries: { serialNumber: number }[]): void {
    this.replace(entries);
    this.takeSnapshot();
  }

  /**
   * Entries with the serial numbers 3 and 6 give "3,6".
   */
  serialize(): { statusFilter: string } {
    return { statusFilter: this.entries.map(({ serialNumber }) => serialNumber).join(",") };
  }
}

export const troubleFilter = forHub(new TroubleFilter());
