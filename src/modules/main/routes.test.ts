/*
 * Registers the whole route table with a real router and checks which name and parameters an
 * address leads to. The handlers only record their call in a shared variable, so no screen is
 * loaded. The cases concentrate on addresses that fit several patterns, where the order of the
 * table decides.
 */
import Backbone from "backbone";
import { expect, test } from "vitest";
import { type Params, ScreenRouter } from "@/lib/screen_router";
import { routes } from "./routes";

const router = new ScreenRouter();
let shown: [name: string, params: Params] | undefined;
// Backbone tries the route that was added last before the others. Adding the table from its end
// therefore makes its first matching pattern win.
for (const [pattern, name] of [...routes].reverse()) {
  router.addRoute(pattern, name, ({ params }) => {
    shown = [name, params];
  });
}
// A silent start doesn't run a route for the current address, so nothing is recorded before the
// first test opens one.
Backbone.history.start({ silent: true });

function open(address: string) {
  // Cleared first, so that an address without a route gives undefined instead of the result of the
  // call before.
  shown = undefined;
  Backbone.history.loadUrl(address);
  return shown;
}

test("the first pattern that matches wins", () => {
  // For instance, "rules/7/actions/devices/c12" also fits the general pattern that gives "c3" its
  // filter, but has to reach its own name. The last case has a broken percent sequence, which must
  // arrive undecoded instead of throwing.
  const cases: [address: string, name: string, params: Params][] = [
    ["", "loadDashboard", {}],
    ["rules/create", "createRule", {}],
    ["rules/7", "ruleDetails", { id: "7" }],
    ["rules/7/triggers/select", "selectRuleTrigger", { id: "7" }],
    ["rules/7/triggers/schedule", "ruleSelectTrigger", { id: "7", section: "schedule" }],
    ["rules/7/actions/devices/c12", "ruleSendMessageAction", { id: "7" }],
    ["rules/7/actions/devices/c14", "rulePhoneAlarmAction", { id: "7" }],
    ["rules/7/actions/devices/c19", "ruleStartAllSirensAction", { id: "7" }],
    ["rules/7/actions/devices/c3", "ruleSelectDeviceAction", { id: "7", filter: "c3" }],
    ["rules/7/actions/devices/c8/12", "ruleIPDCameraAction", { id: "7", deviceid: "12" }],
    [
      "rules/7/actions/2/devices/c4/40/116",
      "ruleConfigDeviceAction",
      { id: "7", at: "2", filter: "c4", deviceid: "40", deviceType: "116" },
    ],
    [
      "rules/7/actions/devices/c15/40/116/3",
      "ruleConfigDeviceActionLEDBulb",
      { id: "7", filter: "c15", pkId: "40", deviceType: "116", deviceid: "3" },
    ],
    ["videos", "videos", { section: undefined }],
    ["videos/filters", "videosFilter", {}],
    ["videos/gallery", "videos", { section: "gallery" }],
    // A back link may begin with a slash.
    ["/videos/cameras", "videos", { section: "cameras" }],
    ["controls&noAnim", "controls", { option: "noAnim" }],
    ["tagList&5", "tagListView", { userId: "5" }],
    ["tagList/5", "deviceView", { id: "5" }],
    ["controls/device/Front%20door", "deviceView", { id: "Front door" }],
    ["controls/device/%E0%A4%A", "deviceView", { id: "%E0%A4%A" }],
  ];
  for (const [address, name, params] of cases) {
    expect(open(address), address).toEqual([name, params]);
  }
});

test("an unknown address leads nowhere, and every known one is there once", () => {
  expect(open("nowhere/at/all")).toBeUndefined();
  expect(routes).toHaveLength(146);
  // A set drops duplicates, so a size equal to the table's length shows that no pattern occurs
  // twice. Adding or removing a route means changing both numbers.
  expect(new Set(routes.map(([pattern]) => pattern)).size).toBe(146);
});
