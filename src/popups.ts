import { DialogPopup, type DialogRow } from "./common/popups/dialog_popup";
import { dialogs } from "./common/popups/dialogs";
import { LoadingPopup } from "./common/popups/loading_popup";
import type { SeldomPopup } from "./common/popups/seldom_popups";
import { SpinnerPopup } from "./common/popups/spinner_popup";
import { AlarmPopup } from "./modules/main/arming/base_alarm";
import type { PopupView, Rank } from "./services/popups/popup_entry";
import type { MakePopup } from "./services/popups/popup_manager";

// biome-ignore lint/suspicious/noExplicitAny: whoever opens a popup knows its options
type PopupClass = new (options: any) => PopupView;

const show =
  (Screen: PopupClass): MakePopup =>
  (options) =>
    new Screen(options);

/** For popups that are seldom seen. */
const fetchAndShow =
  (load: () => Promise<{ default: PopupClass }>): MakePopup =>
  async (options) =>
    new (await load()).default(options);

function each<Name extends string>(
  names: readonly Name[],
  make: (name: Name) => MakePopup,
): Record<Name, MakePopup> {
  return Object.fromEntries(names.map((name) => [name, make(name)])) as Record<Name, MakePopup>;
}

const ranked = (rank: Rank, make: MakePopup): MakePopup => Object.assign(make, { rank });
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
  ...each(dialogNames, (name) =>
    ranked(rankOf(dialogs[name]), (options) => new DialogPopup(dialogs[name], options)),
  ),
  ...each(Object.keys(seldomPopups) as SeldomPopup[], (name) =>
    ranked(seldomPopups[name], async (options) =>
      (await loadSeldomPopups()).default(name, options),
    ),
  ),
  alarm: show(AlarmPopup),
  spinner: show(SpinnerPopup),
  loading: show(LoadingPopup),
  arming: ranked(
    "question",
    fetchAndShow(() => import("./common/forms/arming_popup")),
  ),
  dashboardTutorial: fetchAndShow(() => import("./modules/main/arming/dashboard_tutorial")),
  changeHub: fetchAndShow(() => import("./modules/main/frame/change_hub_popup")),
  addNewDevicePopup: fetchAndShow(
    () => import("./modules/main/devices/adding/add_new_device_popup"),
  ),
  RemoveZwavePopup: fetchAndShow(
    () => import("./modules/main/devices/adding/remove_zwave_device_popup"),
  ),
  zwaveDevicePopup: fetchAndShow(() => import("./modules/main/devices/adding/zwave_device_popup")),
  replaceZwavePopup: fetchAndShow(
    () => import("./modules/main/devices/adding/replace_zwave_popup"),
  ),
  repeaterProcessPopup: fetchAndShow(
    () => import("./modules/main/devices/adding/repeater_process_popup"),
  ),
  addDeviceSuccessPopup: ranked(
    "question",
    fetchAndShow(() => import("./modules/main/devices/adding/add_device_success_popup")),
  ),
  signalStrengthTestPopup: fetchAndShow(
    () => import("./modules/main/installation/signal_strength_test_popup"),
  ),
  installationToolDashboard: fetchAndShow(
    () => import("./modules/main/installation/installation_tool_dashboard"),
  ),
  AddIpCameraManagerPopup: fetchAndShow(
    () => import("./modules/main/cameras/add_new_ip_camera_device"),
  ),
  nestSuccessConnectPopup: fetchAndShow(
    () => import("./modules/main/nest/nest_success_connect_popup"),
  ),
};

declare module "./lib/popups" {
  interface PopupNames extends Record<keyof typeof popups, true> {}
}
