/*
 * Offers the records of `timeZonesManager` as choices: `load` has the manager recover its data,
 * and `choices` reads whatever the manager holds at that moment.
 */
import { emptyList } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { timeZonesManager } from "@/services/registration/time_zones_manager";
import type { TimeZone } from "@/wire/registration";
import { type Choice, ChoiceScreen } from "./choice_screen";

/** The time zones of the country that was set in `timeZonesManager`. */
export abstract class TimeZoneChoice<
  Options extends ScreenOptions = ScreenOptions,
> extends ChoiceScreen<TimeZone, Options> {
  override load = () => timeZonesManager.recoverData();

  override empty = () => emptyList({ icon: "info", title: texts.ftrEmptyTimeZoneList });

  override choices(): Choice<TimeZone>[] | undefined {
    // Stays undefined while the manager has no list, which is different from an empty one.
    return timeZonesManager.TimeZones?.map((value) => ({ value, label: value.Name }));
  }
}
