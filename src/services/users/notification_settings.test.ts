import { expect, test } from "vitest";
import {
  builtInSettings,
  readNotificationText,
  writeNotificationText,
} from "./notification_settings";

test.each([
  ["are the same after they were read and written", "4:1,3;5:1,3;6:3", "4:1,3;5:1,3;6:3"],
  ["are written in a fixed order of the groups", "9:3;4:1", "4:1;9:3"],
  ["keep the order of the methods in a group", "5:3,1,3", "5:3,1,3"],
  ["are written without unknown groups", "7:1", ""],
  ["may be empty", "", ""],
  ["are read without the parts that make no sense", "4;x:1;5:y;6:2", "6:2"],
])("notification settings %s", (_title, text, written) => {
  expect(writeNotificationText(readNotificationText(text))).toBe(written);
});

test("without a default of the plan, a user gets e-mails and push messages, about comfort only the latter", () => {
  expect(writeNotificationText(builtInSettings())).toBe("4:1,3;5:1,3;6:3");
});
