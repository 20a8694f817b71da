/*
 * Offers two rows for setting up the extender and marks the one whose method the device has
 * stored. The row for the code is a plain link, while the row for learning first reads from the
 * extender what it has learned. Only a finished read leads on to the modes; a failure that the
 * user hasn't been told of yet brings a message instead.
 */
import { codes } from "@/codes";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { isUntold, keepLearned, readLearned } from "./exchange";
import { ExtenderScreen } from "./extender_screen";

const { Code, Learning } = codes.irZXT120ConfigurationMethodCodes;

/**
 * The two ways to set the extender up for an air conditioner: by its maker's code, or by learning.
 */
export default class ExtenderSettings extends ExtenderScreen {
  override template() {
    const { id } = this.findDevice();
    const { method } = this.findDevice().getDeviceAdditionalData();
    const value = (row: number) =>
      method !== undefined && Number(method) === row
        ? texts.thermostatZXT120SettingActive
        : undefined;
    return settingRows([
      {
        label: texts.thermostatZXT120IRCodeTitle,
        note: texts.thermostatZXT120IRCodeInstruction1,
        value: value(Code),
        href: `#zwave_ir_zxt120/code/${id}`,
      },
      {
        label: texts.thermostatZXT120IRCodeLearningTitle,
        note: texts.thermostatZXT120IRCodeLearningInstruction1,
        value: value(Learning),
        onTap: () => void this.#startLearning(),
      },
    ]);
  }

  /** Reads what the extender has learned, since the next screen shows that for each mode. */
  async #startLearning(): Promise<void> {
    const { goTo } = fromHere();
    const outcome = await readLearned(this.findDevice, this.removal);
    if (outcome.kind === "done") {
      goTo(`#zwave_ir_zxt120/learning/modes/${this.findDevice().id}`);
      keepLearned(this.findDevice(), outcome.found);
    } else if (isUntold(outcome)) {
      showMessage({
        title: texts.thermostatZXT120IRCodeLearningTitle,
        message: texts.thermostatZXT120GetFailed,
        button: texts.popupClose,
      });
    }
  }
}
