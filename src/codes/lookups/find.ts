type Table = Readonly<Record<string, unknown>>;
type Name<T> = keyof T & string;
type Code<T> = T[Name<T>];
type AnyLike<V> = V extends number ? number : V extends string ? string : V;

/**
 * Returns the code of a name. A name written as a literal must be in the table; for any other
 * string the result may be `undefined`.
 */
interface CodeByName<T> {
  <N extends Name<T>>(name: N): T[N];
  <N extends string>(name: string extends N ? N : never): Code<T> | undefined;
}

// The annotations below let a bundle leave out the tables that it does not use.

/* @__NO_SIDE_EFFECTS__ */
export function codeByName<const T extends Table>(table: T): CodeByName<T> {
  return (name: string) => (Object.hasOwn(table, name) ? table[name] : undefined) as never;
}

/** Finds the first name with exactly this code: the text "16" isn't the number 16. */
/* @__NO_SIDE_EFFECTS__ */
export function nameByCode<const T extends Table>(table: T) {
  return (code: AnyLike<Code<T>> | null | undefined) =>
    (Object.keys(table) as Name<T>[]).find((name) => table[name] === code);
}

/** Like `nameByCode`, but compares as text, so that "16" finds the number 16. */
/* @__NO_SIDE_EFFECTS__ */
export function looseNameByCode<const T extends Table>(table: T) {
  return (code: number | string | null | undefined) =>
    (Object.keys(table) as Name<T>[]).find((name) => String(table[name]) === String(code));
}

/** Returns the name for a code, from a table whose keys are the codes. */
/* @__NO_SIDE_EFFECTS__ */
export function nameAt<const T extends Table>(table: T) {
  return (code: number | string | null | undefined) =>
    Object.hasOwn(table, String(code)) ? (table[String(code)] as Code<T>) : undefined;
}
