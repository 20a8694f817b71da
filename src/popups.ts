/*
 * Builds the table that turns a popup's name into a row: a rank and a `make` function that creates
 * the view from the options. Rows whose class is imported here create the view at once; the others
 * import its code inside `make` and return a promise, so whoever calls `make` has to cope with
 * both. The option types of all rows are read off the table and added to `PopupNames` in
 * `./lib/popups`, so a new row extends that interface, too.
 */
import { DialogPopup, type DialogRow } from "./common/popups/dialog_popup";
import { dialogs, type MessageOptions, type QuestionOptions } from "./common/popups/dialogs";
import { LoadingPopup } from "./common/popups/loading_popup";
import type { LinkOptions } from "./common/popups/message_popup_with_link";
import type { PopupViewOptions } from "./common/popups/popup";
import type { SeldomPopup } from "./common/popups/seldom_popups";
import { SpinnerPopup } from "./common/popups/spinner_popup";
import { AlarmPopup } from "./modules/main/arming/base_alarm";
import type { PopupView, Rank } from "./services/popups/popup_entry";
import type { PopupRow } from "./services/popups/popup_manager";

/** Where a class can do without options, their type includes `undefined`: `NonNullable` removes that. */
type PopupClass<Options> = new (options: Options) => PopupView;

/**
 * Infers `Options` from the constructor of `Screen`, so each row accepts just the options of its
 * own class. The view is ready as soon as `make` returns.
 */
const show = <Options>(
  rank: Rank,
  Screen: PopupClass<Options>,
): PopupRow<NonNullable<Options>> => ({
  rank,
  make: (options) => new Screen(options),
});

/** For popups that are seldom seen: their code is loaded when they open. */
const fetchAndShow = <Options>(
  rank: Rank,
  load: () => Promise<{ default: PopupClass<Options> }>,
): PopupRow<NonNullable<Options>> => ({
  rank,
  // The class is the module's default export. If its code can't be loaded, the promise that `make`
  // returned rejects and no view is created.
  make: async (options) => new (await load()).default(options),
});

type SameRows<Name extends string> = Record<Name, PopupRow<PopupViewOptions>>;

function each<Name extends string>(
  names: readonly Name[],
  make: (name: Name) => PopupRow<PopupViewOptions>,
): SameRows<Name> {
  // `Object.fromEntries` forgets the exact names and gives plain string keys. Without the cast,
  // the names spread into `popups` would be lost to `OptionsByName`.
  return Object.fromEntries(names.map((name) => [name, make(name)])) as SameRows<Name>;
}

/**
 * One button can only be acknowledged, so that dialog ranks as "message". Any other number makes
 * it a "question": two buttons, but also an empty list.
 */
const rankOf = ({ buttons }: DialogRow): Rank => (buttons.length === 1 ? "message" : "question");

const dialogNames = Object.keys(dialogs) as (keyof typeof dialogs)[];

/**
 * Small popups that are seldom seen. Their code is loaded together when the first of them opens.
 */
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

/**
 * The seldom popups share this one module. Its default export is a function that gets the name and
 * the options, unlike the default exports for `fetchAndShow`, which are classes.
 */
const loadSeldomPopups = () => import("./common/popups/seldom_popups");

/** Every popup by the name that opens it. */
export const popups = {
  ...each(dialogNames, (name) => ({
    rank: rankOf(dialogs[name]),
    // `dialogs[name]` is read at each opening, while the rank above is worked out once, when this
    // module is first evaluated.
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

/**
 * Takes the first parameter of each row's `make`. For rows from `each` that is the general
 * `PopupViewOptions`; for `loading`, say, it is what the constructor of `LoadingPopup` accepts,
 * without `undefined`.
 */
type OptionsByName = {
  [Name in keyof typeof popups]: Parameters<(typeof popups)[Name]["make"]>[0];
};

declare module "./lib/popups" {
  // The types of the dialogs' rows don't say which texts the options need, so the common dialogs
  // are listed here.
  interface PopupNames extends OptionsByName {
    /**
     * A name listed here replaces the inherited entry. TypeScript demands that the new type be
     * assignable to the inherited one, so these option types have to stay compatible with
     * `PopupViewOptions`.
     */
    message: MessageOptions;
    ruleStatusResponse: MessageOptions;
    dialog: QuestionOptions;
    appCacheUpdateSeeProgressDialog: QuestionOptions;
    loadingFailed: QuestionOptions;
    /**
     * This row comes from `seldomPopups`, but it is made by `each` as well and so needs its exact
     * options listed, too.
     */
    messageWithLink: LinkOptions;
  }
}
