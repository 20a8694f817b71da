import { html } from "lit-html";
import { button, type Content, emptyList, type IconName, list, spinner } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { EventList } from "@/services/events/event_list";

interface Appearance {
  rows: readonly Content[];
  label: string;
  /** Stands in place of the rows when the answer held none. */
  nothing: Content;
  icon: IconName;
}

/** The rows of a list of events, or why there are none. */
export function eventListState(source: EventList, { rows, label, ...empty }: Appearance): Content {
  if (rows.length > 0) return list(rows, label);
  if (source.state === "failed") {
    return emptyList({
      icon: "offline",
      title: texts.popupArmFailedTitle,
      text: texts.errors.Unknown,
      action: button(getText("popupRetry"), {
        onTap: () => void source.recoverData({ spinner: true }),
      }),
    });
  }
  if (source.state === "received") return emptyList({ icon: empty.icon, title: empty.nothing });
  return html`<div class="waiting">${spinner(getText("loading"))}</div>`;
}
