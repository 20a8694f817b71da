import type { Page } from "playwright-core";
import { translations as english } from "../../src/i18n/nls/root/translations";
import { overlay, type Section } from "../../src/i18n/overlay";

/** How somebody's phone shows the app. */
export interface Look {
  /** Width and height, such as "320x568". */
  size?: string;
  /** The name of a table, such as "de-DE". */
  language?: string;
  /** In percent, as browsers and iPhones enlarge text. */
  text?: number;
  /** In percent, as Android does it: after all sizes and their limits have been reckoned. */
  androidText?: number;
}

/**
 * Shows a screen as it looks on such a phone. Its texts are replaced where they stand, so that the
 * way to it can be told in English. Gives what takes all back.
 */
export async function dress(page: Page, look: Look): Promise<() => Promise<void>> {
  const viewport = page.viewportSize();
  const [width, height] = look.size?.split("x").map(Number) ?? [];
  if (width && height) await page.setViewportSize({ width, height });
  const say = look.language ? await phrasebook(look.language) : (text: string) => text;
  const texts = await page.evaluate(findTexts);
  const said = texts.map(({ data, isDivided }) => (isDivided ? hyphenate(say(data)) : say(data)));
  await page.evaluate(putOn, [said, look] as const);
  return async () => {
    await page.evaluate(() => window.undress?.());
    if (viewport) await page.setViewportSize(viewport);
  };
}

declare global {
  interface Window {
    /** What is about to be replaced, as `findTexts` found it. */
    texts?: Text[];
    undress?: () => void;
  }
}

/** Runs in the page. */
function findTexts() {
  const nodes: Text[] = [];
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    // What may end a line after a stroke is one text all the same.
    const previous = nodes.at(-1);
    if (
      previous &&
      node.previousElementSibling?.localName === "wbr" &&
      node.parentElement === previous.parentElement
    ) {
      previous.data += `\u200b${node.data}`;
      node.data = "";
    } else if (node.data.trim()) nodes.push(node);
  }
  window.texts = nodes;
  return nodes.map(({ data, parentElement }) => ({
    data,
    isDivided: parentElement !== null && getComputedStyle(parentElement).hyphens === "auto",
  }));
}

/** Runs in the page. */
function putOn([said, { language, text, androidText = 100 }]: readonly [string[], Look]): void {
  const measure = (element: Element): number => {
    const copy = element.cloneNode(true) as HTMLElement;
    copy.style.cssText =
      "position: absolute; font-size: 100px; inline-size: min-content; hyphens: none; overflow-wrap: normal";
    element.parentElement?.append(copy);
    const width = copy.offsetWidth;
    copy.remove();
    return width / 100;
  };
  const root = document.documentElement;
  const { texts: nodes = [] } = window;
  const { lang } = root;
  const originals = nodes.map(({ data }) => data);
  root.lang = language ?? lang;
  nodes.forEach((node, index) => {
    node.data = said[index] ?? node.data;
  });
  // They were measured in English.
  for (const element of document.querySelectorAll<HTMLElement>('[style*="--longest"]')) {
    const alike = element.matches(".fitted") ? [element] : element.querySelectorAll(".fitted");
    element.style.setProperty("--longest", String(Math.max(...[...alike].map(measure))));
  }
  if (text) root.style.fontSize = `${text}%`;
  const zoom = androidText / 100;
  root.style.setProperty("--text-zoom", String(zoom));
  const enlarged = zoom === 1 ? [] : [...document.body.querySelectorAll<HTMLElement>("*")];
  const sizes = enlarged.map((element) => Number.parseFloat(getComputedStyle(element).fontSize));
  enlarged.forEach(({ style }, index) => {
    style.setProperty("font-size", `${(sizes[index] ?? 0) * zoom}px`, "important");
  });
  window.undress = () => {
    root.lang = lang;
    root.style.removeProperty("font-size");
    root.style.removeProperty("--text-zoom");
    for (const { style } of enlarged) style.removeProperty("font-size");
    nodes.forEach((node, index) => {
      if (node.data === said[index]) node.data = originals[index] ?? "";
    });
  };
}

const vowels = "aeiouyàáâäåæèéêíóôöøúüýαάεέηήιίοόυύωώаеёиоуыэюя";
const joint = new RegExp(`(?<=^\\p{L}{5,})(?=[^${vowels}][${vowels}])(?=\\p{L}{5,}$)`, "giu");

/** Phones know where a long word may be divided. Here no dictionary is at hand, and its vowels tell. */
const hyphenate = (text: string) =>
  text.replace(/\p{L}{12,}/gu, (word) => word.replace(joint, "\u00ad"));

/** Finds a text in another language, also one with values filled in. */
async function phrasebook(language: string): Promise<(text: string) => string> {
  const table = await import(`../../src/i18n/nls/${language}/translations.ts`);
  const pairs = pairUp(english, overlay(english, table.translations));
  const plain = new Map(pairs.toReversed());
  const patterns = pairs
    .filter(
      ([from]) => /\{\{\w+\}\}/.test(from) && /\p{L}{3}/u.test(from.replace(/\{\{\w+\}\}/g, "")),
    )
    .map(([from, to]) => ({ pattern: toPattern(from), to }));
  return (text) => {
    const words = text.replaceAll("\u200b", "").trim();
    const found = plain.get(words) ?? fillIn(words, patterns);
    return found
      ? text.replace(/\S.*\S|\S/s, () => found.replace(/(?<=\p{L}\/)(?=\p{L})|(?=@)/gu, "\u200b"))
      : text;
  };
}

function fillIn(words: string, patterns: { pattern: RegExp; to: string }[]): string | undefined {
  for (const { pattern, to } of patterns) {
    const values = pattern.exec(words)?.groups;
    if (values) return to.replace(/\{\{(\w+)\}\}/g, (_, name) => values[name] ?? "");
  }
  return undefined;
}

function pairUp(from: Section, to: Section): [string, string][] {
  return Object.entries(from).flatMap(([key, text]): [string, string][] => {
    const other = to[key];
    if (typeof text === "object" && typeof other === "object") return pairUp(text, other);
    if (typeof text !== "string" || typeof other !== "string") return [];
    // The page has what stands between tags as texts of their own.
    const [parts = [], others = []] = [text, other].map((words) => words.split(/<[^>]+>/));
    const pieces = parts.length === others.length ? parts : [];
    return [
      [text.trim(), other.trim()],
      ...pieces.map((part, index): [string, string] => [part.trim(), others[index]?.trim() ?? ""]),
    ];
  });
}

function toPattern(text: string): RegExp {
  const seen = new Set<string>();
  const parts = text.split(/\{\{(\w+)\}\}/).map((part, index) => {
    if (index % 2 === 0) return part.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    if (seen.has(part)) return `\\k<${part}>`;
    seen.add(part);
    return `(?<${part}>.+)`;
  });
  return new RegExp(`^${parts.join("")}$`, "s");
}
