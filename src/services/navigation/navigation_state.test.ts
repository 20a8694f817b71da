import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import type { OpenPopupMessage } from "@/base/vent";
import { type NavigationGuard, NavigationState } from "./navigation_state";

let state: NavigationState;
let asked: OpenPopupMessage | undefined;
PubSubService.subscribe("openPopup", (popup) => {
  asked = popup;
});

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  state = new NavigationState();
  asked = undefined;
});

const visit = (...fragments: string[]) => {
  for (const fragment of fragments) {
    location.hash = `#${fragment}`;
    state.routeChanged();
  }
};

test.each([
  [
    "each address stands once",
    ["controls", "history", "controls"],
    ["dashboard", "history", "controls"],
  ],
  ["the dashboard begins anew", ["controls", "dashboard"], ["dashboard"]],
  ["the empty address leaves no trace", ["controls", ""], ["dashboard", "controls"]],
])("back stack: %s", (_name, visited, stack) => {
  visit(...visited);
  expect(state.getRouteHistoryStack()).toEqual(stack);
});

test("going back leads to the page before and stops at the first", () => {
  visit("controls", "control/1");
  state.routeBack();
  expect(location.hash).toBe("#controls");
  state.routeChanged();
  state.popRoute("dashboard");
  state.routeBack();
  expect(location.hash).toBe("#controls");
});

test.each([
  [["zwaves", "zwaves/7", "zwave_ir_zxt120/settings/7"], "zwaves"],
  [["zwave_ir_zxt120/settings/7"], "dashboard"],
])("who has gone up from the last of %s comes back to %s", (visited, before) => {
  visit(...visited);
  state.goUp("zwaves/7");
  expect(location.hash).toBe("#zwaves/7");
  expect(state.getLastPage()).toBe(before);
});

type Way = "checkIfCanNavigate" | "checkIfCanGoBack";
type Outcome = "goes" | "stays" | string;
const idle = { condFn: () => false, popup: "exitRuleConfig" };

test.each<[Way, string, Partial<NavigationGuard> | undefined, Outcome]>([
  ["checkIfCanNavigate", "controls", undefined, "goes"],
  ["checkIfCanNavigate", "forgetPincode", undefined, "stays"],
  ["checkIfCanNavigate", "controls", {}, "exitConfiguration"],
  ["checkIfCanNavigate", "controls", { popup: "exitRuleConfig" }, "exitRuleConfig"],
  ["checkIfCanNavigate", "controls", idle, "goes"],
  ["checkIfCanNavigate", "history", {}, "stays"],
  ["checkIfCanNavigate", "history", { exitOnCancel: true }, "goes"],
  ["checkIfCanGoBack", "controls", {}, "goes"],
  ["checkIfCanGoBack", "rules:addName", undefined, "exitConfiguration"],
  ["checkIfCanGoBack", "rules:addName", idle, "goes"],
  ["checkIfCanGoBack", "rules:details", undefined, "goes"],
  ["checkIfCanGoBack", "rules:details", {}, "stays"],
  ["checkIfCanGoBack", "controls:device", undefined, "goes"],
  ["checkIfCanGoBack", "controls:device", { popup: "exitConfiguration" }, "exitConfiguration"],
])("%s on %s with the guard %o: %s", (way, page, guard, outcome) => {
  state.set({ page, "navigation:block": guard && { key: "screen", ...guard } });
  const go = vi.fn();
  state[way](go);
  expect(asked?.popupName ?? (go.mock.calls.length ? "goes" : "stays")).toBe(outcome);
});

test("accepting saves, cancelling stays or cleans up, and leaving empties the back stack", () => {
  const [save, clean, go] = [vi.fn(), vi.fn(), vi.fn()];
  visit("controls", "control/1");
  state.blockNavigationWithCondition("screen", save, clean, "exitRuleConfig", () => true);
  state.checkIfCanNavigate(go);
  asked?.cancelCb?.();
  expect(go).not.toHaveBeenCalled();
  asked?.acceptCb?.();
  expect([save, clean, go].map((call) => call.mock.calls.length)).toEqual([1, 0, 1]);
  expect(state.getRouteHistoryStack()).toEqual(["dashboard"]);
  expect(state.get("navigation:block")).toBeUndefined();

  state.blockNavigationWithCondition("screen", undefined, clean, "exitRuleConfig", undefined, true);
  state.checkIfCanNavigate(go);
  asked?.cancelCb?.();
  expect([clean, go].map((call) => call.mock.calls.length)).toEqual([1, 2]);
});

test("the way back from a page with an idle guard leads to the page before", () => {
  visit("favorites", "rules/3");
  state.blockNavigationWithCondition("screen", undefined, undefined, undefined, () => false);
  state.checkIfCanGoBack(() => state.routeBack());
  expect(location.hash).toBe("#favorites");
});

test("a guard without anything to save lets go when accepted; only its owner removes it", () => {
  const go = vi.fn();
  state.blockNavigation("screen");
  state.removeNavigationBlock("another screen");
  state.checkIfCanNavigate(go);
  asked?.acceptCb?.();
  expect(go).toHaveBeenCalled();
});
