export interface Section {
  readonly [key: string]: Entry;
}
export type Entry = string | Section | undefined;

/**
 * A language's table over the English one, down to single texts. The language may add keys, but
 * whether a key is a text or a section is for the English table to say.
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
