import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { button, type Content, emptyList, type IconName, waiting } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { EventList } from "@/services/history/event_list";
import type { HistoryEvent } from "@/services/history/history_event";

interface Appearance {
  events: readonly HistoryEvent[];
  row(event: HistoryEvent, index: number): Content;
  label: string;
  /** The text for an answer without any events. */
  notice?: string;
  icon: IconName;
}

/** The rows of a list of events, or why there are none. */
export function eventListState(
  source: EventList,
  { events, row, label, notice, icon }: Appearance,
): Content {
  if (events.length > 0) {
    const keys = keysOf(events);
    return html`<ul class="list is-laid-out" role="list" aria-label=${label}>
      ${repeat(
        events,
        (_, index) => keys[index],
        (event, index) =>
          html`<li data-clip=${event.get("ImageGroupId") ?? nothing}>${row(event, index)}</li>`,
      )}
    </ul>`;
  }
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
  if (source.state === "received") return notice ? emptyList({ icon, title: notice }) : nothing;
  return waiting();
}

/**
 * Events have no ids. With these keys, each row stays with its event when the list is loaded again,
 * so that `redrawInPlace` can follow it.
 */
function keysOf(events: readonly HistoryEvent[]): string[] {
  const keys = new Set<string>();
  for (const event of events) {
    let key = JSON.stringify(event);
    while (keys.has(key)) key += "+";
    keys.add(key);
  }
  return [...keys];
}
