import type { firstTexts } from "./nls/root/first";
import type { translations } from "./nls/root/translations";

type Root = typeof translations;
type First = typeof firstTexts;

type PathsOf<Node, Skipped = never> = {
  [Key in keyof Node & string]: Node[Key] extends string
    ? Node[Key] extends Skipped
      ? never
      : readonly [Key]
    : readonly [Key, ...PathsOf<Node[Key], Skipped>];
}[keyof Node & string];

/** A text at the root of the table has a short form: its key instead of a path. */
type WithShortForm<Path> = Path | (Path extends readonly [infer Key] ? Key : never);

type TextAt<Node, Path> = Path extends readonly [infer Key, ...infer Rest]
  ? Key extends keyof Node
    ? TextAt<Node[Key], Rest>
    : never
  : Node;

type PlaceholdersIn<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? Name | PlaceholdersIn<Rest>
  : never;

type Widened<Node> = {
  readonly [Key in keyof Node]: Node[Key] extends string ? string : Widened<Node[Key]>;
};

/** The table at run time: the English keys with texts in any language. */
export type Texts = Widened<Root>;

/** The keys that lead from the root of the table to a text. */
export type TextPath = PathsOf<Root>;

export type TextKey = WithShortForm<TextPath>;

/** The same for the texts that are there from the start. */
export type FirstTexts = Widened<First>;
export type FirstTextKey = WithShortForm<PathsOf<First>>;

/**
 * The keys of texts without placeholders, for data that names its texts: rows, tabs and dialogs.
 */
export type PlainTextKey = WithShortForm<PathsOf<Root, `${string}{{${string}`>>;
export type PlainFirstTextKey = WithShortForm<PathsOf<First, `${string}{{${string}`>>;

export type Values = Readonly<Record<string, string | number>>;

type NamesIn<Key extends TextKey> = PlaceholdersIn<TextAt<Root, Key extends string ? [Key] : Key>>;

/**
 * The values that a text needs. With a key that the table lacks, no values are asked for, so that
 * the compiler complains about the key and not about missing values.
 */
export type ValuesFor<Key extends TextKey, Known = TextKey> = [NamesIn<Key>] extends [never]
  ? [values?: Values]
  : [Known] extends [Key]
    ? [values?: Values]
    : [values: Readonly<Record<NamesIn<Key>, string | number>>];
