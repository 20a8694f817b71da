/*
 * Offers the delay times that the hub's settings list, plus a choice for no delay. The choices
 * come from panelSettings and the present one from panelConfigurationsService, while a new one
 * goes to generalService. A change of panelSettings redraws the screen.
 */
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { generalService } from "@/services/settings/general_service";

/**
 * Shares the value space with the times, and is passed to exitDelay() like them.
 */
const none = "none";

/**
 * The choice of the exit delay: the seconds between "Arm Away" and the moment from which the house
 * is guarded.
 */
export default class SettingsExitDelay extends ChoiceScreen<string> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(panelSettings, "change", this.renderSoon);
  }

  override intro() {
    return texts.settings.delayArmingMessage;
  }

  override choices(): Choice<string>[] | undefined {
    const settings = panelSettings.get("Value");
    if (!settings) return undefined;
    const times = settings.AvailableDelayTimes ?? [];
    return [
      { value: none, label: texts.settings.none },
      ...times.map((time) => ({ value: String(time), label: time })),
    ];
  }

  /**
   * The time becomes a string to match the values of choices(), so 30 gives "30". While the delay
   * is off, its time is ignored.
   */
  override chosen(): string {
    return panelConfigurationsService.isExitDelayEnable()
      ? String(panelConfigurationsService.getExitDelayTime())
      : none;
  }

  override choose(value: string): void {
    void generalService.exitDelay(value);
  }
}
