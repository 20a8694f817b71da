import { texts } from "@/i18n/manager";
import { isReversedSwitch } from "@/lib/zwave_util";
import { switchAction, switchTrigger } from "@/services/rules/kinds/switches";
import { isOnByDefault } from "./defaults";
import { DetailScreen } from "./detail_screen";
import { either } from "./either";

/**
 * Lets the user choose between "on" and "off". For a switch that was wired the other way round, the
 * screen shows the opposite of what is stored.
 */
export default class SwitchDetail extends DetailScreen<boolean> {
  override kind = () => (this.isTrigger ? switchTrigger : switchAction);

  override start(isOn: boolean | undefined): boolean {
    if (isReversedSwitch(this.device)) return isOn ?? false;
    const setting = this.isTrigger ? "SmartRulesTriggerSwitch" : "SmartRulesActionSwitchDimmer";
    return isOn ?? isOnByDefault(setting);
  }

  override controls(isOn: boolean) {
    const isReversed = isReversedSwitch(this.device);
    return either({
      label: texts.rules.newEventTypes["z-switch"],
      left: { label: texts.ruleOff, icon: "icon-ic_off" },
      right: { label: texts.ruleOn, icon: "icon-ic_on" },
      isRight: isOn !== isReversed,
      onChoose: (isRight) => this.choose(isRight !== isReversed),
    });
  }
}
