/*
 * Edits a draft with an e-mail address, level, rights and notifications, and sends it to add an
 * existing account to the hub. Saving passes through the synchronization and PIN checks, then the
 * request, then a wait until polling lists the user. Only that list tells whether the address is
 * confirmed, and so which page comes next. The draft is shared with the subpages through
 * editedUser, so entries outlast this form's own element.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { type Content, sectionHeader, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { sameText } from "@/lib/ids";
import { checkEmail } from "@/lib/input_validation";
import { showMessage } from "@/lib/messages";
import { waitUntil } from "@/lib/wait";
import { isAway } from "@/platform/app_life";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { updateAgent } from "@/services/polling/update_agent";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import { isAccepted } from "@/services/requests/sync";
import { untilSessionEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import {
  editedUser,
  getUserNotificationOptions,
  isMaster,
  rightsOf,
} from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import { addExistingUserToExistingPanel } from "@/services/users/user_requests";
import { type FromForm, fromForm, saveForm } from "./leaving";
import { userRefusals } from "./user_refusals";
import { levelRow, notificationsRow, rightsRows } from "./user_rows";

/** How long to wait for a poll that returns the added user, in milliseconds. */
const patience = 30_000;

/** The form that adds an existing account to the hub. */
export default class AddExistingUser extends FormScreen<"email"> {
  readonly #draft = editedUser.begin("existing");

  override onShow(): void {
    this.#draft.editedBy(this);
    for (const source of [hubState, panelServicePackage]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    // Called only for its toast, so that the user learns early that saving won't work yet. The
    // result isn't needed.
    if (panelServicePackage.isActionAllowed("ManageUsers")) this.#isSynced();
  }

  override fields(): FormField<"email">[] {
    return [
      {
        name: "email",
        label: texts.users.transEmail,
        type: "email",
        value: this.#draft.value.email ?? "",
        above: sectionHeader(texts.users.userProfile),
        // Each keystroke goes into the draft, from which fields() takes the value when the form is
        // built again.
        onInput: (email) => this.#draft.change({ email }),
      },
    ];
  }

  override rest(): Content {
    const user = this.#draft.value;
    return html`${settingRows([
      levelRow(user),
      ...rightsRows(this.#draft, this.#rights),
      notificationsRow(user, "#notificationOptions"),
    ])}`;
  }

  /** Masters get all rights. */
  get #rights() {
    const user = this.#draft.value;
    return isMaster(user)
      ? { canViewComfortVideo: true, canAccessSmokeCannon: true }
      : rightsOf(user);
  }

  override cancel(): void {
    this.#draft.restore();
    PubSubService.publish("routeBack");
  }

  override check({ email }: Entries<"email">): readonly "email"[] {
    const { InvalidEmail, plzFillForm, someUserIsInDeleteProcess } = texts.errors;
    const isLeaving = sameText(userManager.getDeleteCandidUserId(), email);
    // The first fault wins: an empty field asks for an entry before the address is checked for its
    // format, and a user being deleted is reported last.
    const fault =
      (!email && plzFillForm) ||
      (!checkEmail(email) && InvalidEmail) ||
      (isLeaving && someUserIsInDeleteProcess);
    if (!fault) return [];
    showMessage({ title: texts.users.errorPopupTitle, message: fault });
    return ["email"];
  }

  override async save({ email }: Entries<"email">): Promise<undefined> {
    // The cheap check comes first, so nobody is asked for a PIN in vain. The form may be removed
    // while mayDisarm is awaited, hence the look at isRemoved after it.
    if (!this.#isSynced() || !(await pincodeService.mayDisarm()) || this.isRemoved) return;
    const user = this.#draft.value;
    editedUser.addedEmail = email;
    const here = fromForm(this.#draft);
    const outcome = await saveForm(this.#draft, async () => {
      const outcome = await addExistingUserToExistingPanel({
        existingUserName: email.toLowerCase(),
        userRole: user.roleId ?? "standard",
        userNotificationsSettings: getUserNotificationOptions(user),
        ...this.#rights,
      });
      // Waiting inside the callback makes the save last until the user is listed or the time is
      // up. A refused request returns at once.
      if (isAccepted(outcome)) await untilListed(email);
      return outcome;
    });
    if (!isDone(outcome, refusals(email, here))) return;
    // The draft counts as saved even if the user never appeared in a poll, because the request
    // itself went through.
    this.#draft.keep();
    this.#showAdded(email, here);
  }

  /**
   * Whether the hub and its repeaters have taken over all earlier changes. If not, a toast says so.
   */
  #isSynced(): boolean {
    const isSynced = panelsSynchronizationService.isSystemSynced();
    if (!isSynced) {
      PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
    }
    return isSynced;
  }

  #showAdded(email: string, { goTo, isHere }: FromForm): void {
    // If the user has moved on to something else, neither a message nor a change of page may
    // disturb them.
    if (!isHere()) return;
    const user = userManager.getUserByEmail(email);
    // untilListed ends the same way on success and on timeout, so this lookup tells them apart.
    if (!user) {
      showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
    } else if (user.emailConfirmationStatus === codes.emailConfirmationStatus.NotConfirmed) {
      goTo("#emailConfirmation");
    } else {
      const { continue: button, message1, message2, title } = texts.AddUserSuccess;
      showMessage({ title, message: `${message1}${email}${message2}`, button });
      goTo("#users");
    }
  }
}

/**
 * Waits for a poll that returns the added user, even if the form is closed and opened again. If the
 * time ends while the user is away, the first poll after the return decides.
 */
async function untilListed(email: string): Promise<void> {
  const end = Date.now() + patience;
  const isListed = () => userManager.getUserByEmail(email) !== undefined;
  // Time away can't end the wait. With a start at 0 s, a pause at 1 s and a return at 61 s, the
  // limit of 30 s has passed, but this turns true only after the return.
  const isTimeUp = () => Date.now() > end && !isAway();
  // The end of the session also ends the wait, so it can't outlive a logout.
  await waitUntil(() => isListed() || isTimeUp(), untilSessionEnds());
  // After a return, the list may still be the one from before the pause. Without this step, a user
  // who was added meanwhile would be reported as a timeout.
  await updateAgent.catchUp();
}

/**
 * Called once the save has ended, so the lookup below sees the users listed by then, not those
 * from before the request.
 */
function refusals(email: string, here: FromForm): RefusalTable {
  // An earlier request may have added this user, although its answer got lost.
  const isHere = userManager.getUserByEmail(email) !== undefined;
  // Entries after the spread replace those of the same name from userRefusals, so their order
  // matters.
  return {
    ...userRefusals(here),
    AccessDenied: undefined,
    UserNameError: {
      title: texts.AddNewUserError.title,
      message: isHere ? texts.errors.UserNameError : texts.users.addExistingUserNameError,
    },
  };
}
