import Backbone from "backbone";
import { addDays, type DateInput, getDateInput } from "@/lib/dates";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { hubToday } from "@/services/hub/hub_clock";
import type { Id } from "@/wire/reply";
import { ListFilter } from "./list_filter";

/** Days of the hub's clock as "YYYY-MM-DD". */
interface DateRange {
  fromDate?: string;
  toDate?: string;
}

/** The conditions that a filter adds to the request for events. */
interface EventConditions extends DateRange {
  deviceNameList?: string;
}

/** A device as the switch on the filter's screen passes it. */
interface FilteredDevice {
  serialNumber: string;
  id?: number;
  type?: number;
  pkId?: Id;
}

/** Returns the day of a value. A text isn't parsed, so that no time zone can shift its day. */
function toDay(value: DateInput | undefined): string | undefined {
  if (value === undefined || value === null || value === "") return undefined;
  return typeof value === "string" ? value.slice(0, 10) : getDateInput(new Date(value));
}

/**
 * Filters a list of events by devices and days. In the history, the plan decides whether the
 * entries are the devices to show or those to leave out. `dates` triggers "change".
 */
export class DeviceFilter extends ListFilter<FilteredDevice> {
  readonly dates = new Backbone.Model<DateRange>({ toDate: hubToday() });
  #isEnabled = false;
  #keptDates: DateRange = { toDate: hubToday() };

  /** The stored day, or the same day written in a pattern of `dateTimePatternTypes`. */
  getDate(field: keyof DateRange, pattern?: number): string | undefined {
    const day = this.dates.get(field);
    return day && pattern !== undefined ? getFormattedDateTimeByPattern(day, pattern) : day;
  }

  /** Sets the first day. Without a value, it is removed. */
  setFromDate(value?: DateInput): void {
    this.#setDates({ ...this.dates.attributes, fromDate: toDay(value) });
  }

  setToDate(value?: DateInput): void {
    this.#setDates({ ...this.dates.attributes, toDate: toDay(value) });
  }

  #setDates({ fromDate, toDate }: DateRange): void {
    this.dates.set({ fromDate, toDate });
  }

  /**
   * Sets the days that the user hasn't chosen: today as the last day, and 30 days before the last
   * as the first.
   */
  fillDates(): void {
    const toDate = this.getDate("toDate") ?? hubToday();
    const fromDate = this.getDate("fromDate") ?? getMonthBefore(toDate);
    this.#setDates({ fromDate, toDate });
  }

  isFilterEnabled = () => this.#isEnabled;

  /** Applies the filter to all requests from now on. */
  setFilterEnabled(): void {
    this.#isEnabled = true;
  }

  clearData(): void {
    this.clearFilter();
  }

  clearFilter(): void {
    this.#isEnabled = false;
    this.#setDates({ toDate: hubToday() });
    this.replace([]);
    this.takeSnapshot();
  }

  override takeSnapshot(): void {
    super.takeSnapshot();
    this.#keptDates = { ...this.dates.attributes };
  }

  override restoreSnapshot(): void {
    this.restoreDates();
    super.restoreSnapshot();
  }

  restoreDates(): void {
    this.#setDates(this.#keptDates);
  }

  hasBeenModified(): boolean {
    const { fromDate, toDate } = this.#keptDates;
    return this.accepted.length > 0 || fromDate !== undefined || toDate !== hubToday();
  }

  /**
   * Returns the conditions for a request. There are none until the filter is enabled, and changes
   * that haven't been accepted don't count. `toDate` is the day after the last one.
   */
  serialize(): EventConditions {
    this.fillDates();
    if (!this.#isEnabled) return {};
    const { toDate = hubToday(), fromDate = getMonthBefore(toDate) } = this.#keptDates;
    const keys = this.accepted.flatMap(({ pkId }) => pkId ?? []);
    return {
      ...(keys.length > 0 && { deviceNameList: keys.join(",") }),
      fromDate,
      toDate: addDays(toDate, 1),
    };
  }
}

const getMonthBefore = (day: string) => addDays(day, -30);
