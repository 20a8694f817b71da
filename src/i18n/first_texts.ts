import { getText as getAnyText, texts } from "./manager";
import type { FirstTextKey, FirstTexts, ValuesFor } from "./text_types";

// What may show before a server has answered looks its texts up here, and the linter sees to it: to
// the compiler there are no others than those in `nls/root/first.ts`.

export const getText: <const Key extends FirstTextKey>(
  key: Key,
  ...values: ValuesFor<Key, FirstTextKey>
) => string = getAnyText;

export const firstTexts = (): FirstTexts => texts;
