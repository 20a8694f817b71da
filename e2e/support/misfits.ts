import type { Page } from "playwright-core";

/**
 * Returns words that are cut off, broken without a hyphen, or wider than the box that they are in.
 */
export function findMisfits(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const faults = new Set<string>();
    const range = document.createRange();

    /**
     * Returns the box that a text has to fit: the nearest element with a background or a shadow, or
     * one that cuts off what is too wide.
     */
    const findBox = (element: Element | null): Element => {
      if (!element?.parentElement) return document.documentElement;
      const { display, overflowX, backgroundColor, boxShadow } = getComputedStyle(element);
      const isBox = display !== "inline" && display !== "contents";
      const isSeen =
        overflowX !== "visible" || boxShadow !== "none" || !/, 0\)$/.test(backgroundColor);
      return isBox && isSeen ? element : findBox(element.parentElement);
    };

    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const node = walker.currentNode as Text;
      const parent = node.parentElement;
      if (!parent || !node.data.trim()) continue;
      // Tables scroll, collapsed notes open on a tap, and texts for screen readers need no room.
      if (parent.closest("select, .state-table, .is-collapsed, .visually-hidden")) continue;
      if (getComputedStyle(parent).visibility === "hidden") continue;
      const box = findBox(parent);
      const { left, right } = box.getBoundingClientRect();
      for (const { 0: word, index } of node.data.matchAll(/[^\s\u00ad\u200b/@.:–-]+/g)) {
        range.setStart(node, index);
        range.setEnd(node, index + word.length);
        // A serial number may be broken anywhere.
        if (/\d/.test(word)) continue;
        const rects = [...range.getClientRects()].filter(({ width }) => width > 0);
        const [first] = rects;
        // Such words belong to other slides or screens beside this one.
        if (!first || first.left >= innerWidth || first.right <= 0) continue;
        // A soft hyphen before the word counts as part of it, and is on the line before.
        const lines = new Set(rects.map(({ top }) => Math.round(top))).size;
        if (lines > (node.data[index - 1] === "\u00ad" ? 2 : 1)) faults.add(`"${word}" is broken`);
        const isWide = rects.some((rect) => rect.left < left - 1 || rect.right > right + 1);
        if (isWide) faults.add(`"${word}" is wider than ${box.className || box.localName}`);
      }
      const { textOverflow, webkitLineClamp } = getComputedStyle(box);
      const isCut =
        (textOverflow === "ellipsis" && box.scrollWidth > box.clientWidth) ||
        (webkitLineClamp !== "none" && box.scrollHeight > box.clientHeight + 1);
      if (isCut) faults.add(`"${box.textContent?.trim()}" is cut`);
    }
    return [...faults];
  });
}
