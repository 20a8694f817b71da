import { troubleFilter } from "@/services/info_center/trouble_filter";
import { forHub } from "@/services/session/lifetime";
import { DeviceFilter } from "./device_filter";

const filters = {
  history: forHub(new DeviceFilter()),
  /** Of the clip gallery. */
  videos: forHub(new DeviceFilter()),
  controlerrors: troubleFilter,
};

type EventFilterName = "history" | "videos";

let active: EventFilterName = "history";

/** The filters for the lists of events, clips and troubles. */
export const filtersService = {
  get: <Name extends keyof typeof filters>(name: Name) => filters[name],

  /** Returns the filter whose days the date picker changes. */
  getActiveFilter: (): DeviceFilter => filters[active],
  getActiveFilterName: () => active,

  setActiveFilter(name: EventFilterName): void {
    active = name;
  },
};
