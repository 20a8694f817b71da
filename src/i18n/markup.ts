import type { DirectiveResult } from "lit-html/directive.js";
import { unsafeHTML } from "lit-html/directives/unsafe-html.js";
import { fillIn, findText, texts } from "./manager";
import type { Section } from "./overlay";
import type { TextKey, Values, ValuesFor } from "./text_types";

/** All the markup that a text may contain. */
const allowed = new RegExp(
  `(${[
    "<br>|<br/>|</br>|</?b>|</?u>|&#8482;",
    "<p style='text-align:left;'>|</p>",
    "<ul class='ulDeviceNotFound'>|</ul>|<li class='liDeviceNotFound'>|</li>",
    "<span class='cameraUpgrade'>|</span>|<a class='js-goto'>|</a>",
  ].join("|")})`,
);

/**
 * Returns a text of the table with its markup, for a template. The values are filled in as plain
 * text.
 */
export function markup<const Key extends TextKey>(
  key: Key,
  ...values: ValuesFor<Key>
): DirectiveResult {
  return render(findText(key) ?? "", values[0]);
}

/**
 * Returns what a popup shows as its message. A plain text counts as markup only if the table
 * contains exactly this text. To fill in values, pass the result of `markup`. To add something to a
 * text, pass a list: each part is read by itself.
 */
export function messageMarkup(message: unknown): unknown {
  if (Array.isArray(message)) return message.map(messageMarkup);
  return typeof message === "string" && isOwnText(message, texts) ? render(message) : message;
}

function isOwnText(text: string, section: Section): boolean {
  return Object.values(section).some((entry) =>
    typeof entry === "object" ? isOwnText(text, entry) : entry === text,
  );
}

function render(text: string, values?: Values): DirectiveResult {
  const parts = text.split(allowed);
  return unsafeHTML(
    parts.map((part, i) => (i % 2 ? readTag(part) : escapeText(fillIn(part, values)))).join(""),
  );
}

/**
 * Corrects tags before they reach a template: some texts write "</br>" for a line break, and the
 * page's security policy allows no `style` attributes. A link gets an `href`, so that the keyboard
 * reaches it. The caller handles its click.
 */
function readTag(tag: string): string {
  if (tag.startsWith("<p style")) return "<p class='text-start'>";
  if (tag === "<a class='js-goto'>") return "<a class='js-goto' href='#'>";
  return tag === "</br>" ? "<br>" : tag;
}

function escapeText(text: string): string {
  return text.replace(/&/g, "&amp;").replace(/</g, "&lt;");
}
