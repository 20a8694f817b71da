import type { Locator, Page } from "playwright-core";
import { translations as english } from "../../src/i18n/nls/root/translations";
import { overlay, type Section } from "../../src/i18n/overlay";

/** Finds things in a translated page by their English words, as the tests name them. */
export async function inLanguage(page: Page, locale: string): Promise<Page> {
  const { translations } = await import(`../../src/i18n/nls/${locale}/translations.ts`);
  const words = new Map<string, Set<string>>();
  collect(english, overlay(english, translations), words);

  /** One English text may have several translations. */
  const alternatives = (text: string) =>
    [text, ...(words.get(text.toLowerCase()) ?? [])].map(quote).join("|");
  const translate = (given: unknown, isExact = false): unknown => {
    if (typeof given === "string") {
      return new RegExp(isExact ? `^(${alternatives(given)})$` : alternatives(given), "i");
    }
    if (!(given instanceof RegExp)) return given;
    const source = given.source.replace(/[^^$|]+/g, (text) => `(${text}|${alternatives(text)})`);
    return new RegExp(source, "i");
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
          if (key === "getByRole" && options?.name !== undefined) {
            given[1] = { ...options, name: translate(options.name, !!options.exact) };
          }
          const result = value.apply(target, given);
          return isLocator(result) ? wrap(result) : result;
        };
      },
    });
  return wrap(page);
}

const quote = (text: string) => text.replace(/[.*+?^${}()|[\]\\/]/g, "\\$&");

const isLocator = (result: unknown): result is Locator =>
  typeof result === "object" && result !== null && "boundingBox" in result;

function collect(from: Section, to: Section, words: Map<string, Set<string>>): void {
  for (const [key, entry] of Object.entries(from)) {
    const other = to[key];
    if (typeof entry === "object" && typeof other === "object") collect(entry, other, words);
    if (typeof entry !== "string" || typeof other !== "string") continue;
    const text = entry.toLowerCase();
    words.set(text, (words.get(text) ?? new Set()).add(other));
  }
}
