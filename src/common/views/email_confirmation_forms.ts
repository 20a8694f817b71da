/*
 * Decides whose email address is to be confirmed and what the buttons of the confirmation screen
 * do about it. `chooseForm` tries the special forms in order and falls back to `currentUser`, so
 * there is a form for every origin. The forms keep no state of their own: their functions ask the
 * services at each call, and the screen passes in the origin, the status or the address.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/services/codes";
import { dataModel } from "@/services/session/data_model";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import { generalService } from "@/services/settings/general_service";
import { editedUser } from "@/services/user_managment/edited_user";
import { userManager } from "@/services/user_managment/user_manager";
import type { EmailConfirmationStatus } from "@/wire/account";
import type { UserRecord } from "@/wire/users";
import { askForNewAddress } from "./change_email";

/**
 * Every field is optional, so a bare `{ email }` is enough. The status may stand under either of
 * two spellings.
 */
type Person = Partial<Pick<UserRecord, "email" | "emailConfirmationStatus">> & {
  userName?: string;
  EmailConfirmationStatus?: EmailConfirmationStatus;
};

/** The page that leads to the screen, and the user that its address names. */
export interface Origin {
  name: string;
  userId?: string;
}

type Info = "mustConfirmInfo" | "userAddedInfo" | "notVerifiedInfo" | "ensureSecurityInfo";

/** Whose address is to be confirmed, and what the screen's buttons do about it. */
export interface ConfirmationForm {
  getPerson(): Person | undefined;
  hasWayBack?: boolean;
  /** The poll tells when the address has been confirmed. */
  followsPolls?: boolean;
  info(origin: Origin, status: EmailConfirmationStatus): Info;
  sendMail(address: string): ReturnType<typeof generalService.sendConfirmationEmail>;
  changeAddress(origin: Origin, address: string): void;
  /** With an address that needs nothing more. */
  goOn(): void;
  goOnUnconfirmed(origin: Origin): void;
}

interface SpecialForm extends ConfirmationForm {
  fits(origin: Origin): boolean;
}

const { ConfirmationNotRequired } = codes.emailConfirmationStatus;

const goTo = (address: string) => {
  location.hash = address;
};
const goBack = () => PubSubService.publish("routeBack");
const editUser = (id: string | number) => goTo(`#users/editUser&${id}`);

const addedUser: SpecialForm = {
  fits: ({ name }) => ["users/create/new", "users/create/existing"].includes(name),
  getPerson: () => ({ email: editedUser.addedEmail }),
  info: () => "userAddedInfo",
  sendMail: (address) => generalService.sendConfirmationEmail(false, address),
  changeAddress(_origin, address) {
    // The form knows only the address, but the edit page needs the user's id. If no user has the
    // address, the screen stays where it is.
    const user = userManager.getUserByEmail(address);
    if (user) editUser(user.id);
  },
  goOn: goBack,
  goOnUnconfirmed: () => goTo("#users"),
};

const loggingIn: SpecialForm = {
  // The second condition holds whatever page the origin names, so this form can also apply to
  // pages other than the login.
  fits: ({ name }) => name === "login" || Boolean(dataModel.general.get("lastPageLogin")),
  // The reply may have left the hub's users out.
  getPerson: () => loginService.getUser() ?? { email: loginService.get("email") },
  info: (_origin, status) =>
    status === ConfirmationNotRequired ? "ensureSecurityInfo" : "notVerifiedInfo",
  sendMail: () => generalService.sendConfirmationEmail(),
  changeAddress: askForNewAddress,
  goOn: () => loginService.setCredentialsAfterLogin(),
  goOnUnconfirmed: () => sessionState.logout(),
};

const currentUser: ConfirmationForm = {
  getPerson: () => userManager.getCurrentUser(),
  hasWayBack: true,
  followsPolls: true,
  info: ({ name }) => (name === "notificationOptions" ? "ensureSecurityInfo" : "mustConfirmInfo"),
  sendMail: () => generalService.sendConfirmationEmail(),
  changeAddress: ({ userId }) => (userId ? editUser(userId) : goBack()),
  goOn: goBack,
  // Without a user id there is no page to address, so the way on is the way back.
  goOnUnconfirmed: ({ userId }) => (userId ? goTo(`#notificationOptions&${userId}`) : goBack()),
};

/** The first that fits holds. */
const forms = [addedUser, loggingIn];

export function chooseForm(origin: Origin): ConfirmationForm {
  // The order decides when both fit: from "users/create/new" with `lastPageLogin` set, `addedUser`
  // is taken, since it comes before `loggingIn`.
  return forms.find((form) => form.fits(origin)) ?? currentUser;
}
