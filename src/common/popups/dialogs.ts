import { html } from "lit-html";
import { choice } from "@/common/templates";
import { getText } from "@/i18n/manager";
import type { DialogButton, DialogPopup, DialogRow, DialogText } from "./dialog_popup";

const accept = (label: DialogText, kind?: DialogButton["kind"]): DialogButton => ({
  does: "accept",
  label,
  kind,
});
const cancel = (label: DialogText, kind?: DialogButton["kind"]): DialogButton => ({
  does: "cancel",
  label,
  kind,
});

/** A text that comes with the popup. */
const given = (name: string) => (popup: DialogPopup) => popup.viewModel.get(name);

const message: DialogRow = {
  title: given("title"),
  message: given("message"),
  buttons: [cancel(given("button"))],
};

const dialog: DialogRow = {
  title: given("title"),
  message: given("message"),
  buttons: [cancel(given("buttonCancel")), accept(given("buttonOk"))],
};

export const dialogs = {
  message,
  ruleStatusResponse: message,
  dialog,
  appCacheUpdateSeeProgressDialog: dialog,
  loadingFailed: dialog,

  messageCheckbox: {
    ...message,
    content: checkBox,
    buttons: [accept(given("button"))],
  },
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

  // Its first button keeps the trigger and is the one to accept; the second deletes it.
  deleteRuleTrigger: {
    title: ["rules", "popups", "deleteTrigger", "title"],
    message: ["rules", "popups", "deleteTrigger", "message"],
    buttons: [
      accept(["rules", "popups", "deleteTrigger", "cancel"], "secondary"),
      cancel(["rules", "popups", "deleteTrigger", "accept"], "danger"),
    ],
    escape: "accept",
  },
  addNewZwaveDevicePairPopup: {
    title: ["devicesSection", "popups", "startPairing", "title"],
    message: ["devicesSection", "popups", "startPairing", "message"],
    buttons: [accept(["devicesSection", "popups", "startPairing", "continue"])],
  },
  deleteRule: {
    title: ["rules", "popups", "deleteRule", "title"],
    message: ["rules", "popups", "deleteRule", "message"],
    buttons: [
      accept(["rules", "popups", "deleteRule", "accept"], "danger"),
      cancel(["rules", "popups", "deleteRule", "cancel"]),
    ],
  },

  exitConfiguration: {
    title: () =>
      getText(
        location.hash.startsWith("#rules") ? "popupSmartRulesFailedTitle" : "popupNotSavedTitle",
      ),
    message: "exitConfiguration",
    buttons: [cancel("popupCancel"), accept("popupOk")],
  },
  exitRuleConfig: {
    title: ["rules", "popups", "exitRule", "title"],
    message: ["rules", "popups", "exitRule", "message"],
    buttons: [
      cancel(["rules", "popups", "exitRule", "cancel"]),
      accept(["rules", "popups", "exitRule", "accept"]),
    ],
  },
} satisfies Record<string, DialogRow>;

function checkBox(popup: DialogPopup) {
  return html`<label class="dialog-check">
    ${choice("checkbox", {
      checked: popup.viewModel.get("isChecked"),
      onChange: (isChecked) => {
        popup.viewModel.set({ isChecked }, { silent: true });
        popup.triggerMethod("popup:checkboxChange", isChecked);
      },
    })}
    ${popup.viewModel.get("label")}
  </label>`;
}
