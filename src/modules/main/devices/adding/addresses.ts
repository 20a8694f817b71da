/*
 * Maps the addresses used while adding a device to their screens, whose modules are loaded by
 * dynamic imports. Some entries are fixed; others are functions that read the address's parameters
 * and return a screen or a redirect. The repeater's setup reuses screens of the login module and
 * passes them `isRepeaterView`.
 */
import { closePopup } from "@/lib/popups";
import { type Addresses, fullPage, redirect, screen } from "@/modules/main/screen";
import { isRepeaterKind, isZwaveKind } from "./kind_groups";

const kinds = screen({
  load: () => import("./create_devices_list"),
  title: "OTHERDEVICES",
  back: "controls",
  animation: "fade",
});

const forRepeater = () => ({ isRepeaterView: true });

export const addingAddresses: Addresses = {
  "controls/add": kinds,
  "controls/add&:option": ({ params }) => {
    // Another option than "noAnim" gives the same screen as the plain address.
    if (params.option !== "noAnim") return kinds;
    closePopup("installationToolDashboard");
    // The spread makes a copy, so `kinds`, which both addresses share, keeps its fade and its way
    // back to "controls".
    return { ...kinds, back: "installationToolDashboard", animation: "none" };
  },
  "controls/add/universalTransmitter": screen({
    load: () => import("./create_universal_transmitter_view"),
    title: "addUTDevice",
  }),
  "controls/add/universalTransmitter/type": screen({
    load: () => import("./set_universal_transmitter_type"),
    title: "selectUTDeviceType",
    animation: "fade",
  }),
  "controls/add/selectOwnerUser": screen({
    load: () => import("./select_device_owner_view"),
    title: "selectOwner",
    animation: "fade",
  }),

  "addDeviceToPanel/:deviceType": ({ params: { deviceType } }) => {
    // The kind is text from the address, so it's checked before the screen is made. One that is
    // neither a Z-Wave nor a repeater kind leads back to the list.
    if (!isZwaveKind(deviceType) && !isRepeaterKind(deviceType)) return redirect("controls/add");
    return screen({
      load: () => import("./select_panel"),
      options: () => ({ deviceType }),
      title: "OTHERDEVICES",
      back: "controls/add",
      animation: "fade",
    });
  },
  selectPanelForZwaveSettingsAction: screen({
    load: () => import("./select_panel"),
    options: () => ({ setZwaveAction: true }),
    title: "ZWave",
  }),

  setupRepeaterTutorial: fullPage({
    load: () => import("@/modules/login/registration/ftr_tutorial"),
    options: forRepeater,
  }),
  registerRepeater: fullPage({ load: () => import("./repeater_serial") }),
  repeaterApnSettings: fullPage({
    load: () => import("@/modules/login/mobile_data/apn_settings"),
    options: forRepeater,
  }),
  repeaterFtrApnCountries: fullPage({
    load: () => import("@/modules/login/mobile_data/apn_country"),
    options: forRepeater,
  }),
  repeaterFtrApnOperators: fullPage({
    load: () => import("@/modules/login/mobile_data/apn_operator"),
    options: forRepeater,
  }),
};
