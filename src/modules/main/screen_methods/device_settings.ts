/*
 * Opens a device's page and the settings behind it, all for the draft that `editedDevice` hands
 * out for the address's id. `setting` covers the ordinary pages, `endpoint` and `generalEndpoint`
 * the inputs and outputs of a module. Each looks its records up on the visit, redirects if one is
 * missing and otherwise passes them to the screen through `options`.
 */
import { findText, texts } from "@/i18n/manager";
import type { TextPath } from "@/i18n/text_types";
import { redirect } from "@/modules/main/redirect";
import {
  type Details,
  type FindScreen,
  type ScreenMethods,
  screenMethod,
} from "@/modules/main/screen_method";
import type { ScreenName } from "@/modules/main/screens";
import { provisionAccountService } from "@/services/cameras/provision_account_service";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";
import type { SmokeCannonEndpoints } from "@/services/devices/kinds/zwave_mimo";
import { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";

type DeviceScreen = Extract<ScreenName, `devices/${string}`>;

/**
 * Shared by the pages behind the device's page. `:id` in the back link is filled from the route's
 * parameters, so a route that names the device otherwise has to override it. `as const` keeps
 * "fade" a literal that fits the frame's type.
 */
const frame = {
  animation: "fade",
  section: "controls_device",
  backLink: "controls/device/:id",
  hideAside: true,
} as const;

/**
 * A screen behind the device's page, for the draft of the device. It has no page name of its own, so
 * that leaving it asks what leaving the device asks.
 */
const setting =
  (
    screen: DeviceScreen,
    title: Extract<TextPath, readonly ["devicesSection", string]>[1],
    details: Details<DeviceScreen> = {},
  ): FindScreen =>
  ({ params }) => {
    // The draft comes from this call and not from the devices' collection; without one for the id
    // there is nothing to edit.
    const model = editedDevice.setEditItemOnTheSide(params.id);
    if (!model) return redirect("controls");
    return screenMethod({
      ...frame,
      screen,
      options: () => ({ model }),
      title: () => texts.devicesSection[title],
      ...details,
    });
  };

/** An input or output of a multi-input/output module that has a use of its own. */
const endpoint: FindScreen = ({ params }) => {
  const model = editedDevice.setEditItemOnTheSide(params.id);
  // One function serves the input and the output route, and whichever parameter is present names
  // the use. If both were, inputType would win.
  const use = params.inputType ?? params.outputType ?? "";
  // This lookup is also the check of the address: a use without a text under smokeCannon is turned
  // away below, which is what the cast to a key of SmokeCannonEndpoints relies on.
  const title = findText(["smokeCannon", use]);
  if (!model || !title) return redirect("controls");
  return {
    ...frame,
    screen: "devices/mimo_input_output",
    options: () => ({ model, use: use as keyof SmokeCannonEndpoints }),
    title: () => title,
  };
};

/** One that has none. It is numbered within its module. */
const generalEndpoint =
  (screen: "devices/mimo_general_input" | "devices/mimo_general_output"): FindScreen =>
  ({ params }) => {
    const root = editedDevice.setEditItemOnTheSide(params.pkId);
    // An endpoint's number is unique only within its module, so the module is part of the search:
    // pkId 12 and id 3 look for Id 3 under ParentDeviceId 12.
    const device = devicesManager.findWhere({
      ParentDeviceId: Number(params.pkId),
      Id: Number(params.id),
    });
    // The instance check covers a search without a result as well as a device of another class.
    // The back link below uses `:pkId`, because `:id` is the endpoint's number here.
    if (!root || !(device instanceof ZwaveMimoEndpoint)) return redirect("controls");
    return {
      ...frame,
      screen,
      options: () => ({ endpoint: device, root }),
      title: () => device.get("Name"),
      backLink: "controls/device/:pkId",
    };
  };

export const deviceSettingsScreens = {
  deviceView: ({ params }) => {
    // Comes before the lookup, so it happens even when the visit ends in a redirect.
    provisionAccountService.forgetCamera();
    const model = editedDevice.setEditItemOnTheSide(params.id);
    // Two addresses show this page. The hash tells whether the visit came by way of a user's
    // devices, and that decides both where a missing device leads and where the back arrow goes:
    // for owner 4 it is tagList&4.
    const isOfUser = location.hash.startsWith("#tagList");
    if (!model) return redirect(isOfUser ? "users" : "controls");
    return {
      page: "controls:device",
      screen: "devices/device_view",
      options: () => ({ model }),
      animation: "fade",
      section: "controls_device",
      // Read from the draft each time, so a changed name shows as soon as the title is asked for
      // again.
      title: () => model.get("Name"),
      backLink: isOfUser ? `tagList&${model.get("owner")}` : "controls",
    };
  },
  activateChangeNetworkStatus: setting("devices/change_network_status", "role", {
    page: "changeStatusNetwork",
    hideAside: false,
  }),
  deviceDetectionModeView: setting("devices/device_security_mode", "alarmBehaviorTitle"),
  passcodeLengthView: setting("devices/passcode_length", "passcodeLength"),
  deviceArmModeView: setting("devices/device_arm_mode", "armTypeTitle"),
  mimoChooseInputView: endpoint,
  mimoChooseOutputView: endpoint,
  mimoChooseGeneralInputView: generalEndpoint("devices/mimo_general_input"),
  mimoChooseGeneralOutputView: generalEndpoint("devices/mimo_general_output"),
  repeaterMainChannelView: setting("devices/repeater_main_channel", "mainChannelTitle"),
  activateConnectToPanel: setting("devices/connected_to_panel", "connectedTo"),
  lockedPositionView: setting("devices/lock_sensor_locked_position", "lockedPosition"),
  reportingIntervalView: setting("devices/lock_sensor_reporting_interval", "reportingInterval"),
  ledIndicationView: setting("devices/lock_sensor_led_indication", "ledIndication"),
} satisfies ScreenMethods;
