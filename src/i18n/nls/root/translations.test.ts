import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import type { Entry, Section } from "@/i18n/overlay";
import contents from "./contents.json";
import { translations } from "./translations";

const textsIn = (section: Section, path = ""): [string, string][] =>
  Object.entries(section).flatMap(([key, entry]: [string, Entry]) =>
    typeof entry === "object" ? textsIn(entry, `${path}${key}.`) : [[path + key, String(entry)]],
  );
const texts = textsIn(translations);
const pathsWhere = (test: (text: string, path: string) => boolean) =>
  texts.filter(([path, text]) => test(text, path)).map(([path]) => path);

test("has every key under its exact name", () => {
  expect(texts).toHaveLength(2269);

  const sections: Record<string, string[]> = {};
  for (const [path] of texts) {
    const section = path.match(/^[^.]+(?=\.)/)?.[0] ?? "topLevel";
    sections[section] = [...(sections[section] ?? []), path];
  }
  const checksums = Object.entries(sections).map(([section, paths]) => [
    section,
    createHash("sha1").update(paths.sort().join("\n")).digest("hex").slice(0, 8),
  ]);
  expect(Object.fromEntries(checksums)).toEqual(contents.keyChecksums);
});

test("words every text", () => {
  expect(pathsWhere((text) => !text.trim()).sort()).toEqual(contents.empty);
  expect(pathsWhere((text) => text !== text.trim()).sort()).toEqual(contents.outerBlanks);

  const isKey = (text: string, path: string) => path.endsWith(text) && /[a-z][A-Z]|_/.test(text);
  expect(pathsWhere((text, path) => isKey(text, path) || /todo|tbd/i.test(text))).toEqual([]);
});

test("holds the placeholders and the markup that its readers know, and no others", () => {
  const found = texts.flatMap(([path, text]) => {
    const parts = text.match(/\{\{.*?\}\}|\{\d\}|<[^>]*>|&#?\w+;/g);
    return parts ? [[path, parts.join(" ")]] : [];
  });
  expect(Object.fromEntries(found)).toEqual(contents.placeholdersAndMarkup);
});
