import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { deviceTriggers } from "@/services/rules/kinds";
import { getTriggerDevices } from "@/services/rules/triggers_manager";
import { DevicePicker } from "./device_picker";
import { goToEditor } from "./leaving";

/**
 * Lets the user choose the device for a trigger. If there is more to choose, the next screen asks
 * for it.
 */
export default class TriggerDevice extends DevicePicker {
  override devices(): Device[] {
    return getTriggerDevices(this.rule, this.type);
  }

  override choose(device: Device): void {
    const kind = deviceTriggers.find(({ code }) => code === this.type);
    if (!kind || "read" in kind) {
      location.hash = this.at(`triggers/devices/${this.type}/${device.id}`);
      return;
    }
    const trigger = kind.make(device);
    if (!trigger) {
      showMessage(texts.rules.popups.unableEditRule);
      return;
    }
    this.rule.setTriggerDevice(trigger);
    goToEditor(this.rule);
  }
}
