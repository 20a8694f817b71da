/*
 * Shows date fields in one of two modes and acts on them when the user accepts. With a date in the
 * route's parameters it offers a single day and leads to the gallery of that day, leaving the
 * filter alone. Otherwise it edits the first and last day of the filter that is active when the
 * view is built, so that filter must be set beforehand. Accepting checks the range by the hub's
 * day before writing it, and cancelling restores the filter's dates.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup, ViewOptions } from "@/base/view";
import { editFilter } from "@/common/events/filter_edit";
import { DatetimeView } from "@/common/forms/datetime_view";
import { button, field, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Params } from "@/lib/screen_router";
import { dateFromString, getDateInput } from "@/lib/util";
import { getMonthBefore } from "@/services/history/device_filter";
import { filtersService } from "@/services/history/filters_service";
import { hubToday } from "@/services/hub/hub_clock";
import { navigationState } from "@/services/navigation/navigation_state";

interface Options extends ViewOptions {
  params?: Params;
  /** Whether the days are chosen for video clips. "OK" then opens the list of clips. */
  isGallery?: boolean;
}

const start = "filter_start_date";
const end = "filter_end_date";
const oneDay = "filter_one_day";

/** Chooses the days of the active filter, or one day whose recordings on an SD card are shown. */
export default class Datepicker extends DatetimeView<Options> {
  readonly #filter = filtersService.getActiveFilter();
  /**
   * Kept from the opening, so that #saveDate can recognise a last day that stood for today even if
   * midnight has passed since.
   */
  readonly #today = hubToday();
  /**
   * With the filter "history" active this is "history/filters", the address that this screen goes
   * up to.
   */
  readonly #filterAddress = `${filtersService.getActiveFilterName()}/filters`;

  constructor(options: Options) {
    super(options);
    // The single day has nothing to do with the filter, so there is nothing to edit or to redraw
    // for.
    if (this.#isOneDay()) return;
    editFilter(this, this.#filter);
    this.listenTo(this.#filter.dates, "change", this.render);
  }

  #isOneDay = () => this.options.params?.date !== undefined;

  /**
   * Swaps the handler for date taps only if the base view has one; otherwise its events pass
   * through unchanged.
   */
  override events() {
    const events = super.events();
    if (!events["click .type-date"]) return events;
    const pick = (tap: Event) => void this.showDatepicker(tap, this.#avoidForwardDateThanNow);
    return { ...events, "click .type-date": pick };
  }

  override template(): Markup {
    const { filter, cancel, accept } = texts.datepicker;
    return html`<div class="stack">
      <h2 class="date-heading">${icon("week")}${filter}</h2>
      ${this.#fields()}
      <div class="btn-container-bottom">
        ${button(cancel, { kind: "secondary", onTap: () => this.#cancel() })}
        ${button(accept, { onTap: () => this.#accept() })}
      </div>
    </div>`;
  }

  #fields(): Markup {
    const { start: from, end: to } = texts.datepicker;
    const type = "date";
    if (this.#isOneDay()) {
      // The parameter holds milliseconds, the same form that #showDay writes into the address.
      const value = getDateInput(new Date(Number(this.options.params?.date)));
      return html`${field({ name: oneDay, type, label: texts.date, value })}`;
    }
    return html`${field({ name: start, type, label: from, value: this.#filter.getDate("fromDate") })}
    ${field({ name: end, type, label: to, value: this.#filter.getDate("toDate") })}`;
  }

  /**
   * A field that isn't on the screen reads as empty, just like one without a value.
   */
  #valueOf = (id: string) => this.find<HTMLInputElement>(`#${id}`)?.value ?? "";

  #avoidForwardDateThanNow = (tap: Event, picked: Date): void => {
    if (Number.isNaN(picked.getTime())) return;
    // The input directly follows the tapped element, so its id tells which of the two days is
    // being picked.
    const isStart = (tap.target as Element).nextElementSibling?.id === start;
    if (isStart && picked > dateFromString(this.#valueOf(end), "00:00")) {
      const message = texts.datepicker.startDateForwardThanEndDate;
      showMessage({ title: getText("popupErrorTitle"), message, button: texts.popupClose });
    }
    this.setDate(tap, picked);
  };

  #accept(): void {
    if (this.#isOneDay()) this.#showDay();
    else this.#saveDate();
  }

  #showDay(): void {
    const day = this.#valueOf(oneDay);
    if (!day) return;
    // For recordings on an SD card the phone's date counts, not the hub's.
    if (day > getDateInput(new Date())) {
      tellWrongRange(texts.errors.datePickerOneDayMsg);
      return;
    }
    // Removes this screen and the gallery of the other day from the way back.
    const { id } = this.options.params ?? {};
    // Both routes are removed before the new hash is set, because afterwards location.hash would
    // name the new gallery instead of this screen.
    navigationState.popRoute(location.hash.slice(1));
    navigationState.popRoute(navigationState.getLastPage() ?? "");
    location.hash = `#gallery/${id}/${dateFromString(day, "00:00").getTime()}`;
  }

  #saveDate(): void {
    const filter = this.#filter;
    const from = this.#valueOf(start);
    // An emptied last day falls back to the one the filter holds.
    const to = this.#valueOf(end) || filter.getDate("toDate");
    // What was today when the picker opened still means today after midnight.
    const lastDay = to === this.#today ? hubToday() : to;
    const mistake = findMistake(from, lastDay);
    if (mistake) {
      tellWrongRange(mistake);
      return;
    }
    filter.setToDate(lastDay);
    // A first day exactly one month before the last is stored as undefined, so it keeps following
    // the last day. The comparison uses the day shown in the field, not lastDay: 2026-04-04 to
    // 2026-05-04, left untouched past midnight, still counts as the default, and the filter then
    // gives 2026-04-05.
    filter.setFromDate(from === getMonthBefore(to) ? undefined : from);
    // Outside the gallery the filter isn't enabled here; the user just goes up to the filter's own
    // screen.
    if (!this.options.isGallery) {
      navigationState.goUp(this.#filterAddress);
      return;
    }
    filter.takeSnapshot();
    filter.setFilterEnabled();
    location.hash = `#gallery/${this.options.params?.id}`;
  }

  /**
   * The filter outlives this view, so its dates are restored before leaving. The single day never
   * changed it and only needs the way back.
   */
  #cancel(): void {
    if (this.#isOneDay()) {
      PubSubService.publish("routeBack");
      return;
    }
    this.#filter.restoreDates();
    navigationState.goUp(this.options.isGallery ? "videos" : this.#filterAddress);
  }
}

function findMistake(from: string, to: string): string | undefined {
  const today = hubToday();
  // Days are texts like "2026-05-04", whose alphabetical order is also their order in time. The
  // future is checked first, and equal days pass as a range of one day.
  if (from > today || to > today) return texts.errors.datePickerStartEndMsg;
  return from > to ? texts.errors.datePickerEndDateLaterMsg : undefined;
}

function tellWrongRange(message: string): void {
  showMessage({ title: texts.datepicker.wrongDateRange, message, button: texts.popupClose });
}
