import { html } from "lit-html";
import { View, type ViewOptions } from "@/base/view";
import { getText } from "@/i18n/manager";
import { classIcon } from "./templates";

interface ContextButtonOptions extends ViewOptions {
  text?: string;
  /** Style classes that name an icon, such as "icon-ic_trash trash-icon". */
  icon?: string;
  label?: string;
}

/**
 * The one button that a screen has in the header. "ctxButton:show" on the app state shows it, and
 * "ctxButton:hide" with the button's `cid` removes it. A tap triggers "tap".
 */
export class ContextButton extends View<ContextButtonOptions> {
  override tagName(): string {
    return "button";
  }

  override className(): string {
    return "btn-header btn-header-txt";
  }

  override attributes() {
    return { type: "button" };
  }

  override triggers() {
    return { click: "tap" };
  }

  override template() {
    // Most icons without a text are for deleting something.
    const { text, icon = "", label = getText("popupDelete") } = this.options;
    return html`${classIcon(icon, text ? undefined : label)}${text}`;
  }
}
