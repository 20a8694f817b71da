import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { getText, texts } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import type { ScreenOptions } from "@/lib/screen_router";
import { runtimeService } from "@/services/phone/runtime_service";
import {
  type ProtectionLevel,
  pincodeService,
  protection,
} from "@/services/session/pincode_service";
import { protectionLevels } from "./protection_levels";

const levels = Object.keys(protection) as ProtectionLevel[];

/** The choice of what the PIN protects. To change it, the user has to enter the PIN. */
export default class SettingsProtectionLevel extends ChoiceScreen<ProtectionLevel> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(pincodeService, "pincodeChangedForTheFirstTime", tellOfDefaultPin);
  }

  override choices(): Choice<ProtectionLevel>[] {
    return levels.map((value) => ({ value, ...protectionLevels()[value] }));
  }

  override chosen(): ProtectionLevel {
    return pincodeService.getProtectionLevel();
  }

  override async choose(level: ProtectionLevel): Promise<boolean> {
    const isGuarded = this.chosen() !== "none" && this.chosen() !== level;
    if (isGuarded && !(await pincodeService.mayChangeLevel())) return false;
    pincodeService.setProtectionLevel(level);
    return true;
  }

  override next(): string {
    return "#settings";
  }
}

/** Tells the user which PIN the app has set by default. */
function tellOfDefaultPin(): void {
  const { title, buttonOk, buttonCancel } = texts.popupPincodeInit;
  const defaultPinCode = runtimeService.get("defaultPinCode") ?? "";
  const stay = () =>
    void pincodeService.continuePincodeInit(() => {
      location.hash = "#settings";
    });
  openPopup("dialog", () => void pincodeService.continuePincodeInit(), stay, {
    modelParams: {
      title,
      message: getText(["popupPincodeInit", "message"], { defaultPinCode }),
      // The labels are swapped, so that "OK" is the first button. It leads back to the settings.
      // The other button leads to the PIN settings, where the user can change the PIN.
      buttonCancel: buttonOk,
      buttonOk: buttonCancel,
    },
  });
}
