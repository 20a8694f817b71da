import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { button, fitted, icon, renewed } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { hubState } from "@/services/hub/panel_state";
import type { HomeState } from "./home_state";

const { dateAndTimeWithHyphen } = codes.dateTimePatternTypes;

/**
 * Shows the place and the time of an alarm, by the hub's clock, and the button that calls a guard
 * or the note that one was called. The last line says if the hub is lost.
 */
export function alarmDetail(
  { device, time, isHubLost }: NonNullable<HomeState["alarm"]>,
  guard: Guard,
  callGuard: () => void,
) {
  return html`${device ? html`<div class="alarm-place">${fitted(device)}</div>` : nothing}
    <div>${time ? renewed(getFormattedDateTimeByPattern(time, dateAndTimeWithHyphen)) : nothing}</div>
    ${guard ? describeGuard(guard, callGuard) : nothing}
    ${isHubLost ? html`<div>${getText("panelOfflineNew")}</div>` : nothing}`;
}

type Guard = HomeState["fastResponse"];

function describeGuard(guard: Guard, callGuard: () => void) {
  return guard === "offered"
    ? button(getText(["fastResponse", "fastResponseButtonText"]), {
        class: "fast-response",
        kind: "secondary",
        busy: hubState.isCallingForFastResponse(),
        onTap: callGuard,
      })
    : html`<strong class="fast-response">
        ${icon("check")}${getText(["fastResponse", "unitRequestedMessage"])}
      </strong>`;
}
