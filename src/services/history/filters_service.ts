import { forHub } from "@/services/session/lifetime";
import { DeviceFilter } from "./device_filter";
import { ListFilter } from "./list_filter";

/** The communication troubles that the info center lists, by their `panelCommErrorStatus`. */
class TroubleFilter extends ListFilter<{ serialNumber: number }> {
  clearData(): void {
    this.replace([]);
  }

  initialize(entries: { serialNumber: number }[]): void {
    this.replace(entries);
    this.takeSnapshot();
  }

  serialize(): { statusFilter: string } {
    return { statusFilter: this.entries.map(({ serialNumber }) => serialNumber).join(",") };
  }
}

const filters = {
  history: forHub(new DeviceFilter()),
  /** Of the clip gallery. */
  videos: forHub(new DeviceFilter()),
  controlerrors: forHub(new TroubleFilter()),
};

type EventFilterName = "history" | "videos";

let active: EventFilterName = "history";

/** What the user wants to see in the lists of events and troubles. */
export const filtersService = {
  get: <Name extends keyof typeof filters>(name: Name) => filters[name],

  /** The one whose days the date picker changes. */
  getActiveFilter: (): DeviceFilter => filters[active],
  getActiveFilterName: () => active,

  setActiveFilter(name: EventFilterName): void {
    active = name;
  },
};
