/*
 * Offers a fixed list of periods for the debug log, marks the current one and switches the log
 * according to the user's choice.
 */
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { readLoggingPeriod, startLogging, zolLogsSetEnabled } from "@/services/requests/debug_log";

/**
 * The periods are in minutes: a day is 24 * 60 = 1440, and the longest choice, a week, is 10080.
 * Zero stands for a log that is off.
 */
const none = 0;
const hour = 60;
const day = 24 * hour;

/** The choice of how long the debug log stays on. */
export default class LogsTimeSelect extends ChoiceScreen<number> {
  override intro() {
    return texts.settings.logsTimeSelectDescription;
  }

  override choices(): Choice<number>[] {
    const { logsTimeHour, logsTimeHours, logsTimeDay, logsTimeDays, logsTimeWeek } = texts.settings;
    return [
      { value: none, label: texts.settings.none },
      { value: hour, label: `1 ${logsTimeHour}` },
      { value: 3 * hour, label: `3 ${logsTimeHours}` },
      { value: 12 * hour, label: `12 ${logsTimeHours}` },
      { value: day, label: `1 ${logsTimeDay}` },
      { value: 3 * day, label: `3 ${logsTimeDays}` },
      { value: 7 * day, label: `1 ${logsTimeWeek}` },
    ];
  }

  /**
   * If no duration is stored, the choice for "none" is the marked one.
   */
  override chosen(): number {
    return readLoggingPeriod().duration ?? none;
  }

  override choose(minutes: number): void {
    console.log(`Logging switched ${minutes === none ? "off" : "on"} by hand`);
    // Zero isn't a period to start, so it switches the log off and doesn't reach startLogging.
    if (minutes === none) zolLogsSetEnabled(false);
    else startLogging(minutes);
  }
}
