import { PubSubService } from "@/base/bus";
import { storage } from "@/platform/storage";
import { zolnative } from "@/platform/zol_native";

declare module "@/base/bus" {
  interface Topics {
    /** Whether it went on or off. */
    "logs:enable": boolean;
    "logs:timeEnded": undefined;
  }
}

const periodKey = "loggingTime";

let isEnabled = false;
let timer: ReturnType<typeof setTimeout> | undefined;

interface Period {
  endTime: number;
  /** Minutes. */
  duration: number;
}

/** What the user chose in the settings. One that can't be read would never end. */
export function readLoggingPeriod(): Partial<Period> {
  try {
    return JSON.parse(storage.get(periodKey) ?? "{}") ?? {};
  } catch {
    zolLogsSetEnabled(false);
    return {};
  }
}

/** Logs for so many minutes from now on. */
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

/** Switches the debug log, until its period has passed. */
export function zolLogsSetEnabled(enabled: boolean): void {
  const end = enabled ? readLoggingPeriod().endTime : undefined;
  if (!enabled) storage.remove(periodKey);
  clearTimeout(timer);
  if (end) timer = setTimeout(endPeriod, end - Date.now());
  isEnabled = enabled;
  zolnative.setDebugLogging(enabled);
  PubSubService.publish("logs:enable", enabled);
}

/** Takes up the period that an earlier run began. */
export function checkLogsStatusOnLogin(): void {
  const end = readLoggingPeriod().endTime;
  if (!end || isEnabled) return;
  if (end > Date.now()) zolLogsSetEnabled(true);
  else endPeriod();
}
