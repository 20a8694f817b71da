import { html } from "lit-html";
import { emptyList } from "@/common/templates";

/** Fills the page while there is no connection. Screen readers read the title and the text. */
export function offlineNotice(title: string, text: string) {
  return html`<div
    role="alertdialog"
    aria-modal="true"
    aria-label=${title}
    aria-description=${text}
    tabindex="-1"
  >
    ${emptyList({ icon: "offline", title, text })}
  </div>`;
}
