/*
 * Adds to the general event list the history's own filter and the default kinds of events.
 */
import { getDefaultEventTypeList } from "@/codes/lookups/history_events";
import { forHub } from "@/services/session/lifetime";
import { EventList } from "./event_list";
import { filtersService } from "./filters_service";

class EventsManager extends EventList {
  protected override eventFilter = filtersService.get("history");
  /**
   * Set only after the base constructor, which therefore mustn't call `conditions`.
   */
  readonly #eventTypeList = getDefaultEventTypeList();

  protected override conditions() {
    return { eventTypeList: this.#eventTypeList };
  }
}

/** The hub's history. */
export const eventsManager = forHub(new EventsManager());
