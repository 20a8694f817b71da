import { html, nothing, type TemplateResult } from "lit-html";
import { getText } from "@/i18n/first_texts";
import { headerBar } from "./bars";
import { iconButton } from "./buttons";
import type { Content } from "./content";

export interface PageOptions {
  title: Content;
  /** Without it, the page has no back arrow. */
  onBack?: () => void;
  /** A button of the screen, in the header. */
  action?: Content;
  content: Content;
}

/** The frame of a screen that stands alone, without menu and footer. */
export function page({ title, onBack, action, content }: PageOptions): TemplateResult {
  return html`<div class="js-main-container">
    <header>${headerBar({
      title,
      start: onBack ? iconButton("back", getText("back"), { onTap: onBack }) : nothing,
      end: action,
    })}</header>
    <main class="js-content"><div class="page-content">${content}</div></main>
  </div>`;
}
