import { expect, test } from "vitest";
import {
  builtInSettings,
  readNotificationText,
  writeNotificationText,
} from "./notification_settings";

test.each([
  ["4:1,3;5:1,3;6:3", "4:1,3;5:1,3;6:3"],
  ["9:3;4:1", "4:1;9:3"],
  ["5:3,1,3", "5:3,1,3"],
  ["7:1", ""],
  ["", ""],
  ["4;x:1;5:y;6:2", "6:2"],
])("reads %j and writes it as %j", (text, written) => {
  expect(writeNotificationText(readNotificationText(text))).toBe(written);
});

test("the built-in settings", () => {
  expect(writeNotificationText(builtInSettings())).toBe("4:1,3;5:1,3;6:3");
});
