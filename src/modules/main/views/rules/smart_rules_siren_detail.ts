import { texts } from "@/i18n/manager";
import { isOnByDefault } from "@/modules/main/rules/defaults";
import { DetailScreen } from "@/modules/main/rules/detail_screen";
import { either } from "@/modules/main/rules/either";
import { goToEditor } from "@/modules/main/rules/leaving";
import { sirenAction } from "@/services/rules/kinds/security_devices";

/** A siren chimes once or twice. */
export default class SirenAction extends DetailScreen<boolean> {
  override kind = () => sirenAction;
  override cancel = () => goToEditor(this.rule);

  override start(isTwice = isOnByDefault("SmartRulesTriggerSiren")): boolean {
    return isTwice;
  }

  override controls(isTwice: boolean) {
    return either({
      label: texts.devicesSection.chime,
      left: { label: texts.Once, icon: "bell" },
      right: { label: texts.Twice, icon: "icon-ic_siren" },
      isRight: isTwice,
      onChoose: (choice) => this.choose(choice),
    });
  }

  /** The new chime stands last. */
  override put(isTwice: boolean): boolean {
    const earlier = this.rule.getActionOf(this.device);
    const isPut = super.put(isTwice);
    const made = this.rule.getActionOf(this.device);
    if (isPut && earlier && made) {
      this.rule.setActions([...this.rule.getActions().filter((each) => each !== made), made]);
    }
    return isPut;
  }
}
