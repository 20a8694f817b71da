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

// In the texts, "4:1,3" means: about safety (4) by e-mail (1) and by push message (3). Group 9 is
// about arming.
test.each([
  [
    "unchanged notification settings are sent as they were read",
    "4:1,3;5:1,3;6:3",
    {},
    "4:1,3;5:1,3;6:3",
    true,
  ],
  [
    "notifications by e-mail are off if the user's address isn't confirmed",
    "4:1,3;5:1,3;6:3",
    { canMail: false },
    "4:3;5:3;6:3",
    true,
  ],
  [
    "notifications about arming stay on, by the same methods as those about safety",
    "4:2,3;9:2,3;6:1",
    {},
    "4:2,3;6:1;9:2,3",
    true,
  ],
  [
    "the plan's default notifies about arming by the same methods as about safety",
    "4:3;7:1",
    { isDefault: true },
    "4:3;9:3",
    true,
  ],
  [
    "the switch for arming is hidden if the user gets no notifications about safety",
    "5:3",
    {},
    "5:3",
    false,
  ],
  [
    "the switch for arming is hidden if the plan doesn't allow notifications about safety",
    "4:3",
    { isSafetyOpen: () => false },
    "4:3",
    false,
  ],
])("%s", (_name, text, source, written, isArmShown) => {
  const switches = read(text, source);
  expect(writeNotificationText(writeSwitches(switches))).toBe(written);
  expect(switches.isArmShown).toBe(isArmShown);
});

test("when the methods for safety change, notifications about arming use the new ones, too", () => {
  const { on } = read("4:3;9:3");
  const changed = turn(turn(on, 4, 1), 4, 3);
  expect(writeNotificationText(writeSwitches({ on: changed, isArmOn: true }))).toBe("4:1;9:1");
});
