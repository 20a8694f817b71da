/*
 * Builds functions that test a value against a wire type and say in words what is wrong. Simple
 * checks come from `is`. The others wrap checks and lengthen the name as they go down, so a
 * complaint carries the path to the bad value, such as `reply.devices[2].Id`. `undefined` means
 * that the value passed, and records and lists report only their first complaint.
 */
import type { Id, JsonText } from "../src/wire/reply";

/**
 * Returns what is wrong with a value, or `undefined`. `type` is never set: only the compiler needs
 * it.
 */
export interface Check<T> {
  (value: unknown, name: string): string | undefined;
  type?: T;
  isOptional?: boolean;
}

/**
 * The flag tells `record` that the field may be absent. It is a type of its own so that `Fields`
 * can demand it.
 */
interface OptionalCheck<T> extends Check<T> {
  isOptional: true;
}

/** A check for every field of a record, so that none is forgotten when the record grows. */
export type Fields<T> = {
  /**
   * `-?` makes each key required here even if it is optional in `T`. A field that may be
   * `undefined` needs a check made by `optional`; the compiler refuses a plain one.
   */
  [K in keyof T]-?: undefined extends T[K] ? OptionalCheck<T[K]> : Check<T[K]>;
};

function is<T>(what: string, test: (value: unknown) => boolean): Check<T> {
  return (value, name) =>
    test(value) ? undefined : `${name} is ${JSON.stringify(value)}, not ${what}`;
}

export const text = is<string>("text", (value) => typeof value === "string");
/**
 * Refuses `NaN`, the infinities and numbers given as text.
 */
export const num = is<number>("a number", Number.isFinite);
export const int = is<number>("a whole number", Number.isInteger);
export const bool = is<boolean>("true or false", (value) => typeof value === "boolean");
/**
 * Takes both 12 and "12", but no sign, fraction or empty text.
 */
export const id = is<Id>("an id", (value) => /^\d+$/.test(String(value)));
/**
 * `JSON.parse` throws on malformed text, which counts as a failed test. The text "null" passes.
 */
export const json = is<JsonText>("JSON text", (value) => {
  try {
    return typeof value === "string" && JSON.parse(value) !== undefined;
  } catch {
    return false;
  }
});

export function just<const T>(...values: T[]): Check<T> {
  return is(`one of ${JSON.stringify(values)}`, (value) => values.includes(value as T));
}

/**
 * `Object.assign` puts the flag on a new function, so the given check stays as it was and can
 * still serve for required fields.
 */
export function optional<T>(check: Check<T>): OptionalCheck<T | undefined> {
  return Object.assign(
    (value: unknown, name: string) => (value === undefined ? undefined : check(value, name)),
    { isOptional: true as const },
  );
}

/**
 * The result isn't marked as optional: in a record the field may be null but has to be there.
 */
export function nullable<T>(check: Check<T>): Check<T | null> {
  return (value, name) => (value === null ? undefined : check(value, name));
}

export function list<T>(check: Check<T>): Check<T[]> {
  return (value, name) => {
    if (!Array.isArray(value)) return `${name} is not a list`;
    return value.map((item, index) => check(item, `${name}[${index}]`)).find(Boolean);
  };
}

/** Checks a record. Refuses unknown fields, since most of them are misspelt. */
export function record<T>(fields: Fields<T>): Check<T> {
  const checks = Object.entries<Check<unknown>>(fields);
  return (value, name) => {
    if (typeof value !== "object" || value === null || Array.isArray(value)) {
      return `${name} is not a record`;
    }
    // Each known field is taken out once it has passed, so whatever is left at the end is unknown.
    const given = new Map(Object.entries(value));
    for (const [field, check] of checks) {
      if (!given.has(field) && !check.isOptional) return `${name} lacks "${field}"`;
      const complaint = check(given.get(field), `${name}.${field}`);
      if (complaint) return complaint;
      given.delete(field);
    }
    const [unknown] = given.keys();
    return unknown === undefined ? undefined : `${name} has an unknown field "${unknown}"`;
  };
}

/** Checks only these fields of a record and ignores all others. */
export function open<T>(checks: { [K in keyof T]?: Check<unknown> }): Check<T> {
  // Fields named here still have to be present unless their check is optional.
  const check = record(checks as Fields<object>);
  return (value, name) => {
    // Null and `undefined` count as an empty record, so they pass only if all the named checks are
    // optional.
    const given = Object.entries(value ?? {}).filter(([field]) => field in checks);
    return check(Object.fromEntries(given), name);
  };
}

export function either<T extends unknown[]>(
  ...checks: { [I in keyof T]: Check<T[I]> }
): Check<T[number]> {
  // One passing check is enough. If none passes, the complaints of all are joined.
  return (value, name) => {
    const complaints = checks.map((check) => check(value, name));
    return complaints.includes(undefined) ? undefined : complaints.join(", or ");
  };
}
