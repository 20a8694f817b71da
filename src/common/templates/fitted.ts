import { html } from "lit-html";
import type { DirectiveResult } from "lit-html/directive.js";
import { keyed } from "lit-html/directives/keyed.js";
import type { Content } from "./content";

/**
 * The words of a text. Chinese and Japanese have no blanks, and their lines can end nearly
 * anywhere, so a few characters count as a word.
 */
const words = /[\u3040-\u9fff]{1,4}|[^\s/\u3040-\u9fff]+/g;
const widths = new Map<string, number>();
let pen: CanvasRenderingContext2D | null | undefined;

function measure(word: string): number {
  const known = widths.get(word);
  if (known !== undefined) return known;
  pen ??= document.createElement("canvas").getContext("2d");
  if (!pen) return 0;
  pen.font = '750 100px "Manrope Variable", sans-serif';
  const width = pen.measureText(word).width / 100;
  widths.set(word, width);
  return width;
}

/** Returns a style with the width of the longest word, as a multiple of the font size. */
export function fitTo(...texts: readonly Content[]): string {
  const longest = texts.flatMap(
    (text) => (typeof text === "string" ? text.match(words) : []) ?? [],
  );
  return `--longest: ${Math.max(0, ...longest.map(measure)).toFixed(2)}`;
}

/**
 * A short text, such as a state or a button's label. It gets smaller if its longest word is wider
 * than its place. `fitted.css` says what its place is.
 */
export function fitted(text: Content, end?: Content): Content {
  if (typeof text !== "string") return text;
  return html`<span class="fitted" .style=${fitTo(text)}>${parted(text)}${end}</span>`;
}

/**
 * For texts side by side that need the same size. The element around them has to have the style
 * that `fitTo` returns for all of them.
 */
export const fittedAlike = (text: Content): Content =>
  html`<span class="fitted">${parted(text)}</span>`;

const lineMayEnd = html`<wbr>`;

/**
 * Draws a text anew when it changes. Reading aids put elements in the place of texts, where an
 * update would change nothing. The element around the text stays: if it were replaced while a mouse
 * button is down on it, the click would get lost. Pass the whole text of the element: with fixed
 * words right behind this one, a change fails once an aid has replaced them.
 */
export const renewed = <Text>(text: Text): Text | DirectiveResult =>
  typeof text === "string" || typeof text === "number" ? keyed(text, text) : text;

/**
 * A text that is drawn anew when it changes. A line can end after a slash between two words, and
 * before the "@" of an email address.
 */
export function parted(text: Content): Content {
  const parts = typeof text === "string" ? text.split(/(?<=\p{L}\/)(?=\p{L})|(?<=\S)(?=@)/u) : [];
  if (parts.length < 2) return renewed(text);
  return keyed(
    text,
    parts.flatMap((part, index) => (index ? [lineMayEnd, part] : part)),
  );
}
