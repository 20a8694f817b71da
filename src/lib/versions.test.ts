/*
 * Plays every possible course of three changes and their answers, 15 orders times 8 sets of
 * accepted changes, against `Versions`. A plain list, `valid`, serves as the model: after each
 * step its last entry must equal `shown`.
 */
import { expect, test } from "vitest";
import { Versions } from "./versions";

/**
 * The steps must differ from each other, since the filter removes by value. The empty list has one
 * order, `[]`; with none, `flatMap` would have nothing to build on.
 */
const orders = (steps: number[]): number[][] =>
  steps.length === 0
    ? [[]]
    : steps.flatMap((step) =>
        orders(steps.filter((other) => other !== step)).map((rest) => [step, ...rest]),
      );

test("after every order of three changes and their answers, the server's version is on show", () => {
  // -2 is the answer to change 2.
  const courses = orders([1, 2, 3, -1, -2, -3]).filter((steps) => {
    const comesBefore = (first: number, step: number) => steps.indexOf(first) < steps.indexOf(step);
    return comesBefore(1, 2) && comesBefore(2, 3) && [1, 2, 3].every((n) => comesBefore(n, -n));
  });
  // With 3 and -3 placed and 2 put first, -2 has 3 places; with 1 put before them, -1 has 5: 3 × 5
  // = 15.
  expect(courses).toHaveLength(15);
  for (const steps of courses) {
    for (const accepted of [[], [1], [2], [3], [1, 2], [1, 3], [2, 3], [1, 2, 3]]) {
      const versions = new Versions<number>();
      const answers = new Map<number, (isAccepted: boolean) => unknown>();
      /** What the server has in the end, if it accepts all that it hasn't answered yet. */
      let valid = [0];
      for (const step of steps) {
        if (step > 0) {
          answers.set(-step, versions.add(step, valid.at(-1) ?? 0));
          valid.push(step);
        } else {
          answers.get(step)?.(accepted.includes(-step));
          valid = valid.filter((each) => each !== -step || accepted.includes(each));
        }
        expect(versions.shown, `steps ${steps}, accepted ${accepted}`).toBe(valid.at(-1));
      }
    }
  }
});
