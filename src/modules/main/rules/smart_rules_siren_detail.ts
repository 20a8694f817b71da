import { texts } from "@/i18n/manager";
import { sirenAction } from "@/services/rules/kinds/security_devices";
import type { RuleAction } from "@/wire/rules";
import { isOnByDefault } from "./defaults";
import { goToEditor } from "./leaving";
import { TwoSidedDetail } from "./two_sided_detail";

/** Lets the user choose whether a siren chimes once or twice. */
export default class SirenAction extends TwoSidedDetail {
  override kind = () => sirenAction;
  override cancel = () => goToEditor(this.rule);

  override start = (isTwice = isOnByDefault("SmartRulesTriggerSiren")) => isTwice;

  override sides = () => ({
    label: texts.devicesSection.chime,
    left: { label: texts.Once, icon: "bell" as const },
    right: { label: texts.Twice, icon: "icon-ic_siren" as const },
  });

  /** Removes the earlier action and adds the new one at the end. */
  protected override putAction(action: RuleAction): void {
    const earlier = this.earlierAction;
    this.rule.setActions([...this.rule.getActions().filter((each) => each !== earlier), action]);
  }
}
