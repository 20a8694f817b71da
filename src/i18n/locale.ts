import { translations as tables } from "./nls/translations";

/** The table for Spanish in countries without a table of their own: the complete one. */
const mainLocales: Record<string, string> = { es: "es-CL" };

/**
 * Returns the table for a stored choice ("da") or a phone's language ("pt-BR"), or English if there
 * is none.
 */
export function chooseLocale(wanted: string): string {
  const locales = Object.keys(tables).filter((name) => name !== "root");
  const code = wanted.replace("_", "-").toLowerCase();
  const [language = ""] = code.split("-");
  return (
    locales.find((locale) => locale.toLowerCase() === code) ??
    mainLocales[language] ??
    locales.find((locale) => locale.startsWith(`${language}-`)) ??
    "en-US"
  );
}
