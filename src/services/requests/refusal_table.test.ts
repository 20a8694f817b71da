/*
 * Checks what the user is left reading after `isDone` has handled a reply. Two bus subscribers,
 * which stay registered for the whole run, collect popup messages and toasts in the shared array
 * `said`, and closing a popup takes its text out again. The table-driven cases first note a
 * general message for the reply, as `post` does, so they show whether the table's words replace
 * that message or give way to it.
 */
import { expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { errorManager } from "./error_manager";
import { noteExplanation } from "./explanations";
import { isDone, type RefusalTable } from "./refusal_table";
import type { Outcome } from "./sync";

let said: string[] = [];
PubSubService.subscribe("openPopup", ({ options, opened }) => {
  const { message } = options?.modelParams ?? {};
  said.push(message);
  // Removal goes by text, so a general message that is taken back no longer counts as said.
  const close = () => {
    said = said.filter((other) => other !== message);
  };
  opened?.({ close, whenGone() {} });
});
PubSubService.subscribe("openToast", (toast) => said.push(`toast: ${toast}`));

/**
 * Returns undefined, so `isDone` finds a row but no words, and adds neither a message nor a toast.
 */
const run = vi.fn();
const table: RefusalTable = {
  UserNameError: "known already",
  AccessDenied: { title: "", message: "own words" },
  InsufficientMemory: { title: "", message: "full" },
  EmailNotConfirmed: run,
  other: ({ Response }) =>
    Response === 7 ? undefined : { title: "", message: `code ${Response}` },
};

// After the title come the reply's code and description, the expected result and the texts left in
// `said`. Code 110 has no description, so its row is found by the code's name.
test.each([
  ["an accepted request shows nothing", 0, undefined, true, []],
  ["a text in the table is shown as a toast", 110, undefined, false, ["toast: known already"]],
  [
    "a message in the table replaces the general one for the same refusal",
    30,
    "AccessDenied",
    false,
    ["own words"],
  ],
  [
    "a refusal that isn't in the table keeps its general message, even if the table has `other`",
    8,
    "FailedInGeneratingMessageId",
    false,
    ["Failed message ID generation"],
  ],
  [
    "a row of the table is also found by the refusal's description",
    1,
    "InsufficientMemory",
    false,
    ["full"],
  ],
  ["a function in the table is called and may show nothing", 321, "EmailNotConfirmed", false, []],
  [
    "a refusal that isn't in the table and has no general message gets the message of `other`",
    115,
    "ActionInvalidByServicePackage",
    false,
    ["code 115"],
  ],
])("%s", (_title, Response, ResponseDescription, isAccepted, words) => {
  said = [];
  run.mockClear();
  const reply = { Response, ResponseDescription, url: "", apiMethod: "" };
  noteExplanation(reply, () => errorManager.triggerError(Response));
  expect(isDone({ kind: "reply", reply }, table)).toBe(isAccepted);
  expect(said).toEqual(words);
  expect(run).toHaveBeenCalledTimes(Response === 321 ? 1 : 0);
});

test("an outdated answer shows nothing, and a refusal without a message of its own gets a general toast", () => {
  said = [];
  expect(isDone({ kind: "outdated" }, table)).toBe(false);
  expect(said).toEqual([]);
  const outcome = { kind: "reply", reply: { Response: 61, url: "", apiMethod: "" } } as const;
  expect(isDone(outcome as Outcome<{ Response: number }>, {})).toBe(false);
  // Only the prefix is compared, so the wording of the toast may change.
  expect(said).toEqual([expect.stringContaining("toast: ")]);
});
