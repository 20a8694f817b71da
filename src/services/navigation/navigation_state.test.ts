/*
 * Takes a `NavigationState` along addresses and through guards, and checks where "back" leads and
 * when a question comes first. `visit` sets the address and reports it to the state, as a router
 * does once a screen is on show. Tests that set `location.hash` directly or use `goTo` leave the
 * state without that report, which is the moment between two screens. No popup is drawn: the
 * subscription keeps the latest request in `asked`, and a test accepts it by calling `acceptCb`.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import type { OpenPopupMessage } from "@/lib/popups";
import { visit as goTo } from "@/testing/visit";
import { type NavigationGuard, NavigationState } from "./navigation_state";

let state: NavigationState;
let asked: OpenPopupMessage | undefined;
const close = vi.fn();
// Subscribed once for the whole file. The handle passed to `opened` is what lets the state close
// its question, so `close` counts how often that happens.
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
    "contains each page only once",
    ["controls", "history", "controls"],
    ["dashboard", "history", "controls"],
  ],
  ["begins anew at the home screen", ["controls", "dashboard"], ["dashboard"]],
  ["leaves out an empty address", ["controls", ""], ["dashboard", "controls"]],
])("the list of visited pages %s", (_name, visited, stack) => {
  // In the first row, the second visit to "controls" takes the older entry out before adding it at
  // the end: dashboard, controls, history becomes dashboard, history, controls. "dashboard"
  // empties the list first, and an empty fragment is never added.
  visit(...visited);
  expect(state.getRouteHistoryStack()).toEqual(stack);
});

test("going back leads to the previous page, and does nothing on the first page", () => {
  visit("controls", "control/1");
  state.routeBack();
  expect(location.hash).toBe("#controls");
  // Ends the wait that follows a "back". Without it, the next `routeBack` would be ignored as a
  // double tap, and not because only one page is left.
  state.routeChanged();
  state.popRoute("dashboard");
  state.routeBack();
  expect(location.hash).toBe("#controls");
});

test("the page before the present one is found even if the user has called off the way to another", () => {
  visit("zwaves", "zwaves/7");
  expect(state.getPageBefore()).toBe("zwaves");
  // The address is still "zwaves/7", but the list now ends with "zwaves". The search skips only
  // entries equal to the address, so the answer stays the same.
  state.popRoute("zwaves/7");
  expect(state.getPageBefore()).toBe("zwaves");
});

test('a double tap on "back" goes back only one page, but the next page takes a new tap at once', () => {
  visit("controls", "control/1", "control/2");
  state.routeBack();
  // Comes within the 1000 ms in which another "back" is ignored, so "control/1" stays on the list.
  state.routeBack();
  expect(location.hash).toBe("#control/1");
  state.pageBegins();
  state.routeBack();
  expect(location.hash).toBe("#controls");
});

test.each([
  [
    "the screen that was open before the page",
    ["zwaves", "zwaves/7", "zwave_ir_zxt120/settings/7"],
    "zwaves",
  ],
  [
    "the home screen if the app was opened on the sub-screen",
    ["zwave_ir_zxt120/settings/7"],
    "dashboard",
  ],
])("after `goUp` from a sub-screen, going back leads to %s", (_where, visited, before) => {
  visit(...visited);
  // In the first row "zwaves/7" is at index 2, and the list is cut from there, which leaves
  // dashboard and zwaves. In the second it isn't on the list, so only the present address is taken
  // out. The target itself is added again only by `routeChanged`.
  state.goUp("zwaves/7");
  expect(location.hash).toBe("#zwaves/7");
  expect(state.getLastPage()).toBe(before);
});

/**
 * Needed because a guard without `isNeeded` counts as unsaved work as long as the user is at its
 * address. That is why the rows with `{}` expect a question.
 */
const idle = { isNeeded: () => false };

const ownEdits = { hasOwnEdits: () => true };
const noOwnEdits = { hasOwnEdits: () => false };

test.each<
  [string, "checkIfCanNavigate" | "checkIfCanGoBack", Partial<NavigationGuard> | undefined, string]
>([
  [
    "leaving by the menu needs no confirmation on a screen without a form",
    "checkIfCanNavigate",
    undefined,
    "goes",
  ],
  [
    "leaving by the menu must be confirmed if unsaved work would be lost",
    "checkIfCanNavigate",
    {},
    "exitConfiguration",
  ],
  [
    "leaving by the menu is confirmed in the screen's own popup, if it has one",
    "checkIfCanNavigate",
    { popup: "exitRuleConfig" },
    "exitRuleConfig",
  ],
  [
    "leaving a sub-screen by the menu must be confirmed if its page has unsaved work",
    "checkIfCanNavigate",
    { isInside: true },
    "exitConfiguration",
  ],
  [
    "leaving by the menu needs no confirmation if nothing is unsaved",
    "checkIfCanNavigate",
    idle,
    "goes",
  ],
  [
    "going back needs no confirmation on a screen without a form",
    "checkIfCanGoBack",
    undefined,
    "goes",
  ],
  [
    "going back must be confirmed if unsaved work would be lost",
    "checkIfCanGoBack",
    {},
    "exitConfiguration",
  ],
  [
    "going back from a sub-screen needs no confirmation, since its page keeps the unsaved work",
    "checkIfCanGoBack",
    { isInside: true },
    "goes",
  ],
  [
    "going back from a sub-screen needs no confirmation if the sub-screen has no edits of its own",
    "checkIfCanGoBack",
    { isInside: true, ...noOwnEdits },
    "goes",
  ],
  [
    "going back from a sub-screen must be confirmed if the sub-screen has edits of its own",
    "checkIfCanGoBack",
    { isInside: true, ...ownEdits },
    "exitConfiguration",
  ],
  [
    "leaving by the menu must be confirmed if only the sub-screen's own edits would be lost",
    "checkIfCanNavigate",
    { ...idle, ...ownEdits },
    "exitConfiguration",
  ],
  ["going back needs no confirmation if nothing is unsaved", "checkIfCanGoBack", idle, "goes"],
])("%s", (_title, way, guard, outcome) => {
  // The guard remembers the address of this moment, so each row is tested as if the user were
  // still on the guarded screen.
  if (guard) state.blockNavigation({ key: "screen", ...guard });
  const go = vi.fn();
  state[way](go);
  // "stays" is in no row: it makes a row fail if neither a popup nor `go` came.
  expect(asked?.popupName ?? (go.mock.calls.length ? "goes" : "stays")).toBe(outcome);
});

test("a user who has given up unsaved work can't go back to its screen, but only to the home screen", () => {
  const [discard, go] = [vi.fn(), vi.fn()];
  visit("controls", "control/1");
  state.blockNavigation({ key: "screen", discard });
  // Has another key, so the guard must survive it. A screen that is removed late can't take away
  // the guard of its successor.
  state.removeNavigationBlock("another screen");
  state.checkIfCanNavigate(go);
  expect(go).not.toHaveBeenCalled();
  // Accepting removes the guard, calls `discard`, then `go`, and finally cuts the list down to the
  // home screen.
  asked?.acceptCb?.();
  expect(discard).toHaveBeenCalledOnce();
  expect(go).toHaveBeenCalledOnce();
  expect(state.getRouteHistoryStack()).toEqual(["dashboard"]);
  expect(state.guard).toBeUndefined();
});

test("going back just after a sub-screen was opened keeps the edits of its page", () => {
  const [discard, go] = [vi.fn(), vi.fn()];
  visit("history/filters");
  state.blockNavigation({ key: "page", discard, isInside: true });
  // The address has changed, but the guard is still the page's. Away from its address a guard
  // counts only if `isNeeded` returns true; this one has none, so nothing is asked or discarded.
  location.hash = "#datepicker";
  state.checkIfCanGoBack(go);
  expect(go).toHaveBeenCalledOnce();
  expect(discard).not.toHaveBeenCalled();
});

test("`guardEdits` asks before the user leaves the screen with the edits, but not on the next screen", () => {
  const go = vi.fn();
  visit("registerRepeater");
  state.guardEdits(new View(), () => true);
  state.checkIfCanNavigate(go);
  expect(go).not.toHaveBeenCalled();
  // The view isn't removed, so its guard is still set. It no longer asks, because own edits count
  // only at the guarded address and `guardEdits` sets an `isNeeded` that returns false.
  goTo("#controls");
  state.checkIfCanNavigate(go);
  expect(go).toHaveBeenCalledOnce();
});

test("the question whether to leave a screen closes if the user gets to another page without answering it", () => {
  state.blockNavigation({ key: "screen" });
  state.checkIfCanGoBack(vi.fn());
  expect(close).not.toHaveBeenCalled();
  // None of the state's own methods is called here, so the closing has to come from the popup that
  // `openHere` has opened.
  goTo("#dashboard");
  expect(close).toHaveBeenCalledOnce();
});

// The rows hold functions because `state` is created only in `beforeEach`, after this table has
// been built.
test.each([
  ["the screen is removed", () => state.removeNavigationBlock("screen")],
  [
    "the next screen has opened, with edits of its own",
    () => state.blockNavigation({ key: "next" }),
  ],
  [
    "the user takes another way out, which opens a new question",
    () => state.checkIfCanNavigate(vi.fn()),
  ],
])("the question whether to leave a screen closes when %s", (_how, end) => {
  state.blockNavigation({ key: "screen" });
  state.checkIfCanNavigate(vi.fn());
  // The same key again means that the same screen has renewed its guard, so the question stays
  // open.
  state.blockNavigation({ key: "screen" });
  expect(close).not.toHaveBeenCalled();
  end();
  expect(close).toHaveBeenCalledOnce();
});

test("a user who has gone back and given up the edits of a sub-screen can go back further", () => {
  visit("favorites", "rules/3", "rules/3/actions");
  for (const guard of [{ isInside: true, hasOwnEdits: () => true }, idle]) {
    state.blockNavigation({ key: "screen", ...guard });
    state.checkIfCanGoBack(() => state.routeBack());
    // In the second round `asked` still holds the popup of the first, and accepting it would go
    // back once more.
    if (guard !== idle) asked?.acceptCb?.();
    state.routeChanged();
  }
  expect(location.hash).toBe("#favorites");
});

test('a second "back" right after leaving a sub-screen asks before the page\'s unsaved work is lost', () => {
  const go = vi.fn();
  visit("controls/device/7", "controls/findWifi/7");
  state.blockNavigation({ key: "inside", isInside: true, isNeeded: () => true });
  state.checkIfCanGoBack(() => state.routeBack());
  expect(location.hash).toBe("#controls/device/7");
  // The sub-screen's guard is still in place, but the address is already the page's. So `isInside`
  // no longer lets the user through, and `isNeeded` decides.
  state.checkIfCanGoBack(go);
  expect(asked?.popupName).toBe("exitConfiguration");
  expect(go).not.toHaveBeenCalled();
});
