/*
 * Puts a link row for the device above the choice of the unit, which the base class draws through
 * super.template(). Both parts read panelSettings, and its "change" event redraws them. A picked
 * unit goes to generalService as a number.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { type Choice, ChoiceScreen } from "@/common/forms/choice_screen";
import { sectionHeader, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { generalService } from "@/services/settings/general_service";

/**
 * These two numbers are the values of the choices, the result of chosen() and the `unit` that is
 * sent, so they can't be renumbered here alone.
 */
const celsius = 0;
const fahrenheit = 1;

/**
 * The choice of the unit for temperatures, and of the device whose temperature is shown for the
 * home.
 */
export default class TemperatureSettings extends ChoiceScreen<number> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(panelSettings, "change", this.renderSoon);
  }

  override choices(): Choice<number>[] | undefined {
    // Without settings this gives undefined instead of two choices, since the present unit isn't
    // known yet.
    return (
      panelSettings.get("Value") && [
        { value: celsius, label: texts.settings.celsius },
        { value: fahrenheit, label: texts.settings.fahrenheit },
      ]
    );
  }

  override chosen(): number {
    return panelSettings.isCelsiusFormat() ? celsius : fahrenheit;
  }

  override choose(unit: number): void {
    void generalService.setPanelDataTemperature({ unit });
  }

  override template(): Markup {
    const { defaultDevice, defaultDeviceMessage, temperatureUnitsTitle } = texts.settings;
    const value = panelSettings.get("Value")?.DefaultTemperatureDevice?.Name;
    return html`<div class="stack">
        ${settingRows([{ label: defaultDevice, value, href: "#temperature" }])}
        <p class="muted">${defaultDeviceMessage}</p>
      </div>
      ${sectionHeader(temperatureUnitsTitle)} ${super.template()}`;
  }
}
