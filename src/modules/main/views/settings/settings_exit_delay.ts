/*
 * Offers the exit delays that the hub's settings list, preceded by a choice for none. Values are
 * strings throughout, and the one picked goes to the settings service as it is, "none" included.
 */
import { type Choice, ChoiceScreen } from "@/common/views/choice_screen";
import { texts } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { generalService } from "@/services/settings/general_service";

const none = "none";

/** How many seconds the hub waits until an away arm holds. */
export default class SettingsExitDelay extends ChoiceScreen<string> {
  override intro() {
    return texts.settings.delayArmingMessage;
  }

  override choices(): Choice<string>[] {
    // Without settings or a list of times, "none" is the only choice left.
    const times = panelSettings.get("Value")?.AvailableDelayTimes ?? [];
    return [
      { value: none, label: texts.settings.none },
      ...times.map((time) => ({ value: String(time), label: time })),
    ];
  }

  /**
   * The time is made a string like the choices' values, so that the two can be equal.
   */
  override chosen(): string {
    return generalService.isExitDelayEnable() ? String(generalService.exitDelayTime()) : none;
  }

  override choose(value: string): void {
    void generalService.exitDelay(value);
  }
}
