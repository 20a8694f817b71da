/*
 * Connects addresses to functions that find a screen. Such a function takes the ids from the
 * address, gets the draft from `editedDevice`, and then either redirects, if something isn't
 * found, or describes the screen. The screens' modules are imported only when `load` is called.
 * Sub-screens receive the draft itself, so what they change is there when the user returns to the
 * device's page.
 */
import type { AnyView } from "@/base/view";
import { findText } from "@/i18n/manager";
import type { PlainTextKey } from "@/i18n/text_types";
import type { LoadScreen } from "@/lib/screen_router";
import { nameOf } from "@/modules/main/devices/device_title";
import { type Addresses, type FindScreen, redirect, screen } from "@/modules/main/screen";
import { provisionAccountService } from "@/services/cameras/provision_account_service";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";
import type { SmokeCannonEndpoints } from "@/services/devices/kinds/zwave_mimo";
import { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import type { DeviceOptions } from "./device_page";
import type { EndpointOptions } from "./endpoint_form";

/**
 * These fields are spread over `behindPage`, so a field given here wins. `hideAside` can only be
 * false, since true is already the default there.
 */
interface Setting {
  load: LoadScreen<new (options: DeviceOptions) => AnyView>;
  title: PlainTextKey;
  hideAside?: false;
}

/**
 * The placeholder `:id` stands in `back` instead of a real id, so that one constant serves the
 * sub-screens of different devices.
 */
const behindPage = { back: "controls/device/:id", animation: "fade", hideAside: true } as const;

/** A sub-screen of the device's page, which changes the same draft. */
const setting =
  (row: Setting): FindScreen =>
  ({ params }) => {
    // The draft is looked up by the id in the address, so a sub-screen doesn't need the device's
    // page to hand it over. An id without a draft leads to the list of devices.
    const model = editedDevice.setEditItemOnTheSide(params.id);
    if (!model) return redirect("controls");
    // `row` must come last: "changeStatusNetwork" sets `hideAside` to false, and `behindPage`
    // would otherwise turn it back to true.
    return screen({ ...behindPage, options: () => ({ model }), ...row });
  };

/** The device's page. It opens from the list of devices, or from the list of a user's tags. */
const devicePage =
  (list: "controls" | "users"): FindScreen =>
  ({ params }) => {
    // Done before the lookup, so the camera is forgotten even if the address then redirects.
    provisionAccountService.forgetCamera();
    const model = editedDevice.setEditItemOnTheSide(params.id);
    if (!model) return redirect(list);
    // From the list of users, `back` needs the tag's owner as well: for owner 7 it is "tagList&7".
    // From the list of devices it is simply "controls".
    return screen({
      load: () => import("./device_view"),
      options: () => ({ model }),
      title: nameOf(model),
      back: list === "users" ? `tagList&${model.get("owner")}` : list,
      animation: "fade",
    });
  };

/** The screen where the user chooses the input or output for one function of a smoke cannon. */
const endpoint: FindScreen = ({ params }) => {
  const model = editedDevice.setEditItemOnTheSide(params.id);
  const use = params.use ?? "";
  // `use` is free text from the address, so the title also serves as the check: a name without a
  // text under "smokeCannon" redirects. The cast to a key of `SmokeCannonEndpoints` below relies
  // on this.
  const title = findText(["smokeCannon", use]);
  if (!model || !title) return redirect("controls");
  return screen({
    ...behindPage,
    load: () => import("./mimo_input_output"),
    options: () => ({ model, use: use as keyof SmokeCannonEndpoints }),
    title: () => title,
  });
};

/**
 * The page of an input or output that no smoke cannon uses. Its id is unique only within its
 * module.
 */
const generalEndpoint =
  (load: LoadScreen<new (options: EndpointOptions) => AnyView>): FindScreen =>
  ({ params }) => {
    // The draft belongs to the module, while the endpoint is a device of its own in the list.
    // Address parameters are strings, hence the conversion: "controls/generalInput/120/3" looks
    // for `Id` 3 with `ParentDeviceId` 120.
    const root = editedDevice.setEditItemOnTheSide(params.pkId);
    const device = devicesManager.findWhere({
      ParentDeviceId: Number(params.pkId),
      Id: Number(params.id),
    });
    // `instanceof` turns away both a missing device and one of another kind, and narrows the type
    // for the options below.
    if (!root || !(device instanceof ZwaveMimoEndpoint)) return redirect("controls");
    // `back` has to replace the one in `behindPage`, because `:id` is the endpoint's id here and
    // the page to return to is that of the module, `:pkId`.
    return screen({
      ...behindPage,
      load,
      options: () => ({ endpoint: device, root }),
      title: nameOf(device),
      back: "controls/device/:pkId",
    });
  };

/**
 * Both of the first two addresses open the same page and differ only in the list that it returns
 * to. In the last two, `:id` is an endpoint's id, and `:pkId` is the module's.
 */
export const deviceSettingsAddresses: Addresses = {
  "controls/device/:id": devicePage("controls"),
  "tagList/:id": devicePage("users"),

  "changeStatusNetwork/:id": setting({
    load: () => import("./change_network_status"),
    title: ["devicesSection", "role"],
    hideAside: false,
  }),
  "controls/connectToPanel/:id": setting({
    load: () => import("./connected_to_panel"),
    title: ["devicesSection", "connectedTo"],
  }),
  "controls/securityMode/:id": setting({
    load: () => import("./device_security_mode"),
    title: ["devicesSection", "alarmBehaviorTitle"],
  }),
  "controls/armMode/:id": setting({
    load: () => import("./device_arm_mode"),
    title: ["devicesSection", "armTypeTitle"],
  }),
  "controls/passcodeLength/:id": setting({
    load: () => import("./passcode_length"),
    title: ["devicesSection", "passcodeLength"],
  }),
  "controls/setMainChannel/:id": setting({
    load: () => import("./repeater_main_channel"),
    title: ["devicesSection", "mainChannelTitle"],
  }),
  "controls/setLockedPosition/:id": setting({
    load: () => import("./lock_sensor_locked_position"),
    title: ["devicesSection", "lockedPosition"],
  }),
  "controls/setReportingInterval/:id": setting({
    load: () => import("./lock_sensor_reporting_interval"),
    title: ["devicesSection", "reportingInterval"],
  }),
  "controls/setLedIndication/:id": setting({
    load: () => import("./lock_sensor_led_indication"),
    title: ["devicesSection", "ledIndication"],
  }),

  "controls/input/:use/:id": endpoint,
  "controls/output/:use/:id": endpoint,
  "controls/generalInput/:pkId/:id": generalEndpoint(() => import("./mimo_general_input")),
  "controls/generalOutput/:pkId/:id": generalEndpoint(() => import("./mimo_general_output")),
};
