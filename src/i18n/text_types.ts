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

/** A text at the root may be named by its key alone. */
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

/** The table as it is read at run time: English keys, texts in any language. */
export type Texts = Widened<Root>;

/** The keys that lead from the root of the table to a text. */
export type TextPath = PathsOf<Root>;

export type TextKey = WithShortForm<TextPath>;

/** The same for what is there from the start on. */
export type FirstTexts = Widened<First>;
export type FirstTextKey = WithShortForm<PathsOf<First>>;

/** The key of a text without placeholders: what rows, tabs and dialogs name their texts with. */
export type PlainTextKey = WithShortForm<PathsOf<Root, `${string}{{${string}`>>;
export type PlainFirstTextKey = WithShortForm<PathsOf<First, `${string}{{${string}`>>;

export type Values = Readonly<Record<string, string | number>>;

type NamesIn<Key extends TextKey> = PlaceholdersIn<TextAt<Root, Key extends string ? [Key] : Key>>;

/**
 * The values that a text asks for. A key that the table lacks is taken for any key, and must not
 * be told to bring everyone's values: the complaint is then about the key.
 */
export type ValuesFor<Key extends TextKey, Known = TextKey> = [NamesIn<Key>] extends [never]
  ? [values?: Values]
  : [Known] extends [Key]
    ? [values?: Values]
    : [values: Readonly<Record<NamesIn<Key>, string | number>>];
