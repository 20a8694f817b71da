/*
 * Draws a row for each learnable mode with how far the extender has learned it, and links the row
 * to the screen that teaches it. The mask of learned commands is fetched from the device on every
 * render, and each row's status is worked out from that one mask. Modes with temperatures lead to
 * a list of them first, the others straight to the steps, with their place in the link.
 */
import { html } from "lit-html";
import { codes } from "@/codes";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { getZXT120ModeLearningStatus } from "@/services/smart_home/thermostat/infrared_extender";
import { getLearned } from "./exchange";
import { ExtenderScreen } from "./extender_screen";
import { getModeText, getPlace, hasTemperatures, learnableModes } from "./learning";

const { LearnedComplete, LearnedPartial } = codes.irZXT120ModeLearningStatusCodes;

/** The modes that the extender can be taught, and how far it has learned each. */
export default class LearningModes extends ExtenderScreen {
  override template() {
    const device = this.findDevice();
    const mask = getLearned(device);
    return html`<div class="stack">
      <p class="muted">${texts.thermostatZXT120IRCodeLearningModeSelectionText}</p>
      ${settingRows(
        learnableModes.map((mode) => ({
          label: getModeText(mode),
          value: mask === undefined ? undefined : describe(getZXT120ModeLearningStatus(mode, mask)),
          href: hasTemperatures(mode)
            ? `#zwave_ir_zxt120/learning/temperatures/${device.id}/${mode}`
            : `#zwave_ir_zxt120/learning/steps/${device.id}/${mode}/${getPlace(mode)}`,
        })),
      )}
      <p class="muted">
        ${texts.thermostatZXT120IRCodeLearningInstruction2}
        ${texts.thermostatZXT120IRCodeLearningInstruction3}
      </p>
    </div>`;
  }
}

function describe(status: number): string {
  // A status that is neither complete nor partial ends up as "none".
  if (status === LearnedComplete) return texts.thermostatZXT120IRCodeLearningLearned;
  return status === LearnedPartial
    ? texts.thermostatZXT120IRCodeLearningLearnedPartial
    : texts.thermostatZXT120IRCodeLearningLearnedNone;
}
