/*
 * Maps the info center's address and that of its filters to screens whose code is imported on
 * demand.
 */
import { type Addresses, screen } from "@/modules/main/screen";

export const infoCenterAddresses: Addresses = {
  controlerrors: screen({
    load: () => import("./info_center"),
    title: "systemInformation",
  }),
  "controlerrors/filters": screen({
    load: () => import("./controlerrors_filter"),
    title: "notificationsFilters",
    animation: "fade",
  }),
};
