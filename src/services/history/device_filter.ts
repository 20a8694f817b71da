import Backbone from "backbone";
import { addDays, type DateInput, getDateInput } from "@/lib/dates";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { hubToday } from "@/services/hub/hub_clock";
import type { Id } from "@/wire/reply";
import { ListFilter } from "./list_filter";

/**
 * Days of the hub's clock as "YYYY-MM-DD". If the user hasn't chosen a last day, it is today. The
 * first day is then 30 days before the last.
 */
interface DateRange {
  fromDate?: string;
  toDate?: string;
}

export const getMonthBefore = (day: string) => addDays(day, -30);

const fill = ({
  toDate = hubToday(),
  fromDate = getMonthBefore(toDate),
}: DateRange): Required<DateRange> => ({ fromDate, toDate });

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
  readonly dates = new Backbone.Model<DateRange>();
  #isEnabled = false;
  #keptDates: DateRange = {};

  /** The first or last day, as "YYYY-MM-DD" or in a pattern of `dateTimePatternTypes`. */
  getDate(field: keyof DateRange, pattern?: number): string {
    const day = fill(this.dates.attributes)[field];
    return pattern === undefined ? day : getFormattedDateTimeByPattern(day, pattern);
  }

  /** Sets the first day. Without a value, the choice is removed. */
  setFromDate(value?: DateInput): void {
    this.#setDates({ ...this.dates.attributes, fromDate: toDay(value) });
  }

  /** Sets the last day. Today isn't kept as a choice, so that tomorrow's events aren't left out. */
  setToDate(value?: DateInput): void {
    const day = toDay(value);
    this.#setDates({ ...this.dates.attributes, toDate: day === hubToday() ? undefined : day });
  }

  #setDates({ fromDate, toDate }: DateRange): void {
    this.dates.set({ fromDate, toDate });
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
    this.#setDates({});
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

  /** An accepted filter always leaves out what is older than its first day. */
  hasBeenModified = () => this.#isEnabled || this.accepted.length > 0;

  /**
   * Returns the conditions for a request. There are none until the filter is enabled, and changes
   * that haven't been accepted don't count. `toDate` is the day after the last one.
   */
  serialize(): EventConditions {
    if (!this.#isEnabled) return {};
    const { fromDate, toDate } = fill(this.#keptDates);
    const keys = this.accepted.flatMap(({ pkId }) => pkId ?? []);
    return {
      ...(keys.length > 0 && { deviceNameList: keys.join(",") }),
      fromDate,
      toDate: addDays(toDate, 1),
    };
  }
}
