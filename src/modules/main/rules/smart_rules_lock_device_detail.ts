import { texts } from "@/i18n/manager";
import { contactTrigger } from "@/services/rules/kinds/security_devices";
import { isOnByDefault } from "./defaults";
import { goToEditor } from "./leaving";
import { TwoSidedDetail } from "./two_sided_detail";

/** Lets the user choose whether the rule starts when a door or window opens or when it closes. */
export default class ContactTrigger extends TwoSidedDetail {
  override kind = () => contactTrigger;
  override cancel = () => goToEditor(this.rule);

  override start(isClosed: boolean | undefined): boolean {
    // If the rule has another device trigger so far, the screen starts with "opened".
    return isClosed ?? (!this.rule.get("triggerDevice") && isOnByDefault("SmartRulesTriggerUts"));
  }

  override sides = () => ({
    label: texts.rules.newEventTypes.Tamper,
    left: { label: texts.OPENED, icon: "icon-ic_door_window_sensor_unlock" as const },
    right: { label: texts.CLOSED, icon: "icon-ic_door_window_sensor_lock" as const },
  });
}
