import type { Page } from "playwright-core";

/** Returns everything that can be tapped or read but lies under the phone's bars or its notch. */
export function findCovered(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const { style: root } = document.documentElement;
    const reach = (side: string) =>
      Number.parseFloat(root.getPropertyValue(`--safe-area-inset-${side}`)) || 0;
    // One pixel less, since the browser also finds an element right beside a point.
    const [top, right, bottom, left] = [
      reach("top") - 1,
      innerWidth - reach("right") + 1,
      innerHeight - reach("bottom") + 1,
      reach("left") - 1,
    ];
    const bars = [
      new DOMRect(0, 0, innerWidth, top),
      new DOMRect(right, 0, innerWidth - right, innerHeight),
      new DOMRect(0, bottom, innerWidth, innerHeight - bottom),
      new DOMRect(0, 0, left, innerHeight),
    ];

    /** Returns some points that lie both in the bar and in the box. */
    const meet = (bar: DOMRect, box: DOMRect): [x: number, y: number][] => {
      const [from, to] = [Math.max(bar.left, box.left), Math.min(bar.right, box.right)];
      const [above, below] = [Math.max(bar.top, box.top), Math.min(bar.bottom, box.bottom)];
      if (from >= to || above >= below) return [];
      const parts = [0.1, 0.3, 0.5, 0.7, 0.9];
      return parts.flatMap((x) =>
        parts.map((y): [number, number] => [from + (to - from) * x, above + (below - above) * y]),
      );
    };
    const faults = new Set<string>();
    const check = (element: Element, boxes: Iterable<DOMRect>, name: string) => {
      if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return;
      for (const box of boxes) {
        // The phone shows nothing at a point where another element lies on top or a frame cuts this
        // one off.
        const isThere = bars
          .flatMap((bar) => meet(bar, box))
          .some(([x, y]) => element.contains(document.elementFromPoint(x, y)));
        if (isThere) faults.add(name.replace(/\s+/g, " ").trim());
      }
    };

    // Icons count as well, since they tell the user something.
    const things =
      "a, button, input, select, textarea, summary, label, [role=button], [role=link], .icon";
    const range = document.createRange();
    const checkAll = () => {
      for (const element of document.querySelectorAll(things)) {
        const label = element.getAttribute("aria-label") ?? element.getAttribute("data-icon");
        const name = label ?? element.textContent ?? "";
        check(element, element.getClientRects(), `${element.localName} "${name}"`);
      }
      const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
      while (walker.nextNode()) {
        const node = walker.currentNode as Text;
        if (!node.parentElement || !node.data.trim()) continue;
        range.selectNodeContents(node);
        check(node.parentElement, range.getClientRects(), `"${node.data}"`);
      }
    };

    // Makes the browser also find elements that let taps through.
    const solid = new CSSStyleSheet();
    solid.replaceSync("* { pointer-events: auto !important }");
    document.adoptedStyleSheets.push(solid);
    checkAll();
    // Checks again after scrolling, since content that scrolls past mustn't lie there either.
    const scrolled = [...document.querySelectorAll("*")].filter((element) => {
      if (element.scrollTop > 0) return false;
      element.scrollTop = (element.scrollHeight - element.clientHeight) / 2;
      return element.scrollTop > 0;
    });
    if (scrolled.length > 0) checkAll();
    for (const element of scrolled) element.scrollTop = 0;
    document.adoptedStyleSheets.pop();
    return [...faults];
  });
}

/** Returns the fields that are covered while the keyboard is open for them. */
export function findHiddenFields(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const others = ["checkbox", "radio", "range", "hidden"].map((type) => `[type=${type}]`);
    const selector = `textarea, input:not(${others})`;
    const faults: string[] = [];
    for (const field of document.querySelectorAll<HTMLInputElement>(selector)) {
      field.focus();
      // A field behind a popup can't get the focus.
      if (document.activeElement !== field) continue;
      const box = field.closest(".field-box") ?? field;
      const { left, width, top, height } = box.getBoundingClientRect();
      // Of a long text field, at least the first line has to be visible.
      const ends = [top + 3, top + Math.min(height, 52) - 3];
      const isSeen = [0.1, 0.5, 0.9].every((part) =>
        ends.every((y) => box.contains(document.elementFromPoint(left + width * part, y))),
      );
      if (!isSeen) faults.push(`The keyboard's field "${field.name || field.id}" is covered`);
    }
    (document.activeElement as HTMLElement | null)?.blur();
    return faults;
  });
}
