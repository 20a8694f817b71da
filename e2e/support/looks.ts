import type { Page } from "playwright-core";

/** What is different when a phone shows the page. */
export interface Look {
  size?: { width: number; height: number };
  /** In percent, as browsers and iPhones enlarge text: by the page's font size. */
  text?: number;
  /**
   * In percent, as Android enlarges text: every computed font size, even where the styles limit it.
   */
  androidText?: number;
}

/**
 * Shows a page as such a phone would. This also hyphenates long words, since the browser here has
 * no dictionary for it. Resolves to a function that undoes all of it.
 */
export async function dress(page: Page, look: Look): Promise<() => Promise<void>> {
  const viewport = page.viewportSize();
  if (look.size) await page.setViewportSize(look.size);
  await page.evaluate(putOn, look);
  return async () => {
    await page.evaluate(() => window.undress?.());
    if (look.size && viewport) await page.setViewportSize(viewport);
  };
}

declare global {
  interface Window {
    undress?: () => void;
  }
}

/** Runs in the page. */
function putOn({ text, androidText = 100 }: Look): void {
  const vowels = "aeiouyàáâäåæèéêíóôöøúüýαάεέηήιίοόυύωώаеёиоуыэюя";
  // Matches the beginning of a syllable with at least five letters on either side.
  const joint = new RegExp(`(?<=^\\p{L}{5,})(?=[^${vowels}][${vowels}])(?=\\p{L}{5,}$)`, "giu");
  const divide = (words: string) =>
    words.replace(/\p{L}{12,}/gu, (word) => word.replace(joint, "\u00ad"));

  const divided = new Map<Text, string>();
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    const isDivided = node.parentElement && getComputedStyle(node.parentElement).hyphens === "auto";
    if (isDivided && divide(node.data) !== node.data) divided.set(node, node.data);
  }
  for (const [node, whole] of divided) node.data = divide(whole);

  const { style: root } = document.documentElement;
  const fontSize = root.fontSize;
  if (text) root.fontSize = `${text}%`;
  const zoom = androidText / 100;
  root.setProperty("--text-zoom", String(zoom));
  const enlarged = zoom === 1 ? [] : [...document.body.querySelectorAll<HTMLElement>("*")];
  const sizes = enlarged.map((element) => Number.parseFloat(getComputedStyle(element).fontSize));
  enlarged.forEach(({ style }, index) => {
    style.setProperty("font-size", `${(sizes[index] ?? 0) * zoom}px`, "important");
  });

  window.undress = () => {
    root.fontSize = fontSize;
    root.removeProperty("--text-zoom");
    for (const { style } of enlarged) style.removeProperty("font-size");
    for (const [node, whole] of divided) if (node.data === divide(whole)) node.data = whole;
  };
}
