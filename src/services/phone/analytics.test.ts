import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { type AnalyticsEvent, analytics } from "./analytics";

analytics.start();

test.each<[string, AnalyticsEvent, unknown[]]>([
  [
    "the analytics service gets a page view without the ids in the page's address",
    { type: "pageView", hash: "#controls/12/c3" },
    ["config", expect.anything(), expect.objectContaining({ page_path: "/controls/id/id" })],
  ],
  [
    "the analytics service gets an action of the user with its value",
    { type: "action", category: "arming", action: "arm", value: 2 },
    ["event", "arm", { event_category: "arming", event_label: "arm", value: 2 }],
  ],
  [
    "the analytics service gets no value with an action that the app took by itself",
    { type: "action", category: "arming", action: "arm", value: 2, non_interaction: true },
    ["event", "arm", { event_category: "arming", event_label: "arm", non_interaction: true }],
  ],
  [
    "the analytics service gets an exception with its description",
    { type: "exception", description: "broken", fatal: false },
    ["event", "exception", { description: "broken", fatal: false }],
  ],
])("%s", (_title, event, command) => {
  const gtag = vi.fn();
  vi.stubGlobal("gtag", gtag);
  PubSubService.publish("googleAnalyticsEvent", event);
  expect(gtag).toHaveBeenCalledExactlyOnceWith(...command);
});
