/*
 * Drives one `HubSetting` through changes whose answers the tests give by hand. `shown` is the
 * app's value, which `read` returns and `show` overwrites, so assigning to it directly plays the
 * part of a poll. Each call of `change` leaves a resolver in `answers`, in the order of sending,
 * and `answer` settles one by its index, in whatever order a test needs.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { updateAgent } from "@/services/polling/update_agent";
import type { Outcome } from "@/services/requests/sync";
import { endHub } from "@/services/session/lifetime";
import type { Reply } from "@/wire/reply";
import { HubSetting } from "./hub_setting";

const toast = vi.fn();
PubSubService.subscribe("openToast", toast);

let shown: number;
let answers: ((outcome: Outcome<Reply>) => void)[];
let setting: HubSetting<number>;

const accepted = { kind: "reply", reply: { Response: 0, url: "", apiMethod: "" } } as const;
const refused = { kind: "reply", reply: { Response: 999, url: "", apiMethod: "" } } as const;
const lost = { kind: "failure", failure: {} } as const;

/**
 * `HubSetting.change` runs synchronously up to `await send()`, so the value is shown and the
 * resolver is stored as soon as this call returns. The callers therefore needn't await it.
 */
const change = (value: number) =>
  setting.change(value, () => new Promise<Outcome<Reply>>((resolve) => answers.push(resolve)));
/**
 * The part of `change` after `await send()` runs in a microtask, so expectations that came
 * straight after the resolver would still see the old state.
 */
const answer = async (index: number, outcome: Outcome<Reply>) => {
  answers[index]?.(outcome);
  await Promise.resolve();
  await Promise.resolve();
};

beforeEach(() => {
  toast.mockClear();
  shown = 1;
  answers = [];
  setting = new HubSetting({
    read: () => shown,
    show: (value) => {
      shown = value;
    },
  });
});

test.each([
  ["the second change is refused, the value of the first is shown again", accepted, refused, 2, 1],
  ["both changes fail, the hub's old value is shown again", refused, lost, 1, 1],
  ["both changes are accepted, the value of the second stays", accepted, accepted, 3, 0],
])("if a setting is changed twice and %s", async (_case, first, second, shownInTheEnd, toasts) => {
  // The outcomes stay tied to their changes, and only the order in which they arrive is swapped.
  // Both orders have to end with the same value and the same number of toasts.
  for (const order of [
    [0, 1],
    [1, 0],
  ]) {
    // `beforeEach` runs once for each row of the table, not for each order, so the state is set
    // back here. The `setting` itself is kept.
    toast.mockClear();
    shown = 1;
    answers = [];
    void change(2);
    void change(3);
    expect(shown).toBe(3);
    for (const index of order) await answer(index, index === 0 ? first : second);
    expect(shown).toBe(shownInTheEnd);
    // A refusal shows one toast, and a lost answer adds none: `refused` with `lost` gives 1.
    expect(toast).toHaveBeenCalledTimes(toasts);
  }
});

test("if a poll returns another value during a change, that value stays only if the change is refused", async () => {
  void change(2);
  // The poll's 5 isn't the refused 2, so `change` doesn't take it for outdated and leaves it.
  shown = 5;
  await answer(0, refused);
  expect(shown).toBe(5);
  void change(6);
  // Here the poll still returns 5, the value from before the change to 6. Once 6 is accepted, 5 is
  // out of date, and 6 is shown again.
  shown = 5;
  await answer(1, accepted);
  expect(shown).toBe(6);
});

test("after a hub switch, the answer to a change on the old hub doesn't change the new hub's setting", async () => {
  void change(2);
  endHub();
  shown = 7;
  // This change starts from the new hub's 7, so its refusal leads back to 7, not to the 1 or 2 of
  // the old hub.
  void change(8);
  await answer(0, refused);
  expect(shown).toBe(8);
  await answer(1, refused);
  expect(shown).toBe(7);
});

test.each([
  [
    "gets lost, the next poll asks for everything, since the hub may have changed the setting",
    lost,
    1,
  ],
  ["is a refusal, the next poll only asks for changes", refused, 0],
])("if the answer to a change %s", async (_case, outcome, times) => {
  // The spy may still hold the calls of the row before, so it is cleared to count from 0.
  const forget = vi.spyOn(updateAgent, "forgetUpdateTime").mockClear();
  void change(2);
  await answer(0, outcome);
  expect(forget).toHaveBeenCalledTimes(times);
});
