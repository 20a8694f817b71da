/*
 * Lists the temperatures of one mode, with whether the extender has learned each, and links them
 * to the learning steps. A temperature's location serves twice: it is looked up in the mask of
 * learned commands, and it ends the link.
 */
import { html } from "lit-html";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { isZXT120ParameterLearned } from "@/services/smart_home/thermostat/infrared_extender";
import { getLearned } from "./exchange";
import { ExtenderScreen } from "./extender_screen";
import { getTemperatures } from "./learning";

/** The temperatures of heating or cooling. The extender learns each as a command of its own. */
export default class LearningTemperatures extends ExtenderScreen {
  override template() {
    // The mode goes into the links as it came, and is converted to a number just for
    // getTemperatures.
    const { mode } = this.params;
    const device = this.findDevice();
    const mask = getLearned(device);
    const describe = (location: number) =>
      isZXT120ParameterLearned(mask, location)
        ? texts.thermostatZXT120IRCodeLearningLearned
        : texts.thermostatZXT120IRCodeLearningLearnedNone;
    return html`<div class="stack">
      <p class="muted">${texts.thermostatZXT120IRCodeLearningTemperatureSelectionText}</p>
      ${settingRows(
        getTemperatures(Number(mode)).map(({ label, location }) => ({
          label,
          value: mask === undefined ? undefined : describe(location),
          href: `#zwave_ir_zxt120/learning/steps/${device.id}/${mode}/${location}`,
        })),
      )}
    </div>`;
  }
}
