/*
 * Checks the text form of notification settings by reading and writing it again, which shows what
 * is reordered or dropped on the way.
 */
import { expect, test } from "vitest";
import {
  builtInSettings,
  readNotificationText,
  writeNotificationText,
} from "./notification_settings";

// In the last row "4" has no methods, and "x" and "y" aren't numbers. All three parse to `NaN`, so
// only "6:2" is left.
test.each([
  ["are the same after they were read and written", "4:1,3;5:1,3;6:3", "4:1,3;5:1,3;6:3"],
  ["are stored with the groups of events in a fixed order", "9:3;4:1", "4:1;9:3"],
  ["keep the order of the methods, such as e-mail, within a group of events", "5:3,1,3", "5:3,1,3"],
  ["are stored without unknown groups of events", "7:1", ""],
  ["may be empty", "", ""],
  ["are read without the parts that aren't valid", "4;x:1;5:y;6:2", "6:2"],
])("notification settings %s", (_title, text, written) => {
  expect(writeNotificationText(readNotificationText(text))).toBe(written);
});

// The first case is null as the whole list, the second a null entry beside a valid one.
test("null in place of a user's notification settings or in them counts as missing", () => {
  const setting = { eventGroupTypeId: 4, notificationMethodsId: 1 };
  expect(
    [null, [null, setting]].map((settings) => writeNotificationText(settings as never)),
  ).toEqual(["", "4:1"]);
});

test("if the plan has no default, users are notified about safety, the system and comfort, not about arming", () => {
  expect(writeNotificationText(builtInSettings())).toBe("4:1,3;5:1,3;6:3");
});
