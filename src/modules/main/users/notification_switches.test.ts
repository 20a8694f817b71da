/*
 * Checks the way from stored settings to switches and back, using the compact text form for input
 * and result. Each table row is read, written again and compared, along with whether the arming
 * switch is shown. The last test changes two switches in between, to show that arming follows
 * safety.
 */
import { expect, test } from "vitest";
import {
  readNotificationText,
  writeNotificationText,
} from "@/services/users/notification_settings";
import { readSwitches, turn, writeSwitches } from "./notification_switches";

/**
 * By default the settings are the user's own and nothing is blocked; a case overrides only what it
 * is about.
 */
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
    "notification settings that the user hasn't changed are sent back unchanged",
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
    "if notifications about arming are on, they are sent in the same ways (such as push) as those about safety",
    "4:2,3;9:2,3;6:1",
    {},
    "4:2,3;6:1;9:2,3",
    true,
  ],
  [
    "the plan's default settings notify about arming in the same ways (such as push) as about safety",
    "4:3;7:1",
    { isDefault: true },
    "4:3;9:3",
    true,
  ],
  [
    "if the user has no notifications about safety, the switch for notifications about arming is hidden",
    "5:3",
    {},
    "5:3",
    false,
  ],
  [
    "if the plan has no notifications about safety, the switch for notifications about arming is hidden",
    "4:3",
    { isSafetyOpen: () => false },
    "4:3",
    false,
  ],
])("%s", (_name, text, source, written, isArmShown) => {
  // In "4:3;7:1", group 7 is dropped because no switch stands for it, and 9:3 is added because a
  // default with safety on counts as arming on.
  const switches = read(text, source);
  expect(writeNotificationText(writeSwitches(switches))).toBe(written);
  expect(switches.isArmShown).toBe(isArmShown);
});

test("if notifications about safety change from push messages to e-mail, those about arming do, too, but no others", () => {
  // Arming has no pairs in "on", only isArmOn. So 9:3 isn't carried over, and 9:1 is derived from
  // the new 4:1.
  const { on } = read("4:3;6:3;9:3");
  const changed = turn(turn(on, 4, 1), 4, 3);
  expect(writeNotificationText(writeSwitches({ on: changed, isArmOn: true }))).toBe("4:1;6:3;9:1");
});
