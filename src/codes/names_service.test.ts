/*
 * Checks the look-ups through `namesService`, as callers use them, against the real tables. The
 * cases cover the edges of a search: exact names, numbers against text, fallbacks for unknown
 * input, and the order of rows.
 */
import { expect, test } from "vitest";
import { codes } from "./.";
import { namesService } from "./names_service";

test("a code is found only by its exact name", () => {
  // Typing the name as `string` lets the test pass names that aren't in the table; a misspelt
  // literal is refused by the compiler, as the last check shows.
  const outside = (name: string) => namesService.getDeviceTypeCode(name);
  expect(outside("SmartRepeater")).toBe(208);
  expect(outside("smartrepeater")).toBeUndefined();
  // Objects inherit `constructor`, so a plain `table[name]` would return a function here.
  expect(outside("constructor")).toBeUndefined();
  // @ts-expect-error a misspelt name doesn't compile
  expect(namesService.getErrorCode("Wrongpasword")).toBeUndefined();
});

test("a device type's name is found by its code as a number, but not by the same code as text", () => {
  expect(namesService.getDeviceTypeString(16)).toBe("SmokeDetector");
  // The cast gets text past the types, to show that the comparison itself is strict.
  expect(namesService.getDeviceTypeString("16" as never)).toBeUndefined();
  expect(namesService.getArmPartitionString(undefined)).toBeUndefined();
  expect(namesService.getTriggerEventString(5)).toBe("WaterAlert");
  expect(namesService.getThermostatModeString(-1)).toBe("On");
  expect(namesService.getCameramanagerWifiBandModes("bgn")).toBeUndefined();
});

test("if the server sends a code sometimes as a number and sometimes as text, its name is found either way", () => {
  for (const code of [17, "17"]) {
    expect(namesService.getUserMessagesErrorKey(code)).toBe("LearnTimeout");
  }
  expect(namesService.getUserMessagesErrorKey(34)).toBeUndefined();
  expect(namesService.getDeviceSecurityModeKeyName("16")).toBe("EntryExit");
  expect(namesService.getLockSensorLEDIndication(3)).toBe("Both");
  expect(namesService.getLockSensorLEDIndication(4)).toBeUndefined();
  // The code is kept as the text "3", yet the number 3 finds its name above.
  expect(namesService.getLockSensorLEDIndicationCode("Both")).toBe("3");
  expect(namesService.getCustomNotificationsProfilesById("3")?.cssClass).toBe("pushNotification");
  expect(namesService.getCustomNotificationsProfilesById(4)).toBeUndefined();
});

test("the failure of an unknown request gets a general error code, and an unknown Z-Wave device a general name", () => {
  expect(namesService.getUnknownErrorCode("getState")).toBe(4001);
  // All three miss the table, since names are matched exactly and "getstate" isn't "getState". The
  // look-up then falls back to the code of `Unknown`.
  for (const name of [undefined, "", "getstate"]) {
    expect(namesService.getUnknownErrorCode(name)).toBe(101);
  }
  expect(namesService.getSubDeviceTypeString(16)).toBe("ZWaveSwitch");
  expect(namesService.getSubDeviceTypeString(999)).toBe("ZWaveUnknown");
});

test("a memory slot of an infrared remote for air conditioners is found by its number or its temperature", () => {
  const { Temperature1, Temperature2 } = codes.irRZXT120StorageLocationParametersInfo;
  const byLocation = namesService.getIRZXT120StorageLocationParametersInfoByStorageLocation;
  const byTemperature = namesService.getIRZXT120StorageLocationParametersInfoByTemperature;
  // 13 is the heating slot of the row whose cooling slot is 3.
  expect(byLocation(13)).toBe(Temperature2);
  // 22 belongs to `DryAir`, which has neither a cooling nor a heating slot.
  expect(byLocation(22)).toBeUndefined();
  expect(byTemperature(20, 0)).toBe(Temperature2);
  // No Fahrenheit text contains "20", although a Celsius one does.
  expect(byTemperature(20, 1)).toBeUndefined();
  expect(byTemperature(69, 1)).toBe(Temperature2);
  // The match is by part of the text: "7" is in "67", and that row comes before the others that
  // contain a 7.
  expect(byTemperature(7, 1)).toBe(Temperature1);
});

test("the history requests event types by their codes, in a fixed order", () => {
  const events = namesService.getDefaultEventTypeList().split(",");
  expect(events.slice(0, 4)).toEqual(["314", "56", "57", "51"]);
  expect(namesService.getCameraEventTypeList()).toBe("411,418,412");
});

// JavaScript keeps text keys in the order of their insertion, but would sort keys that look like
// whole numbers.
test("a table of codes that is read as a whole keeps the order of its rows", () => {
  expect(Object.keys(namesService.get("thermostatModeMap")).slice(0, 3)).toEqual([
    "On",
    "Off",
    "Heat",
  ]);
});
