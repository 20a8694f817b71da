import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { icon } from "@/common/templates";
import { classes } from "@/common/templates/content";
import { getText } from "@/i18n/manager";
import { battery } from "@/modules/main/devices/hub_battery";
import { isArmed } from "@/services/arming/hub_command";
import type { RepeatersData } from "@/services/hub/panels_synchronization_service";
import type { RepeaterData } from "@/services/hub/synchronization/repeaters";
import { type ArmMark, findArmMark } from "./arm_state_icon";

const isOnRight = ({ dashboardPosition }: RepeaterData) => dashboardPosition === 1;

/** The repeaters that need a look, one on either side. The tutorial has a sample on the left. */
export function repeatersStrip(data: RepeatersData, hasSample?: boolean) {
  const repeaters = Object.values(data);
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
  const { icon: name, word, shape } = findMark(repeater);
  const className = classes(undefined, {
    "is-armed": shape === "armed",
    "is-right": isOnRight(repeater),
  });
  return html`<li class=${className}>
    ${icon(name, word)}
    <span>${repeater.Name}</span>
    ${repeater.IsPanelOffline ? nothing : battery(repeater)}
  </li>`;
}

function findMark(repeater: RepeaterData): Partial<ArmMark> & Pick<ArmMark, "icon" | "word"> {
  const mark = findArmMark(repeater);
  if (mark) return mark;
  // Shows no arm state until the repeater has reported one.
  if (isArmed(repeater) === undefined) return { icon: "devices", word: "" };
  const word = getText(["serviceMode", "toasts", "startServiceModeArmed"]);
  return { icon: "icon-ic_armaway", shape: "armed", word };
}

function describeSample(): RepeaterData {
  return {
    Name: getText(["dashboardTutorial", "repeater1"]),
    ArmType: codes.armTypes.Disarmed,
    IsMainPowerConnected: true,
    PanelBatteryLevel: codes.panelBatteryLevelCodes.full,
  };
}
