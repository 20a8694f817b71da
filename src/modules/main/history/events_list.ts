/*
 * Lists the visible events of the shared eventsManager under headings for their days and opens
 * clips from the rows. A "sync" or "reset" of the manager asks for a new drawing, and drawing goes
 * through redrawInPlace. When shown, the view first returns to its kept place, then has the
 * manager keep the events current.
 */
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { eventListState } from "@/common/events/event_list_state";
import {
  type ClipListOptions,
  openClip,
  redrawInPlace,
  returnToPlace,
} from "@/common/events/kept_place";
import { button } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { tellMissingRight } from "@/modules/main/video/video_utils";
import { eventsManager } from "@/services/history/events_manager";
import { filtersService } from "@/services/history/filters_service";
import type { HistoryEvent } from "@/services/history/history_event";
import { reportAction } from "@/services/phone/analytics";
import { userManager } from "@/services/users/user_manager";
import { eventView } from "./event_view";

/** What has happened in the house. */
export default class EventsList extends View<ClipListOptions> {
  constructor(options: ClipListOptions) {
    super(options);
    this.listenTo(eventsManager, "sync reset", this.renderSoon);
  }

  override onShow(): void {
    returnToPlace(this, eventsManager);
    eventsManager.keepCurrent(this);
    // Not awaited, because the list is already on the screen and the listener from the constructor
    // redraws it when the manager reports new events.
    if (this.options.isReturn) void eventsManager.recoverData({ isQuiet: true });
  }

  /**
   * The real drawing runs inside the callback, which lets redrawInPlace work around it. Overriding
   * render covers direct calls as well as those from the listener.
   */
  override render(): this {
    redrawInPlace(this, () => super.render());
    return this;
  }

  override template(): Markup {
    const isFiltered = filtersService.get("history").hasBeenModified();
    // The headings compare neighbours in this filtered list, so a hidden event between two of the
    // same day doesn't cause a second heading. The first row has no neighbour above, so its date
    // gets a heading.
    const events = eventsManager.filter((event) => event.get("visible") === true);
    return html`<div class="stack">
      ${button(texts.mainEvenListFilters, {
        href: "#history/filters",
        kind: "secondary",
        wide: true,
        class: isFiltered ? "ico-filters" : undefined,
        icon: isFiltered ? "filter" : undefined,
      })}
      ${eventListState(eventsManager, {
        events,
        row: (event, index) => {
          const day = event.get("dateOnly");
          const isFirst = day !== events[index - 1]?.get("dateOnly");
          return html`${isFirst ? html`<h2 class="event-day">${day}</h2>` : nothing}
          ${eventView(event, () => this.#play(event))}`;
        },
        label: texts.history,
        // "No events found" would be wrong if there are events, but only of kinds that aren't
        // shown.
        notice: eventsManager.length > 0 ? undefined : texts.noEventsFound,
        icon: "history",
      })}
    </div>`;
  }

  /**
   * The right is checked at the tap, since the button can be tapped without it. A refused tap gets
   * an explanation and isn't reported as a played clip.
   */
  #play(event: HistoryEvent): void {
    if (!userManager.canCurrentUserSeeComfortVideo()) {
      tellMissingRight("video-recorded");
      return;
    }
    openClip(this, eventsManager, event.get("ImageGroupId"));
    reportAction("history_playRecordedVideoIPD");
  }
}
