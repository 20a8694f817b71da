import { html } from "lit-html";
import type { Content } from "./content";

/** Chinese and Japanese have no blanks, and part nearly anywhere. */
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

/** A style that tells how wide the longest word is, in sizes of its font. */
export function fitTo(...texts: readonly Content[]): string {
  const longest = texts.flatMap(
    (text) => (typeof text === "string" ? text.match(words) : []) ?? [],
  );
  return `--longest: ${Math.max(0, ...longest.map(measure)).toFixed(2)}`;
}

/**
 * A text of few words, such as a state or the name of a button. Where its longest word is wider than
 * its place, it gets smaller; `fitted.css` says what a place is.
 */
export function fitted(text: Content, end?: Content): Content {
  if (typeof text !== "string") return text;
  return html`<span class="fitted" .style=${fitTo(text)}>${parted(text)}${end}</span>`;
}

/** Several side by side get one size: whoever draws them sets `fitTo` around them all. */
export const fittedAlike = (text: Content): Content =>
  html`<span class="fitted">${parted(text)}</span>`;

const lineMayEnd = html`<wbr>`;

/** Lets a line end after a stroke between two words, and within an address. */
export function parted(text: Content): Content {
  const parts = typeof text === "string" ? text.split(/(?<=\p{L}\/)(?=\p{L})|(?<=\S)(?=@)/u) : [];
  if (parts.length < 2) return text;
  return parts.flatMap((part, index) => (index ? [lineMayEnd, part] : part));
}
