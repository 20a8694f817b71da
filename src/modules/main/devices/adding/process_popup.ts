import { html, nothing } from "lit-html";
import type { Markup } from "@/base/view";
import { Popup, type PopupViewOptions } from "@/common/popups/popup";
import { button, type Content, classes, progressBar, renewed } from "@/common/templates";
import { getText } from "@/i18n/manager";

export interface ProcessContent {
  /** Which of several steps this is. */
  step?: Content;
  /** What the user is to do. */
  title: Content;
  note?: Content;
  icon: Content;
  /** What has been found so far. */
  result?: Content;
  /** Whether the icon has no turning ring, since nothing is going on yet. */
  isStill?: boolean;
  /** Without a percentage the bar only shows that something is going on. */
  bar?: { label: string; percentage?: number };
  /** By default there is a "Cancel" button. With an empty list the user can't close the popup. */
  buttons?: readonly Content[];
}

/** Covers the screen while the hub looks for a device or works on its network. */
export abstract class ProcessPopup<
  Options extends PopupViewOptions = PopupViewOptions,
> extends Popup<Options> {
  abstract content(): ProcessContent;

  override template(): Markup {
    const { step, title, note, icon, result, isStill, bar, buttons } = this.content();
    return html`<div class="overlay is-page">
      <div class="process" role="dialog" aria-modal="true" aria-labelledby=${this.cid} tabindex="-1">
        ${step ? html`<p class="muted">${renewed(step)}</p>` : nothing}
        <h2 id=${this.cid} aria-live="polite">${renewed(title)}</h2>
        ${note ? html`<p class="muted">${renewed(note)}</p>` : nothing}
        <div class=${classes("process-figure", { "is-still": isStill })}>${icon}</div>
        ${result ? html`<p class="process-result" role="status">${renewed(result)}</p>` : nothing}
        ${bar ? progressBar(bar.label, bar.percentage) : nothing}
        <div class="dialog-buttons">
          ${buttons ?? button(getText("cancel"), { class: "js-cancel", kind: "secondary" })}
        </div>
      </div>
    </div>`;
  }
}
