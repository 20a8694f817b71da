import { html, nothing } from "lit-html";
import { type Content, classIcon, iconButton, listRow } from "@/common/templates";
import { getText } from "@/i18n/manager";

interface Clip {
  icon: string;
  name?: string;
  day?: string;
  time: string;
  /** The user who recorded it. */
  user?: string;
  play(): void;
}

/**
 * The row of a clip. Its title is the camera's name, or the time if all clips are from one camera.
 */
export function clipRow({ icon, name, day, time, user, play }: Clip): Content {
  return listRow({
    still: true,
    buttonTap: play,
    class: "event",
    picture: html`<span class="event-sign">${classIcon(icon)}</span>`,
    title: name ?? time,
    subtitle: day
      ? html`<span class="event-time">${day}, <b>${time}</b></span>${
          user ? html`<span>${user}</span>` : nothing
        }`
      : undefined,
    after: iconButton("icon-ic_play", getText("play"), { class: "play-button", onTap: play }),
  });
}
