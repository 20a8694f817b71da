/*
 * Defines what the login form shows and does in each mode. Each submit function first lets
 * `loginRecord` check the entries and stops if they fail. Then the ordinary login goes straight to
 * `loginService`, the staff login first fetches a hub user's credentials, and the reset asks for
 * confirmation before its request. Messages go through the `Voice` that the screen passes in, so
 * that nothing here depends on the screen.
 */
import { codes } from "@/codes";
import type { FieldOptions } from "@/common/templates";
import { getText } from "@/i18n/first_texts";
import type { PlainFirstTextKey } from "@/i18n/text_types";
import { openPopup } from "@/lib/popups";
import { explain } from "@/services/requests/explanations";
import { loginRecord } from "@/services/session/login_record";
import { loginService } from "@/services/session/login_service";
import { staffService } from "@/services/session/serviceprovider_staff_service";
import type { Entries, FieldName, Notice } from "./notices";

/** Shows messages about an attempt to log in. The login screen implements this. */
export interface Voice {
  show(notice: Notice): void;
  /** Shows a general message about a refusal, unless another message has explained it. */
  explainRefusal(refusal: { reply: object }): void;
}

interface Mode {
  submitLabel: PlainFirstTextKey;
  forgotLabel: PlainFirstTextKey;
  extraField?: () => FieldOptions & { name: FieldName };
  /**
   * The screen ignores the result, so an asynchronous function has to report its outcome through
   * `voice` or a popup.
   */
  submit(entries: Entries, voice: Voice): unknown;
}

export type ModeName = "ordinary" | "staff" | "reset";

export const modes: Record<ModeName, Mode> = {
  ordinary: {
    submitLabel: "loginBtnLogin",
    forgotLabel: ["ftr", "forgotPassword"],
    submit: logIn,
  },
  staff: {
    submitLabel: "loginBtnLogin",
    forgotLabel: "resetPassword",
    extraField: () => ({
      name: "accountId",
      label: getText("loginAccountId"),
      inputMode: "numeric",
      enterKey: "go",
    }),
    submit: logInAsStaff,
  },
  reset: {
    submitLabel: ["ftr", "resetPanelToFactory"],
    forgotLabel: "resetPassword",
    // A function, so that the text is looked up when the form is drawn. It also lets the field use
    // `serialLength`, which is declared further down and can't be read yet while `modes` is being
    // created.
    extraField: () => ({
      name: "hubSerialNumber",
      label: getText(["ftr", "hubSerial"]),
      maxLength: serialLength,
      isSerial: true,
      enterKey: "go",
    }),
    submit: askToResetHub,
  },
};

const serialLength = 8;

function logIn({ email, password }: Entries): void {
  // Needs no `voice` for wrong entries, since the screen shows those on the record's "invalid"
  // event.
  if (loginRecord.validateCredentials(email, password)) loginService.tryLogin(email, password);
}

/**
 * The server returns the credentials of one of the hub's users, with which the staff member is then
 * logged in as usual.
 */
async function logInAsStaff(entries: Entries, voice: Voice): Promise<void> {
  const { email, password, accountId } = entries;
  if (!loginRecord.validateCredentialsIfStaff(email, password, accountId)) return;
  const outcome = await staffService.validateUser({ username: email, password, accountId });
  // Without a reply there is no code to judge, so the attempt ends here.
  if (outcome.kind !== "reply") return;
  const { Response, ZolUserName = "", ZolPassword = "" } = outcome.reply;
  if (Response === codes.errors.OK) loginService.tryLogin(ZolUserName, ZolPassword);
  else if (Response === codes.errors.PanelNotExist) {
    // An unknown panel gets a popup of its own instead of the banner.
    explain(outcome, {
      title: getText("popupArmFailedTitle"),
      message: getText("PanelNotExist"),
      button: getText("popupClose"),
    });
  } else voice.explainRefusal(outcome);
}

function askToResetHub(entries: Entries, voice: Voice): void {
  const { email, password, hubSerialNumber } = entries;
  if (!loginRecord.validateCredentialsIfResetPanel(email, password, hubSerialNumber)) return;
  // The field's `maxLength` prevents a ninth character but not a number that is too short, such as
  // "1234567".
  if (hubSerialNumber.length !== serialLength) {
    const text = ["apn", "popups", "serialNumberNotValid", "message"] as const;
    voice.show({ text, fields: ["hubSerialNumber"] });
    return;
  }
  // The request is sent only from the popup's callback. The title repeats the serial number, so
  // that the user can compare it before agreeing.
  openPopup("dialog", () => void resetHub(entries, voice), undefined, {
    modelParams: {
      title: `${getText("ControlPanel")} ${hubSerialNumber}`,
      message: getText(["ftr", "resetPanelToFactoryPopupMessage"]),
      buttonCancel: getText("popupCancel"),
      buttonOk: getText("popupOk"),
    },
  });
}

async function resetHub(entries: Entries, voice: Voice): Promise<void> {
  const { email: username, password, hubSerialNumber } = entries;
  const outcome = await staffService.resetPanelToFactory({ username, password, hubSerialNumber });
  if (outcome.kind !== "reply") return;
  if (outcome.reply.Response === codes.errors.OK) {
    // `isGood` gives the banner its "info" tone instead of "alarm".
    voice.show({ text: ["ftr", "resetPanelToFactorySuccess"], isGood: true });
  } else voice.explainRefusal(outcome);
}
