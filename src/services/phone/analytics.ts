import { PubSubService } from "@/base/bus";
import { runtimeService } from "./runtime_service";

declare module "@/base/bus" {
  interface Topics {
    googleAnalyticsEvent: AnalyticsEvent;
  }
}

export type AnalyticsEvent =
  | { type: "pageView"; hash: string }
  | {
      type: "action";
      category: string;
      action: string;
      value?: number;
      non_interaction?: boolean;
    }
  | { type: "exception"; description: string; fatal: boolean };

type AnalyticsCommand =
  [command: "js", start: Date] | [command: "config" | "event", subject: string, fields: object];

declare global {
  /** Queues a command for the analytics service. It is there only if the build has its address. */
  var gtag: ((...command: AnalyticsCommand) => void) | undefined;
}

/** Returns the address without its ids: "#controls/12/c3" becomes "controls/id/id". */
function pagePath(hash: string): string {
  const segments = hash.slice(1).split("/");
  return segments
    .map((segment, index) => {
      if (!segment) return "";
      const name = /^\d+$|c\d/.test(segment) ? "id" : segment;
      return index < segments.length - 1 ? `${name}/` : name;
    })
    .join("");
}

function send(event: AnalyticsEvent): void {
  if (event.type === "pageView") {
    const path = pagePath(event.hash);
    globalThis.gtag?.("config", runtimeService.get("googleAnalyticsId") ?? "", {
      page_title: path,
      page_location: location.href,
      page_path: `/${path}`,
    });
  } else if (event.type === "action") {
    const { category, action, value, non_interaction } = event;
    globalThis.gtag?.("event", action, {
      event_category: category,
      event_label: action,
      ...(non_interaction ? { non_interaction } : value !== undefined && { value }),
    });
  } else if (event.type === "exception") {
    const { description, fatal } = event;
    globalThis.gtag?.("event", "exception", { description, fatal });
  }
}

/** Counts what the user does. The name begins with the area of the app: "menu_support". */
export function reportAction(action: `${string}_${string}`): void {
  const category = action.slice(0, action.indexOf("_"));
  PubSubService.publish("googleAnalyticsEvent", { type: "action", category, action });
}

export const analytics = {
  start(): void {
    PubSubService.subscribe("googleAnalyticsEvent", send);
  },
};
