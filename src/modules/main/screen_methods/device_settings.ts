import { provisionAccountService } from "@/common/neighbours";
import { findText, texts } from "@/i18n/manager";
import type { TextPath } from "@/i18n/text_types";
import type { Params } from "@/lib/screen_router";
import type { FindScreen, ScreenMethod, ScreenMethods } from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";

type DeviceScreen = Extract<ScreenName, `devices/${string}`>;

/** The copy that the settings screens change and save. */
const editCopy = ({ id }: Params) => ({ model: editedDevice.setEditItemOnTheSide(id) });

/**
 * A screen behind the device's page. It has no page name of its own, so that leaving it asks what
 * leaving the device asks.
 */
const setting = (
  screen: DeviceScreen,
  title: Extract<TextPath, readonly ["devicesSection", string]>[1],
  options: ScreenMethod["options"] = editCopy,
): ScreenMethod => ({
  screen,
  options,
  animation: "fade",
  section: "controls_device",
  title: () => texts.devicesSection[title],
  backLink: "controls/device/:id",
  hideAside: true,
});

/** An input or output of a multi-input/output module that has a use of its own. */
const endpoint: FindScreen = ({ params }) => {
  const endpointType = params.inputType ?? params.outputType ?? "";
  return {
    screen: "devices/mimo_input_output",
    options: (asked) => ({ ...editCopy(asked), endpointType }),
    animation: "fade",
    section: "controls_device",
    title: () => findText(["smokeCannon", endpointType]),
    backLink: "controls/device/:id",
    hideAside: true,
  };
};

const generalEndpoint =
  (screen: DeviceScreen): FindScreen =>
  ({ params }) => {
    const device = devicesManager.getDeviceByPkId(params.id);
    return {
      screen,
      options: () => ({ model: device }),
      animation: "fade",
      section: "controls_device",
      title: () => device?.get("Name"),
      backLink: "controls/device/:pkId",
      hideAside: true,
    };
  };

export const deviceSettingsScreens = {
  deviceView: ({ params }) => {
    provisionAccountService.setTempWifiNetworksData();
    provisionAccountService.setTempWifiNetworkData();
    provisionAccountService.setTempSDCardData();
    const { model } = editCopy(params);
    const isOfUser = location.hash.startsWith("#tagList");
    const owner = devicesManager.getDeviceByPkId(params.id)?.get("owner");
    return {
      page: "controls:device",
      screen: "devices/device_view",
      options: () => ({ model }),
      animation: "fade",
      section: "controls_device",
      title: () => model?.get("Name"),
      backLink: isOfUser ? `tagList&${owner}` : "controls",
    };
  },
  activateChangeNetworkStatus: {
    ...setting("devices/change_network_status", "role", (params) => ({
      device: editCopy(params).model,
    })),
    page: "changeStatusNetwork",
    hideAside: false,
  },
  deviceDetectionModeView: setting("devices/device_security_mode", "alarmBehaviorTitle"),
  passcodeLengthView: setting("devices/passcode_length", "passcodeLength"),
  deviceArmModeView: setting("devices/device_arm_mode", "armTypeTitle"),
  mimoChooseInputView: endpoint,
  mimoChooseOutputView: endpoint,
  mimoChooseGeneralInputView: generalEndpoint("devices/mimo_general_input"),
  mimoChooseGeneralOutputView: generalEndpoint("devices/mimo_general_output"),
  repeaterMainChannelView: setting("devices/repeater_main_channel", "mainChannelTitle"),
  activateConnectToPanel: setting("devices/connected_to_panel", "connectedTo", ({ id }) => ({
    model: devicesManager.getDeviceByPkId(id),
  })),
  lockedPositionView: setting("devices/lock_sensor_locked_position", "lockedPosition"),
  reportingIntervalView: setting("devices/lock_sensor_reporting_interval", "reportingInterval"),
  ledIndicationView: setting("devices/lock_sensor_led_indication", "ledIndication"),
} satisfies ScreenMethods;
