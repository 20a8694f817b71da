/*
 * Ties the addresses around the history to their screens, whose modules come by dynamic import.
 * Apart from the plain date picker, the entries first make their own filter the active one. The
 * history's entry is a function because it may have to load events before it can return its
 * screen.
 */
import { isReturn } from "@/common/events/kept_place";
import { type Addresses, screen } from "@/modules/main/screen";
import { filtersService } from "@/services/history/filters_service";

/** The screen for choosing the days of video clips. */
const clipDatePicker = screen({
  load: () => import("./datepicker"),
  options: () => {
    // The picker takes the active filter when it is constructed, so the filter has to be set here,
    // before that.
    filtersService.setActiveFilter("videos");
    return { isGallery: true };
  },
  title: "filtersDatepicker",
  animation: "level",
});

export const historyAddresses: Addresses = {
  history: async ({ cameFrom, ended }) => {
    filtersService.setActiveFilter("history");
    const { eventsManager } = await import("@/services/history/events_manager");
    // The visit may have ended during the import. Stopping before recoverData spares the server a
    // request for a screen nobody sees.
    if (ended.aborted) return undefined;
    // After a clip was watched, the list loads quietly, so that the user finds the same place in it.
    const isKept = isReturn(cameFrom) && eventsManager.state === "received";
    // A return whose events aren't in the state "received" still loads with the spinner. Otherwise
    // the quiet load is left to the list's onShow.
    if (!isKept) await eventsManager.recoverData({ spinner: true });
    return screen({
      load: () => import("./events_list"),
      options: () => ({ isReturn: isReturn(cameFrom) }),
      title: "history",
      toplevel: true,
      animation: "level",
      force: true,
      reloadbutton: true,
    });
  },
  "history/filters": screen({
    load: () => import("./events_filter"),
    options: () => {
      filtersService.setActiveFilter("history");
      return {};
    },
    title: "historyFilters",
    animation: "level",
  }),
  datepicker: screen({
    load: () => import("./datepicker"),
    title: "filtersDatepicker",
    animation: "level",
  }),
  "datepicker/:id": { ...clipDatePicker, back: "videos" },
  "datepickerProvisionOneDay/:id/:date": clipDatePicker,
};
