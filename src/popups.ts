import { DialogPopup, type DialogRow } from "./common/popups/dialog_popup";
import { dialogs } from "./common/popups/dialogs";
import { LoadingPopup } from "./common/popups/loading_popup";
import type { SeldomPopup } from "./common/popups/seldom_popups";
import { SpinnerPopup } from "./common/popups/spinner_popup";
import { AlarmPopup } from "./modules/main/arming/base_alarm";
import type { PopupView, Rank } from "./services/popups/popup_entry";
import type { PopupRow } from "./services/popups/popup_manager";

// biome-ignore lint/suspicious/noExplicitAny: whoever opens a popup knows its options
type PopupClass = new (options: any) => PopupView;

const show = (rank: Rank, Screen: PopupClass): PopupRow => ({
  rank,
  make: (options) => new Screen(options),
});

/** For popups that are seldom seen. */
const fetchAndShow = (rank: Rank, load: () => Promise<{ default: PopupClass }>): PopupRow => ({
  rank,
  make: async (options) => new (await load()).default(options),
});

function each<Name extends string>(
  names: readonly Name[],
  make: (name: Name) => PopupRow,
): Record<Name, PopupRow> {
  return Object.fromEntries(names.map((name) => [name, make(name)])) as Record<Name, PopupRow>;
}

const rankOf = ({ buttons }: DialogRow): Rank => (buttons.length === 1 ? "message" : "question");

const dialogNames = Object.keys(dialogs) as (keyof typeof dialogs)[];

/** Small ones, which are fetched together when the first of them opens. */
const seldomPopups: Record<SeldomPopup, Rank> = {
  addNewZwaveDevicePairPopup: "message",
  credentialsFail: "message",
  deleteRule: "question",
  deleteRuleAction: "question",
  dialogWithInputPopup: "other",
  eula: "question",
  exitDeviceConfig: "question",
  exitRuleConfig: "question",
  exitUserConfig: "question",
  httpError: "message",
  leavePanel: "question",
  messageCheckbox: "message",
  messageWithLink: "message",
  panelOffline: "other",
  setAccessCodePopup: "question",
};

const loadSeldomPopups = () => import("./common/popups/seldom_popups");

/** Every popup by the name that opens it. */
export const popups = {
  ...each(dialogNames, (name) => ({
    rank: rankOf(dialogs[name]),
    make: (options) => new DialogPopup(dialogs[name], options),
  })),
  alarm: show("other", AlarmPopup),
  spinner: show("other", SpinnerPopup),
  loading: show("other", LoadingPopup),
  arming: fetchAndShow("question", () => import("./common/forms/arming_popup")),
  dashboardTutorial: fetchAndShow(
    "other",
    () => import("./modules/main/arming/dashboard_tutorial"),
  ),
  ...each(Object.keys(seldomPopups) as SeldomPopup[], (name) => ({
    rank: seldomPopups[name],
    make: async (options) => (await loadSeldomPopups()).default(name, options),
  })),
  changeHub: fetchAndShow("other", () => import("./modules/main/frame/change_hub_popup")),
  addNewDevicePopup: fetchAndShow(
    "other",
    () => import("./modules/main/devices/adding/add_new_device_popup"),
  ),
  RemoveZwavePopup: fetchAndShow(
    "other",
    () => import("./modules/main/devices/adding/remove_zwave_device_popup"),
  ),
  zwaveDevicePopup: fetchAndShow(
    "other",
    () => import("./modules/main/devices/adding/zwave_device_popup"),
  ),
  replaceZwavePopup: fetchAndShow(
    "other",
    () => import("./modules/main/devices/adding/replace_zwave_popup"),
  ),
  repeaterProcessPopup: fetchAndShow(
    "other",
    () => import("./modules/main/devices/adding/repeater_process_popup"),
  ),
  addDeviceSuccessPopup: fetchAndShow(
    "question",
    () => import("./modules/main/devices/adding/add_device_success_popup"),
  ),
  signalStrengthTestPopup: fetchAndShow(
    "other",
    () => import("./modules/main/installation/signal_strength_test_popup"),
  ),
  installationToolDashboard: fetchAndShow(
    "other",
    () => import("./modules/main/installation/installation_tool_dashboard"),
  ),
  AddIpCameraManagerPopup: fetchAndShow(
    "other",
    () => import("./modules/main/cameras/add_new_ip_camera_device"),
  ),
  nestSuccessConnectPopup: fetchAndShow(
    "other",
    () => import("./modules/main/nest/nest_success_connect_popup"),
  ),
};

declare module "./lib/popups" {
  interface PopupNames extends Record<keyof typeof popups, true> {}
}
