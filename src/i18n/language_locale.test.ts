/*
 * Checks the names found for language codes, whatever their case.
 */
import { expect, test } from "vitest";
import { findLocaleNames } from "./language_locale";

// "constructor" is a property that plain objects inherit, and it must not count as a language.
test.each([
  ["es", "español"],
  ["da", "Dansk"],
  ["en-US", "English"],
  ["pt-BR", "português (Brasil)"],
  ["ES-cl", "español (Chile)"],
  ["sr--#Latn", undefined],
  ["xx", undefined],
  ["constructor", undefined],
])("%s is shown as %s", (code, localName) => {
  expect(findLocaleNames(code)?.localName).toBe(localName);
});
