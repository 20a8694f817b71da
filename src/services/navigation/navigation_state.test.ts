import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import type { OpenPopupMessage } from "@/lib/popups";
import { visit as goTo } from "@/testing/visit";
import { type NavigationGuard, NavigationState } from "./navigation_state";

let state: NavigationState;
let asked: OpenPopupMessage | undefined;
const close = vi.fn();
PubSubService.subscribe("openPopup", (popup) => {
  asked = popup;
  popup.opened?.({ close, whenGone() {} });
});

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  state = new NavigationState();
  asked = undefined;
  close.mockClear();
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

test("a double tap goes back one page, a page without its subject another", () => {
  visit("controls", "control/1", "control/2");
  state.routeBack();
  state.routeBack();
  expect(location.hash).toBe("#control/1");
  state.pageBegins();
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

const idle = { isNeeded: () => false };

test.each<
  ["checkIfCanNavigate" | "checkIfCanGoBack", Partial<NavigationGuard> | undefined, string]
>([
  ["checkIfCanNavigate", undefined, "goes"],
  ["checkIfCanNavigate", {}, "exitConfiguration"],
  ["checkIfCanNavigate", { popup: "exitRuleConfig" }, "exitRuleConfig"],
  ["checkIfCanNavigate", { isInside: true }, "exitConfiguration"],
  ["checkIfCanNavigate", idle, "goes"],
  ["checkIfCanGoBack", undefined, "goes"],
  ["checkIfCanGoBack", {}, "exitConfiguration"],
  ["checkIfCanGoBack", { isInside: true }, "goes"],
  ["checkIfCanGoBack", { isInside: true, hasOwnEdits: () => false }, "goes"],
  ["checkIfCanGoBack", { isInside: true, hasOwnEdits: () => true }, "exitConfiguration"],
  ["checkIfCanNavigate", { ...idle, hasOwnEdits: () => true }, "exitConfiguration"],
  ["checkIfCanGoBack", idle, "goes"],
])("%s with the guard %o: %s", (way, guard, outcome) => {
  if (guard) state.blockNavigation({ key: "screen", ...guard });
  const go = vi.fn();
  state[way](go);
  expect(asked?.popupName ?? (go.mock.calls.length ? "goes" : "stays")).toBe(outcome);
});

test("who accepts loses the work and leaves for good; only its owner removes a guard", () => {
  const [discard, go] = [vi.fn(), vi.fn()];
  visit("controls", "control/1");
  state.blockNavigation({ key: "screen", discard });
  state.removeNavigationBlock("another screen");
  state.checkIfCanNavigate(go);
  expect(go).not.toHaveBeenCalled();
  asked?.acceptCb?.();
  expect([discard, go].map((call) => call.mock.calls.length)).toEqual([1, 1]);
  expect(state.getRouteHistoryStack()).toEqual(["dashboard"]);
  expect(state.guard).toBeUndefined();
});

test("edits that end with their screen are asked about while it is on show, and not on its way out", () => {
  const go = vi.fn();
  visit("registerRepeater");
  state.guardEdits(new View(), () => true);
  state.checkIfCanNavigate(go);
  expect(go).not.toHaveBeenCalled();
  goTo("#controls");
  state.checkIfCanNavigate(go);
  expect(go).toHaveBeenCalledOnce();
});

test("the question whether to leave goes when the user is elsewhere all the same", () => {
  state.blockNavigation({ key: "screen" });
  state.checkIfCanGoBack(vi.fn());
  expect(close).not.toHaveBeenCalled();
  goTo("#dashboard");
  expect(close).toHaveBeenCalledOnce();
});

test.each([
  ["has gone", () => state.removeNavigationBlock("screen")],
  ["makes way for the next", () => state.blockNavigation({ key: "next" })],
  ["is to be left for another place", () => state.checkIfCanNavigate(vi.fn())],
])("the question whether to leave a screen goes when that %s", (_how, end) => {
  state.blockNavigation({ key: "screen" });
  state.checkIfCanNavigate(vi.fn());
  state.blockNavigation({ key: "screen" });
  expect(close).not.toHaveBeenCalled();
  end();
  expect(close).toHaveBeenCalledOnce();
});

test("a page that back leads to keeps its own way back", () => {
  visit("favorites", "rules/3", "rules/3/actions");
  for (const guard of [{ isInside: true, hasOwnEdits: () => true }, idle]) {
    state.blockNavigation({ key: "screen", ...guard });
    state.checkIfCanGoBack(() => state.routeBack());
    if (guard !== idle) asked?.acceptCb?.();
    state.routeChanged();
  }
  expect(location.hash).toBe("#favorites");
});

test("who is back already is asked about what would be lost there, not with the screen before", () => {
  const go = vi.fn();
  visit("controls/device/7", "controls/findWifi/7");
  state.blockNavigation({ key: "inside", isInside: true, isNeeded: () => true });
  state.checkIfCanGoBack(() => state.routeBack());
  expect(location.hash).toBe("#controls/device/7");
  state.checkIfCanGoBack(go);
  expect([asked?.popupName, go.mock.calls]).toEqual(["exitConfiguration", []]);
});
