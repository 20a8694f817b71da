import type { Page } from "playwright-core";

/** How a phone shows a page, other than it was opened. */
export interface Look {
  size?: { width: number; height: number };
  /** In percent, as browsers and iPhones enlarge text. */
  text?: number;
  /** In percent, as Android does it: after all sizes and their limits have been reckoned. */
  androidText?: number;
}

/**
 * Shows a page as on such a phone, which also divides long words: this browser has no dictionary.
 * Gives what takes it back.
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
  // Before a syllable, with five letters on either side.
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
