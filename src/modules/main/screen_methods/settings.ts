import type { PlainTextKey } from "@/i18n/text_types";
import { redirect } from "@/modules/main/redirect";
import { type Details, kept, type ScreenMethods, screenMethod } from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import { panelSettings } from "@/services/hub/panel_settings";
import { generalService } from "@/services/settings/general_service";

type SettingsScreen = Extract<ScreenName, `settings/${string}`>;

const setting = <Name extends SettingsScreen>(
  page: string,
  screen: Name,
  title: PlainTextKey | (() => string),
  others: Details<Name> = {},
) => screenMethod<Name>({ page, screen, section: "settings", title, ...others });

export const settingsScreens = {
  activateSettings: setting("settings", "settings/general_settings", "settingsTitle", {
    animation: "fade",
    toplevel: true,
    backLink: kept,
  }),
  activatePincodeSettings: setting("pincode", "settings/pincode_settings", ["settings", "pincode"]),
  activateLogsSettingsTimeSelect: setting(
    "logsTimeSelect",
    "settings/logs_time_select",
    ["settings", "logsSettings"],
    { section: "logsTimeSelect" },
  ),
  activateNotificationsnSettings: setting(
    "notification settings",
    "settings/notifications_settings",
    ["settings", "notifications"],
  ),
  exitDelaySettings: setting(
    "settingsExitDelay",
    "settings/settings_exit_delay",
    "exitDelayTitle",
    { backLink: "settings" },
  ),
  activateTemperatureSettings: setting(
    "protectionLevel",
    "settings/temperature_settings",
    "temperature",
    { backLink: "settings/languageAndRegion" },
  ),
  activatePlacesSettings: setting("placesSettings", "settings/places_settings", "hubsTab", {}),
  activateSetCurrentHub: setting("setCurrentHub", "settings/set_current_hub_view", [
    "places",
    "myPlacesScreenTitle",
  ]),
  activateSetDefaultHub: setting(
    "setDefaultHub",
    "settings/set_default_hub_list",
    ["places", "defaultPlaceScreenTitle"],
    { hideAside: true },
  ),
  activateApn: setting("apnSettings", "settings/apn_settings", ["places", "apn"], {
    section: "apnSettings",
    hideAside: true,
  }),
  activateApnCountryList: setting("apnCountry", "settings/apn_country_list", ["places", "apn"], {
    section: "apnCountry",
    hideAside: true,
  }),
  activateApnOperatorList: () =>
    generalService.getAPN()
      ? setting("apnOperator", "settings/apn_operator_list", ["places", "apn"], {
          section: "apnCountry",
          hideAside: true,
        })
      : redirect("settings/places/apnSettings"),
  activateZwaveSettings: setting("protectionLevel", "settings/zwave", "ZWave"),
  activateZwaveNetworkUpdateFailedDevices: setting(
    "protectionLevel",
    "settings/zwave_network_update_failed_devices",
    ["settings", "zwaveNetworkUpdateFailedDevicesTitle"],
  ),
  activateTimeZoneSettings: setting("protectionLevel", "settings/timeZone", () =>
    panelSettings.getCurrentPanelName(),
  ),
  activateCountriesSettings: setting("protectionLevel", "settings/countries", "ftrCountries"),
  activateChangeTimeZoneSettings: setting(
    "protectionLevel",
    "settings/changeTimeZone",
    "frtTimeZones",
  ),
  protectionLevel: setting(
    "protectionLevel",
    "settings/settings_protection_level",
    "protectionLevel",
  ),
  installationReport: setting(
    "installationReport",
    "settings/installation_report",
    ["installationTool", "installationReport"],
    { reportbutton: true },
  ),
  languageAndRegion: setting(
    "languageAndRegion",
    "settings/language_and_region",
    ["settings", "languageAndRegion"],
    { backLink: "settings" },
  ),
  language: setting("language", "settings/language", "ftrLanguage", {
    backLink: "settings/languageAndRegion",
  }),
  appLanguage: setting("appLanguage", "settings/app_language", ["settings", "appLanguage"], {
    backLink: "settings/language",
  }),
} satisfies ScreenMethods;
