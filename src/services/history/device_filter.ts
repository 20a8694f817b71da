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

/** What an event request takes over from a filter. */
interface EventConditions extends DateRange {
  deviceNameList?: string;
}

/** A device as its switch hands it over. */
interface FilteredDevice {
  serialNumber: string;
  id?: number;
  type?: number;
  pkId?: Id;
}

/** A text keeps its day in every time zone. */
function toDay(value: DateInput | undefined): string | undefined {
  if (value === undefined || value === null || value === "") return undefined;
  return typeof value === "string" ? value.slice(0, 10) : getDateInput(new Date(value));
}

/** The devices and days of a list of events. The days raise "change". */
export class DeviceFilter extends ListFilter<FilteredDevice> {
  readonly dates = new Backbone.Model<DateRange>({ toDate: hubToday() });
  #isEnabled = false;
  #keptDates: DateRange = { toDate: hubToday() };

  /** The stored day, or the same day written in a pattern of `dateTimePatternTypes`. */
  getDate(field: keyof DateRange, pattern?: number): string | undefined {
    const day = this.dates.get(field);
    return day && pattern !== undefined ? getFormattedDateTimeByPattern(day, pattern) : day;
  }

  /** Without a value there is no first day any more. */
  setFromDate(value?: DateInput): void {
    this.#setDates({ ...this.dates.attributes, fromDate: toDay(value) });
  }

  setToDate(value?: DateInput): void {
    this.#setDates({ ...this.dates.attributes, toDate: toDay(value) });
  }

  #setDates({ fromDate, toDate }: DateRange): void {
    this.dates.set({ fromDate, toDate });
  }

  /** The days that are shown where none are chosen: a month back from the last one. */
  fillDates(): void {
    const toDate = this.getDate("toDate") ?? hubToday();
    const fromDate = this.getDate("fromDate") ?? getMonthBefore(toDate);
    this.#setDates({ fromDate, toDate });
  }

  isFilterEnabled = () => this.#isEnabled;

  /** From now on the requests follow the filter. */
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
    return this.entries.length > 0 || fromDate !== undefined || toDate !== hubToday();
  }

  /** A filter that nobody has accepted asks for nothing. The request names the day after the last. */
  serialize(): EventConditions {
    this.fillDates();
    if (!this.#isEnabled) return {};
    const { fromDate, toDate = hubToday() } = this.dates.attributes;
    const keys = this.entries.flatMap(({ pkId }) => pkId ?? []);
    return {
      ...(keys.length > 0 && { deviceNameList: keys.join(",") }),
      fromDate,
      toDate: addDays(toDate, 1),
    };
  }
}

const getMonthBefore = (day: string) => addDays(day, -30);
