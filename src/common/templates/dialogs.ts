import { html, nothing, type TemplateResult } from "lit-html";
import type { Content } from "./content";
import { fitted } from "./fitted";

export interface DialogOptions {
  /** Ties the message to the dialog, so that a screen reader reads it out. */
  id?: string;
  title: string;
  message?: Content;
  /** Fields or a check box between message and buttons. */
  content?: Content;
  /** One to three, first is left. */
  buttons?: readonly Content[];
  class?: string;
}

export function dialog(options: DialogOptions): TemplateResult {
  const { title, message, buttons = [] } = options;
  const messageId = options.id && message ? `${options.id}-message` : nothing;
  return html`<div class="overlay ${options.class ?? ""}">
    <div
      class="dialog"
      role="alertdialog"
      aria-modal="true"
      aria-label=${title}
      aria-describedby=${messageId}
      tabindex="-1"
    >
      <h2>${fitted(title)}</h2>
      ${message ? html`<div class="dialog-message" id=${messageId}>${message}</div>` : nothing}
      ${options.content ?? nothing}
      ${buttons.length > 0 ? html`<div class="dialog-buttons">${buttons}</div>` : nothing}
    </div>
  </div>`;
}
