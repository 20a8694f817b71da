import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { type AnalyticsEvent, analytics } from "./analytics";

analytics.start();

test.each<[AnalyticsEvent, unknown[]]>([
  [
    { type: "pageView", hash: "#controls/12/c3" },
    ["config", expect.anything(), expect.objectContaining({ page_path: "/controls/id/id" })],
  ],
  [
    { type: "action", category: "arming", action: "arm", value: 2 },
    ["event", "arm", { event_category: "arming", event_label: "arm", value: 2 }],
  ],
  [
    { type: "action", category: "arming", action: "arm", value: 2, non_interaction: true },
    ["event", "arm", { event_category: "arming", event_label: "arm", non_interaction: true }],
  ],
  [
    { type: "exception", description: "broken", fatal: false },
    ["event", "exception", { description: "broken", fatal: false }],
  ],
])("%o", (event, command) => {
  const gtag = vi.fn();
  vi.stubGlobal("gtag", gtag);
  PubSubService.publish("googleAnalyticsEvent", event);
  expect(gtag).toHaveBeenCalledExactlyOnceWith(...command);
});
