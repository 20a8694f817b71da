import { reportError } from "@/base/report_error";
import { chooseLocale } from "./locale";
import { firstTexts } from "./nls/root/first";
import { type Entry, overlay, type Section } from "./overlay";
import type { TextKey, TextPath, Texts, Values, ValuesFor } from "./text_types";

const localeTables = import.meta.glob<{ translations: Section }>([
  "./nls/*/translations.ts",
  "!./nls/root/translations.ts",
]);

let english: Section = firstTexts;
/** The table of the user's language. There is none for English. */
let translated: Section | undefined;

/**
 * The whole table in the user's language. Read it when a text is needed, not on import: until the
 * first request is sent or a screen follows the login, it holds only the first texts.
 */
export let texts = firstTexts as unknown as Texts;
let locale = "en-US";

function layTexts(): void {
  texts = (translated ? overlay(english, translated) : english) as Texts;
}

/**
 * Loads the texts of the chosen language, or else of the phone's. The first English texts are in
 * the bundle.
 */
export async function loadTexts(): Promise<void> {
  locale = chooseLocale(localStorage.getItem("app-locale") || navigator.language);
  await loadTranslation();
}

const findTable = () => localeTables[`./nls/${locale}/translations.ts`];

/** Whether English is shown since the table of the user's language couldn't be loaded. */
export const isLanguageLost = (): boolean => !translated && findTable() !== undefined;

/** How long to wait for a language's table, in milliseconds. After that the app shows English. */
const patience = 3000;

let coming: Promise<void> | undefined;

export function loadTranslation(): Promise<void> {
  coming ??= Promise.race([
    fetchTranslation().finally(() => (coming = undefined)),
    new Promise<void>((resolve) => setTimeout(resolve, patience)),
  ]);
  return coming;
}

async function fetchTranslation(): Promise<void> {
  try {
    const table = await findTable()?.();
    if (!table) return;
    translated = table.translations;
    layTexts();
    document.documentElement.lang = locale;
  } catch (error) {
    reportError(error);
  }
}

export const hasAllTexts = (): boolean => english !== firstTexts;

/** Loads the English texts that the login doesn't need. */
export async function loadAllTexts(): Promise<void> {
  if (hasAllTexts()) return;
  english = (await import("./nls/root/translations")).translations;
  layTexts();
}

/** The locale of the user's language, such as "da-DK". */
export function getApplicationLocale(): string {
  return locale;
}

/** Returns the text for a key or a path of keys, with its placeholders filled in. */
export function getText<const Key extends TextKey>(key: Key, ...values: ValuesFor<Key>): string {
  return findText(key, values[0]) as string;
}

/** Like `getText`, for keys built at run time, which may lead to no text. */
export function findText(key: string | readonly string[], values?: Values): string | undefined {
  const path = typeof key === "string" ? [key] : key;
  const entry = path.reduce<Entry>(step, texts);
  return typeof entry === "string" ? fillIn(entry, values) : undefined;
}

/**
 * Like `getText`, for templates: follows the keys to the first text and returns it without filling
 * in placeholders. The compiler checks keys that are known when the code is written.
 */
export function translations<const Keys extends readonly (string | undefined)[]>(
  ...keys: string extends Keys[number] ? Keys : TextPath
): string | undefined {
  let entry: Entry = texts;
  for (const key of keys as readonly (string | undefined)[]) {
    entry = key ? step(entry, key) : undefined;
    if (typeof entry !== "object") break;
  }
  return typeof entry === "string" ? entry : undefined;
}

/** Replaces each "{{name}}" by its value. A placeholder inside a value stays as it is. */
export function fillIn(text: string, values: Values = {}): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}

function step(entry: Entry, key: string): Entry {
  return typeof entry === "object" ? entry[key] : undefined;
}
