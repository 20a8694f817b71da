/*
 * Checks how texts are looked up, filled in, overlaid with a translation and loaded step by step.
 * The loading tests choose the language through "app-locale" in the local storage. The imported
 * functions share the state of one manager module, so the last test imports a fresh one to see the
 * state before anything is loaded.
 */
import { expect, test, vi } from "vitest";
import { chooseLocale } from "./locale";
import { findText, getApplicationLocale, getText, loadTexts, texts, translations } from "./manager";
import { overlay } from "./overlay";

// `String.replace` would expand "$&" in a replacement string, so `fillIn` passes a function
// instead. It also goes over the text only once: a value such as "{{error}}" stays as it is, while
// the text's own placeholder becomes 7. Without values a placeholder remains, and a value without
// a placeholder is dropped.
test("a value is filled into a text unchanged, even if it looks like a placeholder", () => {
  expect(getText("byUser", { name: "$& {{name}}" })).toBe("By $& {{name}}");
  expect(getText(["errors", "UnkownError"], { errorId: 203 })).toContain("(203)");
  expect(getText(["errors", "ruleActionFailure"], { rule: "{{error}}", error: 7 })).toContain(
    "'{{error}}' couldn't be completed. Please try again later (7)",
  );
  const path = ["devicesSection", "popups", "addRepeaterFailures"] as const;
  expect(
    getText([...path, "VirtualDeviceIdAlreadyTakenError", "message"], { deviceName: "Hall" }),
  ).toMatch(/Remove Hall,.* add Hall to/);
  expect(findText("subjectEmail")).toBe("{{appName}} Password Reset");
  expect(getText("removedFor", { name: "Ann" })).toBe("Removed");
});

test("the compiler reports an unknown key or placeholder of a text", () => {
  // @ts-expect-error no such text
  expect(getText(["errors", "PasswordTooShort"])).toBeUndefined();
  // @ts-expect-error a section
  expect(getText("settings")).toBeUndefined();
  // @ts-expect-error another placeholder
  expect(getText("byUser", { user: "Ann" })).toBe("By {{name}}");
});

// `step` reads keys of objects only. A text's `length` is therefore not found, and neither is
// anything below `constructor`, which is a function.
test.each([
  ["an empty path", []],
  ["the path of a group of texts", ["settings"]],
  ["a path that goes on below a text", ["loading", "title"]],
  ["the length of a text", ["loading", "length"]],
  ["a path whose keys are joined by a dot", ["errors.UnkownError"]],
  ["a text that doesn't exist", ["errors", "PasswordTooShort"]],
  ["a path that leads through an object's `constructor`", ["errors", "constructor", "name"]],
  ["a group that doesn't exist", ["nowhere", "title"]],
])("`findText` returns nothing for %s", (_case, path) => {
  expect(findText(path, { rule: "a" })).toBeUndefined();
});

test("when a template looks up a text, further keys after the text's own are ignored", () => {
  // Widens the keys to plain strings, which turns off the compiler's check of known paths.
  const lookUp = (...keys: (string | undefined)[]) => translations(...keys);
  expect(lookUp("popupOk", "x")).toBe("OK");
  expect(lookUp("ftr", "registarion")).toBe(texts.ftr.registarion);
  expect(lookUp("byUser")).toBe("By {{name}}");
  for (const keys of [["ftr"], ["ftr", "x"], ["ftr", undefined, "registarion"], [""], []]) {
    expect(lookUp(...keys)).toBeUndefined();
  }
});

// An empty translation counts as one. Where one side has a group and the other a text, English
// wins, as for `e` and `g`.
test("a translation replaces the English texts one by one, and what it lacks stays English", () => {
  const english = { a: "A", b: { c: "C", d: "D" }, e: { f: "F" }, g: "G" };
  const translated = { a: "", b: { c: "C2", x: "X2" }, e: "E2", g: { h: "H2" }, y: "Y2" };
  expect(overlay(english, translated)).toEqual({
    a: "",
    b: { c: "C2", d: "D", x: "X2" },
    e: { f: "F" },
    g: "G",
    y: "Y2",
  });
});

// "es_CO" becomes "es-co" and matches a table regardless of case. "pt-BR" has no table, so the one
// starting with "pt-" is taken.
test.each([
  ["da", "da-DK"],
  ["ja", "ja-JP"],
  ["ru", "ru-RU"],
  ["es", "es-CL"],
  ["es_CO", "es-CO"],
  ["es-es", "es-ES"],
  ["pt-BR", "pt-PT"],
  ["en-GB", "en-US"],
  ["ko-KR", "en-US"],
  ["", "en-US"],
])("for the language %j, the app shows the texts of %s", (wanted, locale) => {
  expect(chooseLocale(wanted)).toBe(locale);
});

// The locale is the one really used, not the stored "ko".
test("the app is shown in English if the chosen language has no translation", async () => {
  localStorage.setItem("app-locale", "ko");
  await loadTexts();
  expect(getApplicationLocale()).toBe("en-US");
  expect(getText("loading")).toBe("Loading");
});

test("only the login screen's texts are there at the start, and all others are loaded later", async () => {
  // Makes the import below run the module again, with only the first texts in it.
  vi.resetModules();
  localStorage.setItem("app-locale", "da");
  const fresh = await import("./manager");
  expect(fresh.getText("loginPassword")).toBe("Password");
  await fresh.loadTexts();
  expect(fresh.getText("loginPassword")).toBe("Adgangskode");
  // The translation is there by now, but the English table still holds only the first texts.
  expect(fresh.hasAllTexts()).toBe(false);
  await fresh.loadAllTexts();
  expect(fresh.hasAllTexts()).toBe(true);
  expect(fresh.getText("loginPassword")).toBe("Adgangskode");
  expect(fresh.getText(["errors", "UnkownError"], { errorId: 1 })).toContain("ukendt fejl (1)");
});
