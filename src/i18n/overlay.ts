export interface Section {
  readonly [key: string]: Entry;
}
export type Entry = string | Section | undefined;

/**
 * Lays a language's table over the English one, text by text. The language may add keys, but it
 * can't replace a text by a section or a section by a text.
 */
export function overlay(english: Section, translated: Section): Section {
  const merged: Record<string, Entry> = { ...translated, ...english };
  for (const [key, entry] of Object.entries(english)) {
    const other = translated[key];
    if (typeof entry === "object" && typeof other === "object") merged[key] = overlay(entry, other);
    else if (typeof entry === typeof other) merged[key] = other;
  }
  return merged;
}
