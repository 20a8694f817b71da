import { texts } from "@/i18n/manager";
import { contactTrigger } from "@/services/rules/kinds/security_devices";
import { isOnByDefault } from "./defaults";
import { goToEditor } from "./leaving";
import { TwoSidedDetail } from "./two_sided_detail";

/** A door or window opens or closes. */
export default class ContactTrigger extends TwoSidedDetail {
  override kind = () => contactTrigger;
  override cancel = () => goToEditor(this.rule);

  override start(isClosed: boolean | undefined): boolean {
    // A rule that waits for something else so far is changed to wait for the opening.
    return isClosed ?? (!this.rule.get("triggerDevice") && isOnByDefault("SmartRulesTriggerUts"));
  }

  override sides = () => ({
    label: texts.rules.newEventTypes.Tamper,
    left: { label: texts.OPENED, icon: "icon-ic_door_window_sensor_unlock" as const },
    right: { label: texts.CLOSED, icon: "icon-ic_door_window_sensor_lock" as const },
  });
}
