import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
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

const change = (value: number) =>
  setting.change(value, () => new Promise<Outcome<Reply>>((resolve) => answers.push(resolve)));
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
  ["the first is taken, the second refused", accepted, refused, [3, 2], 1],
  ["the first is refused, the second lost", refused, lost, [3, 1], 1],
  ["both are taken", accepted, accepted, [3, 3], 0],
])("of two changes %s", async (_, first, second, expected, toasts) => {
  void change(2);
  void change(3);
  expect(shown).toBe(3);
  await answer(0, first);
  expect(shown).toBe(expected[0]);
  await answer(1, second);
  expect(shown).toBe(expected[1]);
  expect(toast).toHaveBeenCalledTimes(toasts);
});

test("what a poll brings meanwhile stands, but not against a change that was taken", async () => {
  void change(2);
  shown = 5;
  await answer(0, refused);
  expect(shown).toBe(5);
  void change(6);
  shown = 5;
  await answer(1, accepted);
  expect(shown).toBe(6);
});

test("an answer for the hub before this one changes nothing here", async () => {
  void change(2);
  endHub();
  shown = 7;
  void change(8);
  await answer(0, refused);
  expect(shown).toBe(8);
  await answer(1, refused);
  expect(shown).toBe(7);
});
