import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { getDeviceTypeCodes } from "@/services/rules/actions_manager";
import { actions } from "@/services/rules/kinds";
import { DevicePicker } from "./device_picker";
import { goToEditor } from "./leaving";

/**
 * Lets the user choose the device for an action. If there is more to choose, the next screen asks
 * for it.
 */
export default class ActionDevice extends DevicePicker {
  override devices(): Device[] {
    return getDeviceTypeCodes(this.rule, this.type);
  }

  override choose(device: Device): void {
    const kind = actions.find(({ code }) => code === this.type);
    if (!kind || "read" in kind) {
      const { PkId, Type } = device.attributes;
      location.hash = this.at(`actions/devices/${this.type}/${PkId}/${Type}`);
      return;
    }
    const action = kind.make(device);
    if (!action) {
      showMessage(texts.rules.popups.unableEditRule);
      return;
    }
    this.rule.putAction(action);
    goToEditor(this.rule);
  }
}
