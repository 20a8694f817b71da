/*
 * Checks that `listenToPage` publishes one page view per visit, using a real Backbone router whose
 * empty address redirects to the dashboard.
 */
import Backbone from "backbone";
import { expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { listenToPage } from "./app";

// The redirect navigates inside a route handler, so "route" fires twice while the hash is already
// `#dashboard`.
test("each visit to a screen is counted once, even if another address has led there", () => {
  const counted: unknown[] = [];
  PubSubService.subscribe("googleAnalyticsEvent", (event) => counted.push(event));
  const goTo = (address: string) => Backbone.history.navigate(address, { trigger: true });
  new Backbone.Router({ routes: { "": () => goTo("dashboard"), dashboard() {}, users() {} } });
  listenToPage();
  Backbone.history.start();
  goTo("users");
  goTo("dashboard");
  expect(counted).toEqual(
    ["#dashboard", "#users", "#dashboard"].map((hash) => ({ type: "pageView", hash })),
  );
});
