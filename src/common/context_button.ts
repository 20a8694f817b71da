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
 * The one button that a screen puts into the header, by "ctxButton:show" on the app state. It
 * raises "tap". The screen keeps its `cid`, to take it away again with "ctxButton:hide".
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
    // Most icons without a text stand for removing something.
    const { text, icon = "", label = getText("popupDelete") } = this.options;
    return html`${classIcon(icon, text ? undefined : label)}${text}`;
  }
}
