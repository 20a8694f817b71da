/*
 * Builds the strip of repeaters from plain data, without keeping anything between renders. At most
 * one repeater is picked for each side, and describe turns each of them into a list item.
 */
import { html, nothing } from "lit-html";
import { icon } from "../../../../common/templates";
import { battery } from "../../../../common/views/hub_battery";
import { getText } from "../../../../i18n/manager";
import { codes } from "../../../../services/codes";
import type { RepeatersData } from "../../../../services/panels_synchronization_service";
import type { RepeaterData } from "../../../../services/synchronization/repeaters";
import { findArmMark } from "../arm_state_icon";

/** The repeaters that need a look, one on either side. The tutorial has a sample on the left. */
export function repeatersStrip(data: RepeatersData, hasSample?: boolean) {
  // Position 1 alone means right. Any other value, a missing one included, puts the repeater on
  // the left.
  const isOnRight = ({ dashboardPosition }: RepeaterData) => dashboardPosition === 1;
  const repeaters = Object.values(data);
  // The last fitting entry wins: with positions 0, 1, 0 the third repeater goes left and the
  // second right. During the tutorial the sample takes the place of any real one on the left.
  const left = hasSample
    ? describeSample()
    : repeaters.findLast((repeater) => !isOnRight(repeater));
  const right = repeaters.findLast(isOnRight);
  if (!left && !right) return nothing;
  return html`<ul class="repeaters">
    ${[left, right].map((repeater) => repeater && describe(repeater))}
  </ul>`;
}

function describe(repeater: RepeaterData) {
  const isLost = repeater.IsPanelOffline;
  // A lost repeater shows neither arm state nor battery, since what it last reported may no longer
  // hold.
  const mark = isLost ? undefined : findArmMark(repeater);
  return html`<li class=${mark?.shape === "armed" ? "is-armed" : ""}>
    ${mark ? icon(mark.icon, mark.word) : icon("offline", getText("offline"))}
    <span>${repeater.Name}</span>
    ${isLost ? nothing : battery(repeater)}
  </li>`;
}

function describeSample(): RepeaterData {
  // IsPanelOffline is left out and so counts as false, which gives the sample an arm mark and a
  // battery.
  return {
    Name: getText(["dashboardTutorial", "repeater1"]),
    ArmType: codes.armTypes.Disarmed,
    IsMainPowerConnected: true,
    PanelBatteryLevel: codes.panelBatteryLevelCodes.full,
  };
}
