import { translations as tables } from "./nls/translations";

/** The complete one of the Spanish tables whose country isn't the phone's. */
const mainLocales: Record<string, string> = { es: "es-CL" };

/** The table for a stored choice ("da") or a phone's language ("pt-BR"); English if there is none. */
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
