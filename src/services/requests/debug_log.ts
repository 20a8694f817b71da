import { PubSubService } from "@/base/bus";
import { storage } from "@/platform/storage";
import { zolnative } from "@/platform/zol_native";

declare module "@/base/bus" {
  interface Topics {
    /** Whether the log is now on. */
    "logs:enable": boolean;
    "logs:timeEnded": undefined;
  }
}

const periodKey = "loggingTime";

let isEnabled = false;
let timer: ReturnType<typeof setTimeout> | undefined;

interface Period {
  endTime: number;
  /** In minutes. */
  duration: number;
}

/**
 * Returns the period that the user chose in the settings. If it can't be read, the log is switched
 * off, since it would never end.
 */
export function readLoggingPeriod(): Partial<Period> {
  try {
    return JSON.parse(storage.get(periodKey) ?? "{}") ?? {};
  } catch {
    zolLogsSetEnabled(false);
    return {};
  }
}

/** Switches the log on for a number of minutes. */
export function startLogging(duration: number): void {
  const period: Period = { endTime: Date.now() + duration * 60_000, duration };
  storage.set(periodKey, JSON.stringify(period));
  zolLogsSetEnabled(true);
}

function endPeriod(): void {
  zolLogsSetEnabled(false);
  PubSubService.publish("logs:timeEnded");
}

export function zolLogsIsEnabled(): boolean {
  return isEnabled;
}

/** Switches the debug log on or off. It ends by itself when the chosen period is over. */
export function zolLogsSetEnabled(enabled: boolean): void {
  const end = enabled ? readLoggingPeriod().endTime : undefined;
  if (!enabled) storage.remove(periodKey);
  clearTimeout(timer);
  if (end) timer = setTimeout(endPeriod, end - Date.now());
  isEnabled = enabled;
  zolnative.setDebugLogging(enabled);
  PubSubService.publish("logs:enable", enabled);
}

/**
 * Continues a period that began before the app was restarted, or ends it if its time is over. Also
 * sets the timer anew, which may have stood still while the phone slept.
 */
export function checkLogsStatusOnLogin(): void {
  const end = readLoggingPeriod().endTime;
  if (!end) return;
  if (end > Date.now()) zolLogsSetEnabled(true);
  else endPeriod();
}
