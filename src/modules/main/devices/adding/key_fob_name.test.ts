import { expect, test } from "vitest";
import { nameKeyFob } from "./key_fob_name";

test.each([
  ["Dana", 3, [], "Dana's remote control 3"],
  ["Dana", 3, ["Dana's remote control 3", "Dana's remote control 4"], "Dana's remote control 5"],
  ["Bartholomew Featherstonehaugh", 9, [], "Bartholomew Featherst's remote control 9"],
  [
    "Bartholomew Featherstonehaugh",
    9,
    ["Bartholomew Featherst's remote control 9"],
    "Bartholomew Feathers's remote control 10",
  ],
])("the key fob of %s with number %s", (owner, number, taken: string[], name) => {
  const given = nameKeyFob(owner, number, (each) => taken.includes(each));
  expect(given).toBe(name);
  expect(given.length).toBeLessThanOrEqual(40);
});
