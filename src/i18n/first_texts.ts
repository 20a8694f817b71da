import { getText as getAnyText, texts } from "./manager";
import type { FirstTextKey, FirstTexts, ValuesFor } from "./text_types";

// Texts for whatever may show before a server has answered. The linter keeps these modules from
// importing the whole table, so the compiler only knows the texts in `nls/root/first.ts` here.

export const getText: <const Key extends FirstTextKey>(
  key: Key,
  ...values: ValuesFor<Key, FirstTextKey>
) => string = getAnyText;

export const firstTexts = (): FirstTexts => texts;
