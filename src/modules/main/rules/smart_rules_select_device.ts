import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { plainTriggers } from "@/services/rules/kinds/plain_triggers";
import { getTriggerDevices } from "@/services/rules/triggers_manager";
import { DevicePicker } from "./device_picker";
import { goToEditor } from "./leaving";

/** The device that starts the rule. Where there is more to choose, the next screen asks for it. */
export default class TriggerDevice extends DevicePicker {
  override devices(): Device[] {
    return getTriggerDevices(this.rule, this.type);
  }

  override choose(device: Device): void {
    const make = plainTriggers[this.type];
    if (!make) {
      location.hash = this.at(`triggers/devices/${this.type}/${device.cid}`);
      return;
    }
    const trigger = make(device);
    if (!trigger) {
      showMessage(texts.rules.popups.unableEditRule);
      return;
    }
    this.rule.setTriggerDevice(trigger);
    goToEditor(this.rule);
  }
}
