import Backbone from "backbone";
import { expect, test, vi } from "vitest";
import {
  beforeHubEnds,
  endHub,
  endSession,
  forHub,
  forSession,
  sessionNumber,
  whenHubEnds,
  whenSessionEnds,
} from "./lifetime";

const reported = vi.hoisted(() => vi.fn());
vi.mock("@/base/report_error", () => ({ reportError: reported }));

/** Everything that was passed to `forHub`, `forSession` or `forPhone`. */
const declared = vi.hoisted(() => new Set<unknown>());
vi.mock("./lifetime", async (load) => {
  const real = await load<typeof import("./lifetime")>();
  const noting =
    (keep: (thing: never) => object) =>
    (thing: never): object => {
      declared.add(thing);
      return keep(thing);
    };
  return {
    ...real,
    forHub: noting(real.forHub),
    forSession: noting(real.forSession),
    forPhone: noting(real.forPhone),
  };
});

test("a hub switch deletes the hub's data, and a logout all data, even if a listener throws", () => {
  const rules = forHub(new Backbone.Collection([{ name: "Night" }]));
  const user = forSession(new Backbone.Model({ name: "Ann" }));
  const notes = forHub(new Map([["door", "open"]]));
  whenHubEnds(() => {
    throw new Error("a service failed");
  });
  endHub();
  expect([rules.length, notes.size, user.get("name")]).toEqual([0, 0, "Ann"]);
  expect(reported).toHaveBeenCalledTimes(1);
  notes.set("door", "closed");
  endSession();
  expect([notes.size, user.attributes]).toEqual([0, {}]);
});

test("a record that is emptied clears its private fields before its listeners are called", () => {
  class Door extends Backbone.Model {
    #alarm = "open";
    alarm = () => this.#alarm;
    clearData(): void {
      this.#alarm = "";
    }
  }
  const door = forHub(new Door({ name: "Front door" }));
  const heard = vi.fn(() => door.alarm());
  door.on("change", heard);
  endHub();
  expect(heard).toHaveReturnedWith("");
});

test("a logout calls the session's listeners first, then the hub's in reverse order of their subscription", () => {
  const ended: string[] = [];
  const note = (name: string) => () => void ended.push(name);
  whenSessionEnds(note("user"));
  whenHubEnds(note("hub"));
  whenHubEnds(note("screen")).remove();
  whenHubEnds(note("devices"));
  endSession();
  expect(ended).toEqual(["user", "devices", "hub"]);
});

test.each([
  ["a hub switch", endHub],
  ["a logout", endSession],
])("`beforeHubEnds` is called before %s deletes any data", (_what, end) => {
  const user = forSession(new Backbone.Model({ name: "Ann" }));
  const contacts = forHub(new Backbone.Collection([{ name: "Nell" }]));
  const number = sessionNumber();
  const heard = vi.fn(() => ({
    user: user.get("name"),
    contacts: contacts.length,
    isSameSession: sessionNumber() === number,
  }));
  const screen = beforeHubEnds(heard);
  let numberAtTheEnd: number | undefined;
  whenHubEnds(() => {
    numberAtTheEnd ??= sessionNumber();
  });
  end();
  expect(numberAtTheEnd).toBe(number + 1);
  expect(heard).toHaveReturnedWith({ user: "Ann", contacts: 1, isSameSession: true });
  screen.remove();
  end();
  expect(heard).toHaveBeenCalledOnce();
});

/** Otherwise the next user could see old data. */
test("every shared record is declared by `forHub`, `forSession` or `forPhone`", async () => {
  const modules = import.meta.glob<Record<string, unknown>>(
    ["../**/*.ts", "!../**/*.test.ts", "!../**/simulated_house.ts"],
    { eager: false },
  );
  const isRecord = (value: unknown) =>
    value instanceof Backbone.Model || value instanceof Backbone.Collection;
  const silent: string[] = [];
  for (const [path, load] of Object.entries(modules)) {
    for (const [name, shared] of Object.entries(await load())) {
      if (declared.has(shared) || typeof shared !== "object" || shared === null) continue;
      if (isRecord(shared)) silent.push(`${path}: ${name}`);
      else {
        for (const [field, value] of Object.entries(shared)) {
          if (isRecord(value) && !declared.has(value)) silent.push(`${path}: ${name}.${field}`);
        }
      }
    }
  }
  expect(silent).toEqual([]);
});
