/*
 * Frames for the device list, the system information and the pages for adding a device. Entries
 * that depend on the address or on the app's state are functions and work out screen, animation
 * and back link on each visit. The option "noAnim" marks a visit from the installer's dashboard,
 * whose popup is then closed. Two constants hold what several entries share; an entry spreads one
 * and then overrides single fields.
 */
import { closePopup } from "@/base/vent";
import { isRepeaterKind, isZwaveKind } from "@/modules/main/devices/adding/kind_groups";
import { redirect } from "@/modules/main/redirect";
import { kept, type ScreenMethod, type ScreenMethods } from "@/modules/main/screen_method";
import { devicesManager } from "@/services/devices/devices_manager";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { appState } from "@/services/navigation/app_state";

/**
 * Merges two optional fields into the interface of the device module, so that reading "title" from
 * a device type-checks. It adds nothing at run time.
 */
declare module "@/services/devices/device" {
  /** What a device's page is shown with. */
  interface DeviceFields {
    title?: string;
    description?: string;
  }
}

/**
 * Base of the two entries that open the panel selection. What they write after the spread replaces
 * these values, so section and title here are only defaults.
 */
const deviceTool: ScreenMethod = {
  page: "selectPanel",
  screen: "devices/select_panel",
  section: "createControl",
  title: "OTHERDEVICES",
};

/**
 * Base of the two entries for this account, which differ only in where the back arrow leads.
 */
const thermostatAccount: ScreenMethod = {
  page: "nest settings",
  screen: "settings/nest_settings",
  animation: "fade",
  section: "settings",
  title: ["nestAccount", "title"],
};

/** The device list, the info center and the adding of devices. */
export const devicesScreens = {
  activateControls: ({ params }) => {
    // The installer's dashboard leads here and stands in for the animation.
    const isQuick = params.option === "noAnim";
    // Both must hold. With "noAnim" outside installation mode the ordinary list appears, just
    // without animation. For an installer the back arrow replaces the menu button and the side
    // menu can't be swiped open.
    const isForInstaller = isQuick && installationToolService.isInInstallationMode();
    if (isQuick) closePopup("installationToolDashboard");
    return {
      page: "controls",
      screen: isForInstaller ? "installer_devices" : "controls",
      animation: isQuick ? "none" : "level",
      section: "controls",
      toplevel: !isForInstaller,
      title: "devices",
      backLink: kept,
      hideAside: isForInstaller,
    };
  },
  activeControlsInError: {
    page: "controlerrors",
    screen: "info_center",
    section: "controlerrors",
    title: "systemInformation",
  },
  activateControlsErrorFilter: {
    page: "controlerrorsFilter",
    screen: "controlerrors_filter",
    animation: "fade",
    section: "controlerrors",
    title: "notificationsFilters",
  },
  activateControlDetail: ({ params }) => {
    // A missing id becomes an empty string, so the lookup gets a string either way, and no match
    // leads to the list.
    const device = devicesManager.get(params.id ?? "");
    if (!device) return redirect("controls");
    return {
      page: "controlDetail",
      screen: "detail",
      options: () => ({ model: device }),
      section: "shortcuts",
      // The field is optional, so this may give undefined, which the frame's title allows.
      title: () => device.get("title"),
    };
  },
  activateCreateControl: ({ params }) => {
    const isQuick = params.option === "noAnim";
    // The popup would otherwise stay over the new screen. The back link below leads to the
    // dashboard again for such a visit.
    if (isQuick) closePopup("installationToolDashboard");
    return {
      page: "createControl",
      screen: "devices/create_devices_list",
      animation: isQuick ? "none" : "fade",
      section: "createControl",
      title: "OTHERDEVICES",
      backLink: isQuick ? "installationToolDashboard" : "controls",
    };
  },
  activateAddDeviceToPanel: ({ params: { deviceType } }) => {
    // A type in neither group, or none at all, leads to the page that the back link names too,
    // before a screen is built for it.
    if (!isZwaveKind(deviceType) && !isRepeaterKind(deviceType)) return redirect("controls/add");
    return {
      ...deviceTool,
      options: () => ({ deviceType }),
      animation: "fade",
      backLink: "controls/add",
    };
  },
  activateSelectPanelForZwaveSettingsAction: {
    ...deviceTool,
    // Opens the same screen as the entry above, but with this flag in place of a device type.
    options: () => ({ setZwaveAction: true }),
    section: "settings",
    title: "ZWave",
  },
  activateAddUniversalTransmitter: {
    page: "addUniversalTransmitter",
    screen: "devices/create_universal_transmitter_view",
    section: "createControl",
    title: "addUTDevice",
  },
  activateSetUniversalTransmitterType: {
    page: "addUniversalTransmitter",
    screen: "devices/set_universal_transmitter_type",
    animation: "fade",
    section: "createControl",
    title: "selectUTDeviceType",
  },
  activateSelectOwnerForDevice: {
    page: "createControl",
    screen: "devices/select_device_owner_view",
    animation: "fade",
    section: "createControl",
    title: "selectOwner",
  },
  activateNestSettings: { ...thermostatAccount, backLink: "controls/add" },
  activateNestDetails: { ...thermostatAccount, backLink: "controls" },
  // A function although it needs no parameters: the last page has to be asked for on each visit.
  // In a plain object it would stay what it was at load.
  activateTemperature: () => ({
    page: "temperature",
    screen: "temperature_list",
    animation: "level",
    section: "temperature",
    title: "temperature",
    backLink: appState.getLastPage(),
  }),
} satisfies ScreenMethods;
