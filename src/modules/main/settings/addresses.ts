/*
 * Ties the settings addresses to the screens that they open. Most entries are fixed when the
 * module loads, but the one for the operator list is a function, so its condition is checked when
 * the address is looked up. A back entry names the parent address explicitly, which matters where
 * the address itself doesn't show the parent.
 */
import { type Addresses, redirect, screen } from "@/modules/main/screen";
import { panelSettings } from "@/services/hub/panel_settings";
import { getAPN } from "@/services/settings/mobile_data";

export const settingsAddresses: Addresses = {
  settings: screen({
    // The import() sits inside a function, so the code of a screen is fetched only when load is
    // called, not with this table.
    load: () => import("./general_settings"),
    title: "settingsTitle",
    toplevel: true,
    animation: "fade",
  }),
  "settings/pincode": screen({
    load: () => import("./pincode_settings"),
    title: ["settings", "pincode"],
  }),
  "settings/protection-level": screen({
    load: () => import("./settings_protection_level"),
    title: "protectionLevel",
  }),
  "settings/logs/timeSelect": screen({
    load: () => import("./logs_time_select"),
    title: ["settings", "logsSettings"],
  }),
  "settings/notifications": screen({
    load: () => import("./notifications_settings"),
    title: ["settings", "notifications"],
  }),
  "settings/delayed-arming": screen({
    load: () => import("./settings_exit_delay"),
    title: "exitDelayTitle",
    back: "settings",
  }),

  "settings/languageAndRegion": screen({
    load: () => import("./language_and_region"),
    title: ["settings", "languageAndRegion"],
    back: "settings",
  }),
  "settings/language": screen({
    // The parents form a chain that the addresses don't show: appLanguage leads to language, that
    // to languageAndRegion, and that to settings.
    load: () => import("./language"),
    title: "ftrLanguage",
    back: "settings/languageAndRegion",
  }),
  "settings/appLanguage": screen({
    // AppLanguage.leave() goes up to settings/language too, so keep the two in step.
    load: () => import("./app_language"),
    title: ["settings", "appLanguage"],
    back: "settings/language",
  }),
  "settings/temperature": screen({
    load: () => import("./temperature_settings"),
    title: "temperature",
    back: "settings/languageAndRegion",
  }),
  "settings/timeZone": screen({
    load: () => import("./time_zone"),
    // A function, since the name depends on the current hub and isn't known for good when this
    // table is built.
    title: () => panelSettings.getCurrentPanelName(),
  }),
  "settings/countries": screen({
    load: () => import("./countries"),
    title: "ftrCountries",
  }),
  "settings/changeTimeZone": screen({
    load: () => import("./change_time_zone"),
    title: "frtTimeZones",
  }),

  "settings/places": screen({
    load: () => import("./places_settings"),
    title: "hubsTab",
  }),
  "settings/places/setCurrentHub": screen({
    load: () => import("./set_current_hub_view"),
    title: ["places", "myPlacesScreenTitle"],
  }),
  "settings/places/setDefaultHub": screen({
    load: () => import("./set_default_hub_list"),
    title: ["places", "defaultPlaceScreenTitle"],
    hideAside: true,
  }),
  "hubs/default-hub": screen({
    // Opens the same view as settings/places/setDefaultHub, only under another title, so a change
    // to that view shows at both addresses.
    load: () => import("./set_default_hub_list"),
    title: "hubsTab",
    hideAside: true,
  }),
  "settings/places/apnSettings": screen({
    load: () => import("./apn_settings"),
    title: ["places", "apn"],
    hideAside: true,
  }),
  "settings/places/apnSettings/countryList": screen({
    // ApnSettings.lists() builds this address and the next from the same parts, so they must match
    // to the letter, including the capital in OperatorList. The operator list needs a value from
    // getAPN(); without one its address leads back to the form.
    load: () => import("@/common/forms/apn_country_list"),
    title: ["places", "apn"],
    hideAside: true,
  }),
  "settings/places/apnSettings/OperatorList": () =>
    getAPN()
      ? screen({
          load: () => import("@/common/forms/apn_operator_list"),
          title: ["places", "apn"],
          hideAside: true,
        })
      : redirect("settings/places/apnSettings"),

  "settings/zwave": screen({
    load: () => import("./zwave"),
    title: "ZWave",
  }),
  "settings/zwave/failedDevices": screen({
    load: () => import("./zwave_network_update_failed_devices"),
    title: ["settings", "zwaveNetworkUpdateFailedDevicesTitle"],
  }),
};
