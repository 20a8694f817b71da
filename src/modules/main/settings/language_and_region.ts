/*
 * Lists the way to the language screen and, if the service package allows it, the way to the
 * temperature unit. The panel settings and the package can change while the screen is open, so
 * either change causes a redraw.
 */
import { type Markup, View } from "@/base/view";
import { settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { languagesManager } from "@/services/registration/languages_manager";

export default class LanguageAndRegion extends View<ScreenOptions> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(panelSettings, "change", this.renderSoon);
    this.listenTo(panelServicePackage, "change", this.renderSoon);
    // The next screen needs this list to show the name of the notifications' language.
    void languagesManager.recoverData();
  }

  override template(): Markup {
    const { celsius, fahrenheit } = texts.settings;
    // This yields a unit even before the settings are known. The row shows it only once "Value" is
    // there, so a default doesn't pass for the hub's own setting.
    const unit = panelSettings.isCelsiusFormat() ? celsius : fahrenheit;
    return settingRows([
      { label: getText("ftrLanguage"), href: "#settings/language" },
      {
        label: getText("temperature"),
        value: panelSettings.has("Value") ? unit : undefined,
        href: "#settings/temperature",
        isShown: panelServicePackage.isActionAllowed("ManageTemperatureSettings"),
      },
    ]);
  }
}
