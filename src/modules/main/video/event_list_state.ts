import { nothing } from "lit-html";
import { button, type Content, emptyList, type IconName, list, waiting } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { EventList } from "@/services/history/event_list";

interface Appearance {
  rows: readonly Content[];
  label: string;
  /** The text for an answer without any events. */
  notice?: string;
  icon: IconName;
}

/** The rows of a list of events, or why there are none. */
export function eventListState(
  source: EventList,
  { rows, label, notice, icon }: Appearance,
): Content {
  if (rows.length > 0) return list(rows, label, "is-laid-out");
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
