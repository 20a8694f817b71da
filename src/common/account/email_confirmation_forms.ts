/*
 * Decides how the email confirmation screen behaves for each way of reaching it. `chooseForm`
 * takes the origin page and returns one object that supplies the person, the kind of information,
 * the mail to send and the step after each button. The special forms are tried in order through
 * `fits`, and the current user's form is the fallback. The forms hold no state of their own: their
 * methods read the managers and session models when called, so a result can change between two
 * calls. Only `registering` may ask the server before it leads on unconfirmed, which `askServer`
 * does.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { errorText } from "@/common/refusals";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { ftrManager } from "@/services/registration/ftr_manager";
import { explain } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { loginRecord } from "@/services/session/login_record";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import {
  isUserEmailConfirmed,
  sendConfirmationEmail,
} from "@/services/settings/email_confirmation";
import { editedUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import type { EmailConfirmationReply, EmailConfirmationStatus } from "@/wire/account";
import type { UserRecord } from "@/wire/users";
import { askForNewAddress } from "./change_email";

/**
 * Each field may be missing: an added user has only an address here, and a registration gives a
 * user name instead of one. The status can stand under either of the two spellings, so a reader
 * has to look at both.
 */
type Person = Partial<Pick<UserRecord, "email" | "emailConfirmationStatus">> & {
  userName?: string;
  EmailConfirmationStatus?: EmailConfirmationStatus;
};

/** The page from which the screen was opened, and the user's id from that page's address. */
export interface Origin {
  name: string;
  userId?: string;
}

type Info = "mustConfirmInfo" | "userAddedInfo" | "notVerifiedInfo" | "ensureSecurityInfo";

/** Whose address is to be confirmed, and what the screen's buttons do about it. */
interface ConfirmationForm {
  getPerson(): Person | undefined;
  /**
   * Left out by the forms for an added user and for a login.
   */
  goBack?(): void;
  /** More screens follow, so the button says "Next". */
  isStep?: true;
  /** Whether polls report that the address has been confirmed. */
  followsPolls?: boolean;
  info(origin: Origin, status: EmailConfirmationStatus): Info;
  sendMail(address: string): ReturnType<typeof sendConfirmationEmail>;
  changeAddress(origin: Origin, address: string): void;
  /** Called when the address is confirmed, or needn't be. */
  goOn(): void;
  goOnUnconfirmed(origin: Origin): void;
}

interface SpecialForm extends ConfirmationForm {
  /**
   * The fallback form has no such test, so it can't be put in the list of special forms.
   */
  fits(origin: Origin): boolean;
}

const { Confirmed, ConfirmationNotRequired, NotConfirmed } = codes.emailConfirmationStatus;
const { NoAssociatedPanel, OK, PasswordExpired } = codes.errors;

const goTo = (address: string) => {
  location.hash = address;
};
const goBack = () => PubSubService.publish("routeBack");
const editUser = (id: string | number) => goTo(`#users/editUser&${id}`);

const addedUser: SpecialForm = {
  fits: ({ name }) => ["users/create/new", "users/create/existing"].includes(name),
  getPerson: () => ({ email: editedUser.addedEmail }),
  info: () => "userAddedInfo",
  // This form alone passes the address on. The others ignore the one they are given.
  sendMail: (address) => sendConfirmationEmail(false, address),
  changeAddress(_origin, address) {
    // The edit page needs an id, but this form knows only the address. If no user is found for it,
    // the screen stays as it is.
    const user = userManager.getUserByEmail(address);
    if (user) editUser(user.id);
  },
  goOn: goBack,
  goOnUnconfirmed: () => goTo("#users"),
};

const loggingIn: SpecialForm = {
  // The flag covers a login that went through another page, such as the terms, so that the
  // origin's name is no longer "login".
  fits: ({ name }) => name === "login" || Boolean(dataModel.general.get("lastPageLogin")),
  // The reply to the login may lack the hub's users.
  getPerson: () => loginRecord.getUser() ?? { email: loginRecord.get("email") },
  info: (_origin, status) =>
    status === ConfirmationNotRequired ? "ensureSecurityInfo" : "notVerifiedInfo",
  sendMail: () => sendConfirmationEmail(),
  changeAddress: askForNewAddress,
  // The terms screen ends a login with the same call when no confirmation is needed.
  goOn: () => loginService.setCredentialsAfterLogin(),
  goOnUnconfirmed: () => sessionState.logout(),
};

const currentUser: ConfirmationForm = {
  getPerson: () => userManager.getCurrentUser(),
  goBack,
  followsPolls: true,
  info: ({ name }) => (name === "notificationOptions" ? "ensureSecurityInfo" : "mustConfirmInfo"),
  sendMail: () => sendConfirmationEmail(),
  // With the id "12" this opens "#users/editUser&12". Without an id in the origin's address there
  // is no user to open, so it goes back.
  changeAddress: ({ userId }) => (userId ? editUser(userId) : goBack()),
  goOn: goBack,
  goOnUnconfirmed: ({ userId }) => (userId ? goTo(`#notificationOptions&${userId}`) : goBack()),
};

/**
 * Used for the future owner of a new hub, whose account exists or is created with the registration.
 */
const registering: SpecialForm = {
  // A login and a registration can both come from the terms page, and only the flag tells them
  // apart. This form is tried first, so without that check it would also take over logins that
  // pass through the terms.
  fits: ({ name }) =>
    ["registerNewUser", "ftrRegisterExisting"].includes(name) ||
    (name === "eulaAndPrivacyNoticeGeneric" && !dataModel.general.get("lastPageLogin")),
  getPerson() {
    const { userName, emailConfirmationStatus } = ftrManager.getFtrData();
    // The status of a new account follows from whether confirmation is enabled, while an existing
    // account brings its own in the registration data.
    const ofNewAccount = ftrManager.isEmailConfirmationEnabled()
      ? NotConfirmed
      : ConfirmationNotRequired;
    return {
      userName,
      emailConfirmationStatus: isNewAccount() ? ofNewAccount : emailConfirmationStatus,
    };
  },
  // The inner `goBack` is the module's function, not this property, so the call doesn't recurse.
  goBack: () => (isNewAccount() ? goBack() : goTo("#ftrRegisterExisting")),
  isStep: true,
  info: (_origin, status) =>
    status === ConfirmationNotRequired ? "ensureSecurityInfo" : "mustConfirmInfo",
  sendMail: () => sendConfirmationEmail(isNewAccount()),
  changeAddress: () => goTo(isNewAccount() ? "#registerNewUser" : "#ftrRegisterExisting"),
  goOn: () => goTo("#hubConfiguration"),
  // While confirmation is enabled, this button leads on only if the server reports the address as
  // confirmed. Otherwise it goes straight to the hub's setup.
  goOnUnconfirmed: () =>
    ftrManager.isEmailConfirmationEnabled() ? void askServer() : goTo("#hubConfiguration"),
};

/**
 * Defined below the form that uses it, which works because the form calls it only from inside its
 * functions, after the module has loaded.
 */
const isNewAccount = () => ftrManager.getFtrData().registerType === "new";

/** Asks the server whether the user has opened the link in the mail meanwhile. If so, leads on. */
async function askServer(): Promise<void> {
  // Taken before the wait, so that the answer can be dropped if the user has left the screen
  // meanwhile. This `goTo` hides the module's function of the same name.
  const { goTo, isHere } = fromHere();
  const outcome = await withSpinner<Outcome<EmailConfirmationReply>>(() =>
    isNewAccount() ? isUserEmailConfirmed() : ftrManager.validateCredentials(),
  );
  if (outcome.kind !== "reply" || !isHere()) return;
  const { Response, emailConfirmationStatus } = outcome.reply;
  const { popups, title } = texts.emailConfirmation;
  // With these three codes the reply's status still counts: `PasswordExpired` together with
  // `Confirmed` leads on to the hub's setup. Any other code is explained as an error.
  if (![OK, NoAssociatedPanel, PasswordExpired].includes(Response as never)) {
    explain(outcome, { title, message: errorText(outcome.reply), button: texts.popupClose });
  } else if (emailConfirmationStatus === Confirmed) goTo("#hubConfiguration");
  else showMessage(popups.confirmNeed);
}

/** The first form that fits is used. */
const forms = [registering, addedUser, loggingIn];

/**
 * The order matters when two forms fit: "users/create/new" gets `addedUser` even if
 * "lastPageLogin" is set, because `loggingIn` comes later. The flag is read at each call, so the
 * same origin can get a different form later.
 */
export function chooseForm(origin: Origin): ConfirmationForm {
  return forms.find((form) => form.fits(origin)) ?? currentUser;
}
