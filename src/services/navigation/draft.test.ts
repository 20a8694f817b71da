/*
 * Runs a `Draft` through edits, saves, polls and screens that open and close, and checks which
 * fields count as edits and when they are dropped. Every test gets a fresh draft of the same
 * record, and `open` ties a new view to it. Dropping edits waits for a timer that starts when a
 * view is removed or a save ends, so tests run the fake timers at the point where that should
 * happen. Questions and spinners are observed as "openPopup" messages, and the guard lives in the
 * shared `navigationState`.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { visit } from "@/testing/visit";
import { Draft } from "./draft";
import { navigationState } from "./navigation_state";

interface Sensor {
  name: string;
  modes: string[];
  chime?: boolean;
}

let draft: Draft<Sensor>;

beforeEach(() => {
  vi.useFakeTimers();
  draft = new Draft<Sensor>({ name: "Door", modes: ["day"] });
});

const open = (isInside = false) => {
  const screen = new View();
  draft.editedBy(screen, { isInside });
  return screen;
};

test("a field counts as edited as long as it differs from its saved value", () => {
  draft.change({ modes: ["day", "night"], chime: true });
  expect(draft.edits).toEqual({ modes: ["day", "night"], chime: true });
  draft.keep({ chime: true });
  expect(draft.edits).toEqual({ modes: ["day", "night"] });
  draft.change({ modes: ["day"] });
  expect(draft.isChanged).toBe(false);
  draft.change({ name: "Window" });
  draft.restore();
  expect(draft.value).toEqual({ name: "Door", modes: ["day"], chime: true });
});

test("a poll changes only the fields that the user hasn't edited", () => {
  draft.change({ name: "Window", chime: true });
  // Both `name` and `chime` are edits here, so only `modes` is taken into the value. The saved
  // copy takes all three: `chime` now equals it and stops being an edit, while "Window" still
  // differs from "Gate".
  draft.follow({ name: "Gate", modes: ["night"], chime: true });
  expect(draft.value).toEqual({ name: "Window", modes: ["night"], chime: true });
  expect(draft.edits).toEqual({ name: "Window" });
  draft.change({ chime: false });
  expect(draft.edits).toEqual({ name: "Window", chime: false });
});

test("edits in a draft don't change the record that it was made from", () => {
  const record = { name: "Door", modes: ["day"] };
  const copy = new Draft<Sensor>(record);
  // Changes the array in place, without `change`. `isChanged` still notices, because it compares
  // the contents with a separate clone.
  copy.value.modes.push("night");
  expect(record.modes).toEqual(["day"]);
  expect(copy.isChanged).toBe(true);
});

test("edits last while a page or one of its sub-screens is open, and are dropped afterwards", () => {
  const page = open();
  draft.change({ chime: true });
  const choice = open(true);
  page.remove();
  vi.runAllTimers();
  expect(draft.isChanged).toBe(true);
  choice.remove();
  // Opens before the timer of `choice.remove()` has run. When it runs, the draft has a holder
  // again, so the edits stay.
  const pageAgain = open();
  vi.runAllTimers();
  expect(draft.value.chime).toBe(true);
  pageAgain.remove();
  vi.runAllTimers();
  expect(draft.value).toEqual({ name: "Door", modes: ["day"] });
});

test("the user is asked before leaving a screen only if there are unsaved edits", () => {
  vi.spyOn(console, "log").mockReturnValue();
  const asked = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName }) => asked(popupName));
  const go = vi.fn();
  const screen = open();
  draft.change({ name: "Window" });
  navigationState.checkIfCanGoBack(go);
  expect(asked).toHaveBeenCalledWith("exitConfiguration");
  expect(go).not.toHaveBeenCalled();
  draft.restore();
  navigationState.checkIfCanGoBack(go);
  expect(go).toHaveBeenCalledOnce();
  screen.remove();
  expect(navigationState.guard).toBeUndefined();
  remove();
});

test("a user who leaves a screen during a save and comes back before the answer sees the spinner again", async () => {
  const waits = vi.fn();
  const { remove } = PubSubService.subscribe("openPopup", ({ popupName }) => waits(popupName));
  const go = vi.fn();
  const screen = open();
  draft.change({ name: "Window" });
  let answer = (_isTaken: boolean) => {};
  const saved = draft.whileSaved(
    () =>
      new Promise<boolean>((resolve) => {
        answer = resolve;
      }),
  );
  // `whileSaved` has marked the save as under way before its first `await`, so the edits don't
  // count as unsaved and no question is asked.
  navigationState.checkIfCanGoBack(go);
  expect(go).toHaveBeenCalledOnce();
  expect(waits.mock.calls).toEqual([["spinner"]]);
  visit("#users");
  screen.remove();
  vi.runAllTimers();
  // No screen is open any more, but the save itself still holds the draft.
  expect(draft.edits).toEqual({ name: "Window" });

  const pageAgain = open();
  expect(waits).toHaveBeenCalledTimes(2);
  pageAgain.remove();
  answer(false);
  // The save lets go of the draft only when it ends, so this has to come before the timers are
  // run.
  expect(await saved).toBe(false);
  vi.runAllTimers();
  expect(draft.isChanged).toBe(false);
  remove();
});
