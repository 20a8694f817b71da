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

/** The end of the period that the user chose in the settings; none when it can't be read. */
function readEnd(): number | undefined {
  try {
    return JSON.parse(storage.get(periodKey) ?? "{}").endTime;
  } catch {
    return undefined;
  }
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
  const end = enabled ? readEnd() : undefined;
  if (!enabled) storage.remove(periodKey);
  clearTimeout(timer);
  if (end) timer = setTimeout(endPeriod, end - Date.now());
  isEnabled = enabled;
  zolnative.setDebugLogging(enabled);
  PubSubService.publish("logs:enable", enabled);
}

/** Takes up the period that an earlier run began. */
export function checkLogsStatusOnLogin(): void {
  const end = readEnd();
  if (!end || isEnabled) return;
  if (end > Date.now()) zolLogsSetEnabled(true);
  else endPeriod();
}
