import { html, nothing } from "lit-html";
import { codes } from "@/codes";
import { icon, renewed } from "@/common/templates";
import { classes } from "@/common/templates/content";
import { getText } from "@/i18n/manager";
import { battery } from "@/modules/main/devices/hub_battery";
import { isArmed } from "@/services/arming/hub_command";
import type { RepeatersData } from "@/services/hub/panels_synchronization_service";
import { differs } from "@/services/hub/synchronization/arm_mismatch";
import type { RepeaterData } from "@/services/hub/synchronization/repeaters";
import type { SystemState } from "@/wire/hubs";
import { type ArmMark, findArmMark } from "./arm_state_icon";

const isOnRight = ({ dashboardPosition }: RepeaterData) => dashboardPosition === 1;

/**
 * Shows the repeaters that need attention, at most one on each side. Of several on one side, it
 * shows one whose arm state differs from the home screen's ring, or else one that is offline. The
 * tutorial has a sample on the left.
 */
export function repeatersStrip(
  data: RepeatersData,
  system: Partial<SystemState>,
  hasSample?: boolean,
) {
  const repeaters = Object.values(data);
  const isAnyArmed = repeaters.some(isArmed);
  const differsFromRing = (repeater: RepeaterData) => {
    const armed = isArmed(repeater);
    if (armed === undefined) return false;
    // While the hub is offline, the ring only shows that some repeater is armed.
    return system.IsPanelOffline ? isAnyArmed && !armed : differs(repeater, system);
  };
  const choose = (side: RepeaterData[]) =>
    side.findLast(differsFromRing) ??
    side.findLast(({ IsPanelOffline }) => IsPanelOffline) ??
    side.at(-1);
  const left = hasSample
    ? describeSample()
    : choose(repeaters.filter((repeater) => !isOnRight(repeater)));
  const right = choose(repeaters.filter(isOnRight));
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
    ${icon(name, word, name === "offline" ? "red_icon" : "")}
    <span>${renewed(repeater.Name)}</span>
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
