import { html, nothing } from "lit-html";
import { classIcon, iconButton, listRow } from "@/common/templates";
import type { Content } from "@/common/templates/content";
import { getText } from "@/i18n/manager";
import type { HistoryEvent } from "@/services/history/history_event";

/** A row of the history: what happened, where and when, and a button to play the clip. */
export function eventView(event: HistoryEvent, play: () => void): Content {
  const { title, description, dateOnly, timeOnly, familyFont, familyStatusFont } = event.attributes;
  return listRow({
    still: true,
    buttonTap: event.get("isPlayable") ? play : undefined,
    class: event.get("isAlarm") ? "event is-alarm" : "event",
    picture: eventSigns([familyStatusFont, familyFont]),
    title: title ?? "",
    subtitle: html`${
      description
        ? html`<span class=${isEnd(event) ? "red_text" : nothing}>${description}</span>`
        : nothing
    }<span class="event-time">${dateOnly}, <b>${timeOnly}</b></span>`,
    after: event.get("isPlayable")
      ? iconButton("icon-ic_play", getText("play"), {
          class: event.get("isPlayDisabled") ? "play-button disabled_new" : "play-button",
          onTap: play,
        })
      : undefined,
  });
}

/**
 * The icon for what happened, with the icon of the device that reported it at the corner. Either
 * may be missing.
 */
function eventSigns(signs: readonly (string | undefined)[]): Content {
  const [main = "", corner = ""] = signs.filter(Boolean);
  return html`<span class="event-sign">${classIcon(main)}${
    corner ? html`<span class="event-corner">${classIcon(corner)}</span>` : nothing
  }</span>`;
}

/** Whether the event is the end of a service plan or of the service mode. */
function isEnd(event: HistoryEvent): boolean {
  const { familyFont = "", familyStatusFont = "" } = event.attributes;
  return (
    /icon-service_pack_user|icon-replace_batteries/.test(familyFont) &&
    `${familyFont} ${familyStatusFont}`.includes("red_icon")
  );
}
