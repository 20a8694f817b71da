import { AlarmPopup } from "./common/views/alarms/base_alarm";
import { DialogPopup, type DialogRow } from "./common/views/dialog_popup";
import { dialogs } from "./common/views/dialogs";
import { LoadingPopup } from "./common/views/loading_popup";
import { SpinnerPopup } from "./common/views/spinner_popup";
import type { Rank } from "./services/popups/popup_entry";
import type { MakePopup, PopupView } from "./services/popups/popup_manager";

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

/** Every popup by the name that opens it. */
export const popups = {
  ...each(dialogNames, (name) =>
    ranked(rankOf(dialogs[name]), (options) => new DialogPopup(dialogs[name], options)),
  ),
  alarm: show(AlarmPopup),
  spinner: show(SpinnerPopup),
  loading: show(LoadingPopup),
  loadingZwaveIR120Learning: show(LoadingPopup),
  arming: ranked(
    "question",
    fetchAndShow(() => import("./common/views/arming_popup")),
  ),
  dashboardTutorial: fetchAndShow(() => import("./modules/main/views/dashboard_tutorial")),
  panelOffline: fetchAndShow(() => import("./common/views/panel_offline_popup")),
  changeHub: fetchAndShow(() => import("./common/views/change_hub_popup")),
  messageWithLink: ranked(
    "message",
    fetchAndShow(() => import("./modules/main/views/message_popup_with_link")),
  ),
  dialogWithInputPopup: fetchAndShow(() => import("./modules/main/views/dialog_popup_with_input")),
  addNewDevicePopup: fetchAndShow(
    () => import("./modules/main/views/devices/add_new_device_popup"),
  ),
  RemoveZwavePopup: fetchAndShow(
    () => import("./modules/main/views/devices/remove_Zwave_device_popup"),
  ),
  zwaveDevicePopup: fetchAndShow(() => import("./modules/main/views/devices/zwave_device_popup")),
  replaceZwavePopup: fetchAndShow(() => import("./modules/main/views/devices/replace_zwave_popup")),
  repeaterProcessPopup: fetchAndShow(
    () => import("./modules/main/views/devices/repeater_process_popup"),
  ),
  addDeviceSuccessPopup: ranked(
    "question",
    fetchAndShow(() => import("./modules/main/views/devices/add_device_success_popup")),
  ),
  signalStrengthTestPopup: fetchAndShow(
    () => import("./modules/main/views/devices/signal_strength_test_popup"),
  ),
  installationToolDashboard: fetchAndShow(
    () => import("./modules/main/views/installation_tool_dashboard"),
  ),
  AddIpCameraManagerPopup: fetchAndShow(
    () => import("./modules/main/views/ipCamera/add_new_ip_camera_device"),
  ),
  nestSuccessConnectPopup: fetchAndShow(
    () => import("./modules/main/views/nest/nest_success_connect_popup"),
  ),
  setAccessCodePopup: fetchAndShow(() => import("./modules/main/views/set_access_code_popup")),
};

declare module "./base/vent" {
  interface PopupNames extends Record<keyof typeof popups, true> {}
}
