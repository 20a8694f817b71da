import type { codes } from "@/codes";
import type { ServiceModeInfo } from "@/wire/hubs";

export type ServiceRequest = keyof typeof codes.serviceModeStatus;

interface Situation {
  held: ServiceModeInfo | undefined;
  news: ServiceModeInfo;
  /** What the user has requested and no poll has shown yet. */
  asked: ReadonlySet<ServiceRequest>;
  /** Whether the hub is disarmed and online. Otherwise it leaves the service mode by itself. */
  isDisarmedOnline: boolean;
  /** Whether the page about the service mode is open. */
  isShown: boolean;
}

export interface Effects {
  toast?: "serviceModeStarted" | "serviceModeEnded" | "serviceModeExtended";
  /** Where to go if one of the pages about the mode is open. */
  goTo?: "#serviceMode" | "#dashboard";
  /** Requests whose result this poll shows. */
  fulfilled?: readonly ServiceRequest[];
}

/**
 * Returns what the app does after a poll. A toast appears for what the user has requested, and when
 * the mode has ended because the hub was armed or went offline.
 */
export function followServiceMode(situation: Situation): Effects {
  const { held, news, asked, isDisarmedOnline, isShown } = situation;
  if (!held) return {};
  if (held.isServiceMode && !news.isServiceMode) {
    if (asked.has("End") || !isDisarmedOnline) {
      return { toast: "serviceModeEnded", goTo: "#dashboard", fulfilled: ["End"] };
    }
    return isShown ? { goTo: "#dashboard" } : {};
  }
  // Clears both requests, since one to extend may have been sent again as "Start".
  const fulfilled = ["Start", "Extend"] as const;
  const isStarted = !held.isServiceMode && news.isServiceMode;
  const isMoved = endOf(news) !== endOf(held);
  if (asked.has("Start") && (isStarted || isMoved)) {
    return { toast: "serviceModeStarted", goTo: "#serviceMode", fulfilled };
  }
  return asked.has("Extend") && isMoved ? { toast: "serviceModeExtended", fulfilled } : {};
}

function endOf({ serviceModeEndTime }: ServiceModeInfo): number | undefined {
  return serviceModeEndTime ? Date.parse(serviceModeEndTime) : undefined;
}
