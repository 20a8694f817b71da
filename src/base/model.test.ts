/*
 * Tests how models treat a listener that throws, and how a `Collection` compares itself with its
 * saved state.
 */
import Backbone from "backbone";
import { beforeEach, expect, test, vi } from "vitest";
import { Collection } from "./collection";

const reported = vi.hoisted(() => vi.fn());
vi.mock("./report_error", () => ({ reportError: reported }));

const fail = () => {
  throw new Error("a screen failed");
};

beforeEach(() => reported.mockClear());

test("if a model's listener throws, the other listeners are still called for this change and for later changes", () => {
  const model = new Backbone.Model({ armed: false });
  const heard = vi.fn();
  // Registered first, so that `heard` is reached only if the error doesn't end the round.
  model.on("change", fail);
  model.on("change", (_model, _options) => heard(model.get("armed")));
  model.set("armed", true);
  model.set("armed", false);
  expect(heard.mock.calls).toEqual([[true], [false]]);
  expect(reported).toHaveBeenCalledTimes(2);
});

test("a collection reports a change as long as its records or their order differ from the initial ones", () => {
  const contacts = new Collection([{ name: "Ann" }, { name: "Bob" }]);
  // Before `setInitialState`, there is nothing saved to compare with, which counts as changed.
  expect(contacts.isStateChanged()).toBe(true);
  contacts.setInitialState();
  const [first] = contacts.models;
  // Removing and adding Ann puts her last: Bob, Ann. Doing the same with Bob below restores Ann,
  // Bob.
  contacts.remove(first ?? []);
  contacts.add(first ?? []);
  expect(contacts.isStateChanged()).toBe(true);
  contacts.add(contacts.remove(contacts.at(0)));
  expect(contacts.isStateChanged()).toBe(false);
});
