/*
 * Checks the English table as plain data. `textsIn` flattens the nested sections into pairs of
 * dotted path and text, and `pathsWhere` keeps the paths whose text meets a condition, so a failed
 * expectation names the keys to look at.
 */
import { html, render } from "lit-html";
import { expect, test } from "vitest";
import { messageMarkup } from "@/i18n/markup";
import type { Entry, Section } from "@/i18n/overlay";
import { translations } from "./translations";

// The other languages' test checks that each text keeps its key, placeholders, markup and outer
// blanks, and names the text that differs.

const textsIn = (section: Section, path = ""): [string, string][] =>
  Object.entries(section).flatMap(([key, entry]: [string, Entry]) =>
    typeof entry === "object" ? textsIn(entry, `${path}${key}.`) : [[path + key, String(entry)]],
  );
const pathsWhere = (test: (text: string, path: string) => boolean) =>
  textsIn(translations).flatMap(([path, text]) => (test(text, path) ? path : []));

test("no English text is missing or unfinished, except for a few that are empty on purpose", () => {
  // Sorting makes the result independent of the order in the table. A new text that is blank on
  // purpose has to be added to this list.
  expect(pathsWhere((text) => !text.trim()).sort()).toEqual([
    "nestAccount.accountConnectScreenText2",
    "nestAccount.accountDisconnectScreenText2",
    "nestAccount.accountScreenTitle",
    "serviceLimitedStoredVideoTitle",
    "servicePackage.ServicePackagePeriods.NONE",
    "servicePackage.ServicePackagePeriods.ONCE",
  ]);
  // A text that merely repeats its key counts as unfinished if it looks like an identifier. "AWAY"
  // under `thermostatModeAWAY` ends the path too, but has no underscore or change from small to
  // capital letter, so it passes.
  const isKey = (text: string, path: string) => path.endsWith(text) && /[a-z][A-Z]|_/.test(text);
  expect(pathsWhere((text, path) => isKey(text, path) || /todo|tbd/i.test(text))).toEqual([]);
});

test("English texts have only placeholders that can be filled in and markup that can be drawn", () => {
  const page = document.createElement("div");
  const isShownAsItStands = (text: string) => {
    render(html`${messageMarkup(text)}`, page);
    // Placeholders such as `{{name}}` or `{0}` may remain after drawing, so they are taken out
    // first. Any brace, `<` or entity still left was drawn literally: `{{name}` would leave its
    // braces behind.
    const shown = page.textContent?.replace(/\{\{\w+\}\}|\{\d\}/g, "") ?? "";
    return /[{}<]|&#?\w+;/.test(shown);
  };
  // Only texts with a special character are rendered; the others can't fail this check.
  expect(pathsWhere((text) => /[{}<&]/.test(text) && isShownAsItStands(text))).toEqual([]);
});
