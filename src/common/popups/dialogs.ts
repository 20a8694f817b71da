/*
 * Describes dialogs as data, which `DialogPopup` turns into elements. A text is either a
 * translation key or a function that gets the popup at each rendering. Rows that use `given` take
 * their texts from the caller's `modelParams`; the others ignore what a caller passes.
 */
import { getText } from "@/i18n/manager";
import type { DialogButton, DialogPopup, DialogRow, DialogText } from "./dialog_popup";
import type { PopupViewOptions } from "./popup";

/**
 * `does` ends up as the class `js-accept`, which `Popup` binds to its `accept` method. Without a
 * `kind`, the button becomes "primary".
 */
export const accept = (label: DialogText, kind?: DialogButton["kind"]): DialogButton => ({
  does: "accept",
  label,
  kind,
});
/**
 * Without a `kind`, the button becomes "secondary", or "primary" if it is the dialog's only one.
 */
export const cancel = (label: DialogText, kind?: DialogButton["kind"]): DialogButton => ({
  does: "cancel",
  label,
  kind,
});

/** Reads a text from the popup's parameters. */
export const given = (name: string) => (popup: DialogPopup) => popup.viewModel.get(name);

export interface MessageOptions extends PopupViewOptions {
  modelParams: { title: string; message: unknown; button: string };
}

/**
 * The only button is a "cancel", so Escape finds it without an `escape` entry.
 */
export const message: DialogRow = {
  title: given("title"),
  message: given("message"),
  buttons: [cancel(given("button"))],
};

export interface QuestionOptions extends PopupViewOptions {
  modelParams: { title: string; message: unknown; buttonCancel: string; buttonOk: string };
}

/**
 * A missing title becomes an empty string, and a missing message is left out.
 */
const dialog: DialogRow = {
  title: given("title"),
  message: given("message"),
  buttons: [cancel(given("buttonCancel")), accept(given("buttonOk"))],
};

/**
 * `satisfies` checks each row but keeps the exact keys, so `keyof typeof dialogs` lists the valid
 * names.
 */
export const dialogs = {
  message,
  ruleStatusResponse: message,
  dialog,
  // "cancel" is the button that leads to the progress.
  appCacheUpdateSeeProgressDialog: { ...dialog, escape: "accept" },
  loadingFailed: dialog,

  changePassword: {
    title: ["popupChangeExpiredPassword", "title"],
    message: given("message"),
    buttons: [
      cancel(["popupChangeExpiredPassword", "cancelButton"]),
      accept(["popupChangeExpiredPassword", "okButton"]),
    ],
  },
  logout: {
    title: "PopupLogoutTitle",
    message: "PopupLogoutMsg",
    buttons: [cancel("globalBtnCancel"), accept("globalBtnAccept")],
  },
  forceArmDialog: {
    title: "popupArmFailedTitle",
    message: given("message"),
    buttons: [cancel("popupCancel"), accept("popupArmContinue", "caution")],
  },

  // "accept" is the first button, which keeps the trigger. "cancel" is the second one, which
  // deletes it.
  deleteRuleTrigger: {
    title: ["rules", "popups", "deleteTrigger", "title"],
    message: ["rules", "popups", "deleteTrigger", "message"],
    buttons: [
      accept(["rules", "popups", "deleteTrigger", "cancel"], "secondary"),
      cancel(["rules", "popups", "deleteTrigger", "accept"], "danger"),
    ],
    escape: "accept",
  },

  exitConfiguration: {
    // A function, because the address is only known when the dialog opens: "#rules/7/actions"
    // gives the title about rules, "#controls/device/7" the one about unsaved changes.
    title: () =>
      getText(
        location.hash.startsWith("#rules") ? "popupSmartRulesFailedTitle" : "popupNotSavedTitle",
      ),
    message: "exitConfiguration",
    buttons: [cancel("popupCancel"), accept("popupOk")],
  },
} satisfies Record<string, DialogRow>;
