/*
 * Gives a two-sided detail screen the siren's two choices, one chime or two, with `true` standing
 * for two. Its own step in saving is to take the device's earlier action out of the rule before
 * the inherited `put` runs.
 */
import { texts } from "@/i18n/manager";
import { isOnByDefault } from "@/modules/main/rules/defaults";
import { goToEditor } from "@/modules/main/rules/leaving";
import { TwoSidedDetail } from "@/modules/main/rules/two_sided_detail";
import { sirenAction } from "@/services/rules/kinds/security_devices";

/** A siren chimes once or twice. */
export default class SirenAction extends TwoSidedDetail {
  override kind = () => sirenAction;
  override cancel = () => goToEditor(this.rule);

  /**
   * The setting counts only when the argument is `undefined`. A given `false`, one chime, stays
   * `false`.
   */
  override start = (isTwice = isOnByDefault("SmartRulesTriggerSiren")) => isTwice;

  override sides = () => ({
    label: texts.devicesSection.chime,
    left: { label: texts.Once, icon: "bell" as const },
    right: { label: texts.Twice, icon: "icon-ic_siren" as const },
  });

  /** The new chime stands last. */
  override put(isTwice: boolean | undefined): boolean {
    const earlier = this.rule.getActionOf(this.device);
    if (earlier) this.rule.removeAction(earlier);
    return super.put(isTwice);
  }
}
