import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { ask } from "@/lib/messages";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { isAccepted } from "@/services/requests/sync";
import { userStorage } from "@/services/session/storageserver_savedata";
import { generalService } from "@/services/settings/general_service";
import type { DeviceOptions } from "./device_page";

const none = 0;

/**
 * The length of the codes that people type at the hub's readers. A new length disables all present
 * codes.
 */
export default class PasscodeLength extends ChoiceScreen<number, DeviceOptions> {
  override choices(): Choice<number>[] {
    const lengths = panelSettings.getAccessCodeAvailableLengths();
    return [
      { value: none, label: texts.devicesSection.disable },
      ...lengths.map((length) => ({ value: length, label: length })),
    ];
  }

  /** Returns `undefined` until the hub has reported the length, so that nothing is marked. */
  override chosen(): number | undefined {
    const isSupported = panelCapabilitiesService.isQB7AccessCodeSupport();
    return isSupported ? panelConfigurationsService.getPasscodeLength() : none;
  }

  override async choose(length: number): Promise<boolean> {
    if (length !== none && length === panelConfigurationsService.getAccessCodeLength()) return true;
    const { title, message, buttonOk, buttonCancel } =
      texts.devicesSection.popups.onChangePasscodeLength;
    const isSure = await ask({ title, message, ok: buttonOk, cancel: buttonCancel });
    if (isSure) void changeLength(length);
    return isSure;
  }
}

/**
 * Saves the length. The home screen shows a notice about a new length, but not on the phone where
 * it was chosen.
 */
async function changeLength(length: number): Promise<void> {
  const before = panelConfigurationsService.getAccessCodeLength() ?? 0;
  userStorage.setIgnoreTagAccessCodePopupOnSameClient(length !== none);
  const outcome = await generalService.accessCode("0".repeat(length));
  if (isAccepted(outcome)) userStorage.setLastAccessCodeLength(length || before);
  else userStorage.setIgnoreTagAccessCodePopupOnSameClient(false);
}
