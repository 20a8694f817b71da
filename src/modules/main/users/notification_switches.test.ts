import { expect, test } from "vitest";
import {
  readNotificationText,
  writeNotificationText,
} from "@/services/users/notification_settings";
import { readSwitches, turn, writeSwitches } from "./notification_switches";

const read = (text: string, source: Partial<Parameters<typeof readSwitches>[0]> = {}) =>
  readSwitches({
    settings: readNotificationText(text),
    isDefault: false,
    canMail: true,
    isSafetyOpen: () => true,
    ...source,
  });

test.each([
  ["their own settings", "4:1,3;5:1,3;6:3", {}, "4:1,3;5:1,3;6:3", true],
  ["an unconfirmed address", "4:1,3;5:1,3;6:3", { canMail: false }, "4:3;5:3;6:3", true],
  ["armings", "4:2,3;9:2,3;6:1", {}, "4:2,3;6:1;9:2,3", true],
  ["the plan's default", "4:3;7:1", { isDefault: true }, "4:3;9:3", true],
  ["nothing about safety", "5:3", {}, "5:3", false],
  ["what the plan has closed", "4:3", { isSafetyOpen: () => false }, "4:3", false],
])("%s", (_case, text, source, written, isArmShown) => {
  const switches = read(text, source);
  expect(writeNotificationText(writeSwitches(switches))).toBe(written);
  expect(switches.isArmShown).toBe(isArmShown);
});

test("armings are told in the ways that safety is told by then", () => {
  const { on } = read("4:3;9:3");
  const changed = turn(turn(on, 4, 1), 4, 3);
  expect(writeNotificationText(writeSwitches({ on: changed, isArmOn: true }))).toBe("4:1;9:1");
});
