import type { codes } from "@/codes";
import type { ServiceModeInfo } from "@/wire/hubs";

export type ServiceRequest = keyof typeof codes.serviceModeStatus;

interface Situation {
  held: ServiceModeInfo | undefined;
  news: ServiceModeInfo;
  /** What the user has asked for and no poll has shown yet. */
  asked: ReadonlySet<ServiceRequest>;
  /** Armed and offline hubs leave the service mode by themselves. */
  isDisarmedOnline: boolean;
  /** The page that shows the service mode is open. */
  isShown: boolean;
}

export interface Effects {
  toast?: "serviceModeStarted" | "serviceModeEnded" | "serviceModeExtended";
  goTo?: "#serviceMode" | "#dashboard";
  /** Requests that have come true. */
  fulfilled?: readonly ServiceRequest[];
}

/** What a poll's service mode means for the user, who hears of what he has asked for. */
export function followServiceMode(situation: Situation): Effects {
  const { held, news, asked, isDisarmedOnline, isShown } = situation;
  if (!held) return {};
  if (held.isServiceMode && !news.isServiceMode) {
    if (asked.has("End") || !isDisarmedOnline) {
      return { toast: "serviceModeEnded", goTo: "#dashboard", fulfilled: ["End"] };
    }
    return isShown ? { goTo: "#dashboard" } : {};
  }
  // An extension that came too late has become a start.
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
