/*
 * Turns a trouble or a note into a list row and keeps no state. Its flags decide which buttons
 * appear, and a tap on a note's button only calls the action that was handed in, so the caller has
 * to change the data and draw again.
 */
import { html, nothing } from "lit-html";
import {
  button,
  type Content,
  classes,
  classIcon,
  iconButton,
  listRow,
  renewed,
} from "@/common/templates";
import { getText } from "@/i18n/manager";
import type { TroubleRow } from "@/services/info_center/trouble_row";

/** What the user can do about a note. */
interface Actions {
  remove(): void;
  /**
   * Called both to expand and to collapse, so it has to flip the present state.
   */
  expand(): void;
  /** Called in place of following the button's link. */
  open(): void;
}

/** The row of a trouble, or of a note to the user. */
export function troubleView(row: TroubleRow, actions?: Actions): Content {
  // A collapsed note hides its date. A row that can't be expanded shows its date even though
  // `isExpanded` isn't set.
  const { title, tagline, isRed, date, action, isExpandable, isExpanded } = row;
  return listRow({
    still: true,
    class: classes("trouble", { "is-collapsed": isExpandable && !isExpanded }),
    picture: classIcon(row.icon),
    title,
    subtitle: html`${
      tagline
        ? html`<span class=${isRed ? "red_text" : nothing}>${renewed(tagline)}</span>`
        : nothing
    }${date && (isExpanded || !isExpandable) ? html`<span>${renewed(date)}</span>` : nothing}`,
    signs: html`<span class="row-signs">${row.signs.map((sign) => classIcon(sign))}</span>`,
    after: html`${
      action
        ? button(action.label, {
            kind: "quiet",
            ...(actions ? { onTap: actions.open } : { href: action.href }),
          })
        : nothing
    }${
      isExpandable
        ? iconButton(isExpanded ? "chevron-up" : "chevron-down", title, {
            isPressed: isExpanded,
            onTap: actions?.expand,
          })
        : nothing
    }${row.isRemovable ? iconButton("close", getText("popupClose"), { key: `close ${row.id}`, onTap: actions?.remove }) : nothing}`,
  });
}
