/*
 * Checks how `nameKeyFob` counts up past taken names and cuts the owner's name to keep the whole
 * within 40 characters.
 */
import { expect, test } from "vitest";
import { nameKeyFob } from "./key_fob_name";

// "'s remote control 9" takes 19 characters, which leaves 21 for "Bartholomew Featherst". With the
// number 10 it takes 20, so one more letter goes.
test.each([
  ["a new key fob is named after its owner and number", "Dana", 3, [], "Dana's remote control 3"],
  [
    "a new key fob gets the next free number if its name is taken",
    "Dana",
    3,
    ["Dana's remote control 3", "Dana's remote control 4"],
    "Dana's remote control 5",
  ],
  [
    "an owner's long name is shortened in the name of a key fob",
    "Bartholomew Featherstonehaugh",
    9,
    [],
    "Bartholomew Featherst's remote control 9",
  ],
  [
    "an owner's name is shortened further in the name of a key fob whose number has more digits",
    "Bartholomew Featherstonehaugh",
    9,
    ["Bartholomew Featherst's remote control 9"],
    "Bartholomew Feathers's remote control 10",
  ],
])("%s", (_title, owner, number, taken: string[], name) => {
  const given = nameKeyFob(owner, number, (each) => taken.includes(each));
  expect(given).toBe(name);
  expect(given.length).toBeLessThanOrEqual(40);
});
