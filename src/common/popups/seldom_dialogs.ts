/*
 * Describes small dialogs as data, so that a new one needs a row here and no class of its own.
 * `makeSeldomPopup` picks a row by its name and hands it to a `DialogPopup` together with the
 * options. Texts that are fixed are given as keys, while a text or content that depends on the
 * popup is a function that reads the popup's view model. Two rows start from the shared `message`
 * row and replace parts of it, so a change to that row reaches them too.
 */
import { html } from "lit-html";
import { choice } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { openAppPage } from "@/lib/app_pages";
import { runtimeService } from "@/services/phone/runtime_service";
import type { DialogPopup, DialogRow } from "./dialog_popup";
import { accept, cancel, given, message } from "./dialogs";

declare module "@/lib/popups" {
  // Merges with the interface of the same name in the popup library, so the entry adds a type and
  // leaves nothing at run time.
  interface PopupAnswers {
    /** Called with whether the box is ticked, each time that changes. */
    messageCheckbox: { cancel: boolean };
  }
}

/**
 * `satisfies` checks the rows but keeps their names as literal keys. With a plain `Record<string,
 * DialogRow>` annotation, `keyof typeof seldomDialogs` would widen, and `SeldomPopup` would accept
 * misspelled names.
 */
export const seldomDialogs = {
  messageCheckbox: {
    ...message,
    content: checkBox,
    buttons: [accept(given("button"))],
  },
  addNewZwaveDevicePairPopup: {
    title: ["devicesSection", "popups", "startPairing", "title"],
    message: ["devicesSection", "popups", "startPairing", "message"],
    buttons: [accept(["devicesSection", "popups", "startPairing", "continue"])],
  },
  credentialsFail: {
    title: ["credentials", "changed"],
    message: ["credentials", "password"],
    buttons: [accept(["credentials", "accept"])],
    escape: "accept",
  },
  eula: {
    title: "eulaTermsTitle",
    // A function, since `getText` would otherwise run as soon as this module is imported.
    message: () =>
      html`${getText("eulaMsg")}<a href="#" title="End-User License Agreement" @click=${openEula}>link</a>`,
    buttons: [cancel("eulaBtnCancel"), accept("eulaBtnAccept")],
  },
  httpError: {
    ...message,
    // Leaves out a part that is missing or empty, along with the colon. "Failed" and 500 give
    // "Failed: 500", while "Failed" alone stays "Failed".
    message: ({ viewModel }) =>
      [viewModel.get("message"), viewModel.get("httpError")].filter(Boolean).join(": "),
  },
  leavePanel: {
    title: ["popupLeavePanel", "title"],
    message: ["popupLeavePanel", "message"],
    buttons: [
      cancel(["popupLeavePanel", "cancelButton"]),
      accept(["popupLeavePanel", "okButton"], "danger"),
    ],
  },
  deleteRuleAction: {
    title: ["rules", "popups", "deleteAction", "title"],
    message: ["rules", "popups", "deleteAction", "message"],
    buttons: [
      accept(["rules", "popups", "deleteAction", "accept"]),
      cancel(["rules", "popups", "deleteAction", "cancel"]),
    ],
  },
  deleteRule: {
    title: ["rules", "popups", "deleteRule", "title"],
    message: ["rules", "popups", "deleteRule", "message"],
    buttons: [
      accept(["rules", "popups", "deleteRule", "accept"], "danger"),
      cancel(["rules", "popups", "deleteRule", "cancel"]),
    ],
  },
  exitRuleConfig: {
    title: ["rules", "popups", "exitRule", "title"],
    message: ["rules", "popups", "exitRule", "message"],
    buttons: [
      cancel(["rules", "popups", "exitRule", "cancel"]),
      accept(["rules", "popups", "exitRule", "accept"]),
    ],
  },
  exitUserConfig: {
    title: ["users", "popups", "exitUser", "title"],
    message: ["users", "popups", "exitUser", "message"],
    buttons: [
      accept(["users", "popups", "exitUser", "accept"]),
      cancel(["users", "popups", "exitUser", "cancel"]),
    ],
  },
  exitDeviceConfig: {
    title: ["devicesSection", "popups", "exitDevice", "title"],
    message: ["devicesSection", "popups", "exitDevice", "message"],
    buttons: [
      accept(["devicesSection", "popups", "exitDevice", "accept"]),
      cancel(["devicesSection", "popups", "exitDevice", "cancel"]),
    ],
  },
} satisfies Record<string, DialogRow>;

function openEula(event: Event): void {
  // Without this, the link's `#` would replace the hash in the address.
  event.preventDefault();
  // The address is read at the click, so a value that arrives after the dialog was drawn still
  // counts.
  openAppPage(runtimeService.get("eula"));
}

/**
 * Keeps the tick in the view model and reports it. The model is changed first, so a handler of
 * `popup:checkboxChange` that reads `isChecked` finds the new value. The change is silent, so
 * listeners to the model's change events aren't called.
 */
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
