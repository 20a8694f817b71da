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
  const close = () => {
    said = said.filter((other) => other !== message);
  };
  opened?.({ close, whenGone() {} });
});
PubSubService.subscribe("openToast", (toast) => said.push(`toast: ${toast}`));

const run = vi.fn();
const table: RefusalTable = {
  UserNameError: "known already",
  AccessDenied: { title: "", message: "own words" },
  InsufficientMemory: { title: "", message: "full" },
  EmailNotConfirmed: run,
  other: ({ Response }) =>
    Response === 7 ? undefined : { title: "", message: `code ${Response}` },
};

test.each([
  [0, undefined, true, []],
  [110, undefined, false, ["toast: known already"]],
  [30, "AccessDenied", false, ["own words"]],
  [8, "FailedInGeneratingMessageId", false, ["Failed message ID generation"]],
  [1, "InsufficientMemory", false, ["full"]],
  [321, "EmailNotConfirmed", false, []],
  [115, "ActionInvalidByServicePackage", false, ["code 115"]],
])("code %i %s", (Response, ResponseDescription, isAccepted, words) => {
  said = [];
  run.mockClear();
  const reply = { Response, ResponseDescription, url: "", apiMethod: "" };
  noteExplanation(reply, () => errorManager.triggerError(Response));
  expect(isDone({ kind: "reply", reply }, table)).toBe(isAccepted);
  expect(said).toEqual(words);
  expect(run).toHaveBeenCalledTimes(Response === 321 ? 1 : 0);
});

test("lost requests have been told, and codes without a word get the general one", () => {
  said = [];
  expect(isDone({ kind: "outdated" }, table)).toBe(false);
  expect(said).toEqual([]);
  const outcome = { kind: "reply", reply: { Response: 61, url: "", apiMethod: "" } } as const;
  expect(isDone(outcome as Outcome<{ Response: number }>, {})).toBe(false);
  expect(said).toEqual([expect.stringContaining("toast: ")]);
});
