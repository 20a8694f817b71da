/*
 * Makes a Playwright page searchable by English texts while the app shows another language. The
 * English entries are paired with the translations that have the same keys, and a proxy around the
 * page rewrites each text given to a search into a pattern that fits the English or the translated
 * wording. Locators that such a call returns are wrapped as well, so a chained search is
 * translated at every step. All other calls go through to the real page.
 */
import type { Locator, Page } from "playwright-core";
import { translations as english } from "../../src/i18n/nls/root/translations";
import { overlay, type Section } from "../../src/i18n/overlay";

/** Returns a translated page in which tests can find things by their English texts. */
export async function inLanguage(page: Page, locale: string): Promise<Page> {
  // The locale is part of the path, so it has to be the name of a folder in `nls`, or the import
  // rejects.
  const { translations } = await import(`../../src/i18n/nls/${locale}/translations.ts`);
  const pairs = pairUp(english, overlay(english, translations));

  /** Returns patterns for the translations of those English texts that `isMeant` accepts. */
  const find = (isMeant: (text: string) => boolean) =>
    pairs.filter(([text]) => isMeant(text)).map(([, other]) => toPattern(other));
  /** Returns patterns for a text that ends with a name, such as the button "Delete Front door". */
  const findWithName = (text: string) =>
    pairs
      .filter(
        ([start]) =>
          start.length > 2 && text.startsWith(start) && /^:? /.test(text.slice(start.length)),
      )
      .map(([start, other]) => toPattern(other) + quote(text.slice(start.length)));
  /** Returns patterns for a text that begins with a name, such as "Garden lights is". */
  const findBehindName = (text: string) =>
    pairs
      .filter(([end]) => end.length > 1 && text.endsWith(` ${end}`))
      .map(([end, other]) => quote(text.slice(0, -end.length)) + toPattern(other));
  const translate = (given: unknown, isExact = false): unknown => {
    if (typeof given === "string") {
      const words = given.toLowerCase();
      // Follows Playwright's rule that a plain text may be found anywhere within a longer one,
      // unless the search is exact.
      const isMeant = (text: string) =>
        isExact ? text.toLowerCase() === words : text.toLowerCase().includes(words);
      // The given text stays first among the alternatives, so names that are in no translation,
      // such as those of devices, are still found.
      const found = [
        quote(given),
        ...find(isMeant),
        ...findWithName(given),
        ...findBehindName(given),
      ].join("|");
      // The group is needed for an exact search: without it, `^` would bind to the first
      // alternative only and `$` to the last.
      return new RegExp(isExact ? `^(${found})$` : found, "i");
    }
    if (!(given instanceof RegExp)) return given;
    const { source } = given;
    // Without its anchors, /^Delete Garten/ becomes "Delete Garten", which `findWithName` can
    // split into the known "Delete" and the name " Garten".
    const text = source.replace(/^\^|\$$/g, "");
    const found = [...find((entry) => given.test(entry)), ...findWithName(text)];
    const [start, end] = [source.startsWith("^") ? "^" : "", source.endsWith("$") ? "$" : ""];
    // The anchors return around the group of translations. Without any translation the pattern
    // stays as it was, flags included.
    return found.length ? new RegExp(`${source}|${start}(${found.join("|")})${end}`, "i") : given;
  };
  const wrap = <T extends Page | Locator>(found: T): T =>
    new Proxy(found, {
      get(target, key) {
        const value = Reflect.get(target, key);
        if (typeof value !== "function") return value;
        return (first: unknown, options?: Record<string, unknown>, ...rest: unknown[]) => {
          const given = [first, options, ...rest];
          if (key === "getByText" || key === "getByLabel")
            given[0] = translate(first, !!options?.exact);
          if (key === "filter") {
            const { hasText, ...others } = first as { hasText?: unknown };
            given[0] = hasText ? { ...others, hasText: translate(hasText) } : first;
          }
          if (key === "getByRole" && options?.name !== undefined) {
            given[1] = { ...options, name: translate(options.name, !!options.exact) };
          }
          // Runs on the real object, not on the proxy. Methods that return a promise give no
          // locator here, so their results stay unwrapped.
          const result = value.apply(target, given);
          return isLocator(result) ? wrap(result) : result;
        };
      },
    });
  return wrap(page);
}

/**
 * Texts become parts of patterns, so "Are you sure?" has to turn into "Are you sure\?", or the
 * "r"-like last letter would count as optional.
 */
const quote = (text: string) => text.replace(/[.*+?^${}()|[\]\\/]/g, "\\$&");

const isLocator = (result: unknown): result is Locator =>
  typeof result === "object" && result !== null && "boundingBox" in result;

/** Returns a pattern for a translation, in which values and tags may be anything. */
const toPattern = (text: string) =>
  text
    .split(/\{\{\w+\}\}|<[^>]+>/)
    .map(quote)
    .join(".*");

/**
 * Flattens nested sections into pairs of texts. Entries without a counterpart of the same kind are
 * left out, and so are blank ones, since an empty alternative would match everything.
 */
function pairUp(from: Section, to: Section): [string, string][] {
  return Object.entries(from).flatMap(([key, entry]): [string, string][] => {
    const other = to[key];
    if (typeof entry === "object" && typeof other === "object") return pairUp(entry, other);
    if (typeof entry !== "string" || typeof other !== "string") return [];
    return entry.trim() && other.trim() ? [[entry.trim(), other.trim()]] : [];
  });
}
