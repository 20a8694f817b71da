import { getText as getAnyText, texts } from "./manager";
import type { FirstTextKey, FirstTexts, ValuesFor } from "./text_types";

// Looks up texts for anything that may show before a server has answered. The linter doesn't let
// such modules use the whole table, and the compiler accepts only the texts of `nls/root/first.ts`
// here.

export const getText: <const Key extends FirstTextKey>(
  key: Key,
  ...values: ValuesFor<Key, FirstTextKey>
) => string = getAnyText;

export const firstTexts = (): FirstTexts => texts;
