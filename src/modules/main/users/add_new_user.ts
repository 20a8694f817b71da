import { html } from "lit-html";
import { omit } from "underscore";
import { PubSubService } from "@/base/bus";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { findPasswordFaults } from "@/common/forms/new_password";
import { type Content, type SettingRow, sectionHeader, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import {
  checkEmail,
  checkPhoneNumber,
  checkUserFullName,
  getNameMaxLength,
} from "@/lib/input_validation";
import { ask, showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { roleIdOf } from "@/services/plan/roles";
import { updateAgent } from "@/services/polling/update_agent";
import { isDone } from "@/services/requests/refusal_table";
import { pincodeService } from "@/services/session/pincode_service";
import {
  describeChange,
  editedUser,
  getUserNotificationOptions,
  hasLevel,
  isCurrentUser,
  rightsOf,
} from "@/services/users/edited_user";
import { loadPasswordPolicy } from "@/services/users/passwords";
import { userManager } from "@/services/users/user_manager";
import { AddNewUserToExistingPanel, editUserToExistingPanel } from "@/services/users/user_requests";
import { fromForm, saveForm } from "./leaving";
import { askForNewLogin } from "./password_changed";
import { userRefusals } from "./user_refusals";
import { levelRow, notificationsRow, rightsRows } from "./user_rows";

type Name = "name" | "email" | "password" | "confirmPassword" | "phoneNumber";

const goTo = (address: string) => {
  location.hash = address;
};

/** The form that adds a user with a new account, and that shows and changes a known user. */
export default class AddNewUser extends FormScreen<Name> {
  readonly #id = this.options.params?.id;
  readonly #draft = editedUser.begin(this.#id ?? "new");
  readonly #address = location.hash;
  #wasSynced = panelsSynchronizationService.isSystemSynced();

  override onShow(): void {
    this.#draft.editedBy(this);
    this.listenTo(userManager, "change", this.#followPoll);
    for (const source of [hubState, panelServicePackage]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    void loadPasswordPolicy().then(() => this.renderSoon());
    if (this.#canManage && !panelsSynchronizationService.isSystemSynced()) tellOfLock();
  }

  /** Says why if a poll has locked the form, but not while it is being saved. */
  override onRender(): void {
    const isSaving = this.viewModel.get("isBusy") || this.#draft.isBeingSaved;
    if (isSaving || location.hash !== this.#address) return;
    const isSynced = panelsSynchronizationService.isSystemSynced();
    if (this.#wasSynced && !isSynced && this.#mayEdit) tellOfLock();
    this.#wasSynced = isSynced;
  }

  /**
   * Focuses the first field only once the transition to this screen has ended, since the phone's
   * keyboard would disturb it.
   */
  didShow(): void {
    this.takeCursor(".field input:enabled");
  }

  override fields(): FormField<Name>[] {
    const { loginConfirmPassword, loginPassword, users } = texts;
    const user = this.#draft.value;
    const isOpen = !this.#id || this.#isOwn;
    const bind = (name: Name) => ({
      name,
      value: user[name] ?? "",
      fixed: !isOpen,
      onInput: (value: string) => this.#draft.change({ [name]: value }),
    });
    const password: FormField<Name>[] = [
      { ...bind("password"), label: loginPassword, secret: "new" },
      {
        ...bind("confirmPassword"),
        label: loginConfirmPassword,
        secret: "known",
        autocomplete: "new-password",
      },
    ];
    return [
      {
        ...bind("name"),
        label: users.transName,
        maxLength: getNameMaxLength(),
        above: sectionHeader(users.userProfile),
      },
      { ...bind("email"), label: users.transEmail, type: "email", inputMode: "email" },
      ...(this.#id ? [] : password),
      {
        ...bind("phoneNumber"),
        label: users.mobileNumber,
        type: "tel",
        maxLength: 20,
        above: settingRows([levelRow(user, this.#canChangeLevel)]),
      },
    ];
  }

  override rest(): Content {
    const user = this.#draft.value;
    const address = this.#id ? `#notificationOptions&${this.#id}` : "#notificationOptions";
    return html`${settingRows([
      ...rightsRows(this.#draft, rightsOf(user), this.#canChange),
      notificationsRow(user, this.#canChange ? address : undefined),
      ...(this.#id ? this.#rowsOfUser(this.#id) : []),
    ])}`;
  }

  #rowsOfUser(id: string): SettingRow[] {
    const hasCodes =
      devicesManager.kpdExist() && Boolean(panelConfigurationsService.getAccessCodeLength());
    return [
      { label: texts.users.changePassword, href: "#changePassword", isShown: this.#isOwn },
      {
        label: texts.users.passcodeAndTags,
        href: `#passCodeAndTags&${id}`,
        isShown: (hasCodes || devicesManager.getTags().length > 0) && this.#mayEdit,
      },
    ];
  }

  get #canManage(): boolean {
    return panelServicePackage.isActionAllowed("ManageUsers");
  }

  /**
   * Whether a change can be saved now: the hub must have taken over all earlier ones, and the
   * user's level must be known, since the whole record is sent.
   */
  get #canBeSaved(): boolean {
    const isKnown = !this.#id || hasLevel(this.#draft.value);
    return isKnown && panelsSynchronizationService.isSystemSynced();
  }

  /** Whether the level, rights and notifications can be changed. For a new user they always can. */
  get #canChange(): boolean {
    return !this.#id || (this.#canManage && this.#canBeSaved);
  }

  /**
   * Whether the choice of a level opens. A new user needs it even if the plan allows only one, since
   * that may not be the level that the form begins with.
   */
  get #canChangeLevel(): boolean {
    const hasChoice = panelServicePackage.getNumberOfAvailableUserRoles() > 1;
    return !this.#id || (this.#canChange && hasChoice);
  }

  get #isOwn(): boolean {
    return isCurrentUser(this.#draft.value) && this.#canBeSaved;
  }

  get #mayEdit(): boolean {
    return this.#canManage || isCurrentUser(this.#draft.value);
  }

  override canSave(): boolean {
    return this.#mayEdit && this.#canBeSaved;
  }

  override cancel(): void {
    this.#draft.restore();
    goTo("#users");
  }

  /**
   * For a known user, checks only the fields that were changed: older values may not pass today's
   * checks, and are kept as they are.
   */
  override check(entries: Entries<Name>): readonly Name[] {
    const { errors, popupErrorTitle } = texts;
    const { edits } = this.#draft;
    const isNew = (name: Name) => !this.#id || name in edits;
    if (isNew("email") && !checkEmail(entries.email)) {
      showMessage({ title: popupErrorTitle, message: errors.InvalidEmail });
      return ["email"];
    }
    if (!this.#id) {
      const faults = findPasswordFaults(entries.password, entries.confirmPassword);
      if (faults.length) return faults.map((name) => (name === "newPassword" ? "password" : name));
    }
    const isNamed = () => checkUserFullName(entries.name) && checkUserFullName(entries.name.trim());
    if (isNew("name") && !isNamed()) return ["name"];
    if (!isNew("phoneNumber") || checkPhoneNumber(entries.phoneNumber)) return [];
    showMessage({ title: errors.UserTitle, message: errors.PhoneRequerd });
    return ["phoneNumber"];
  }

  override async save(entries: Entries<Name>): Promise<undefined> {
    await (this.#id ? this.#change(this.#id) : this.#add(entries));
  }

  async #add({ name, email, password, phoneNumber }: Entries<Name>): Promise<void> {
    if (!(await pincodeService.mayDisarm()) || this.isRemoved) return;
    const user = this.#draft.value;
    editedUser.addedEmail = email;
    const here = fromForm(this.#draft);
    const outcome = await saveForm(this.#draft, () =>
      AddNewUserToExistingPanel({
        email: email.toLowerCase(),
        password,
        username: name,
        phoneNumber,
        userRole: user.roleId ?? "standard",
        languageCode: user.languageCode ?? 1,
        newPanelUserNotificationSettings: getUserNotificationOptions(user),
        ...rightsOf(user),
      }),
    );
    if (!isDone(outcome, userRefusals(here))) return;
    here.goTo("#emailConfirmation");
    // Marks the entries as saved. Otherwise the user could be asked about unsaved changes while the
    // next page is loading.
    this.#draft.keep();
  }

  async #change(id: string): Promise<void> {
    const { email } = this.#draft.edits;
    const isNewAddress = email !== undefined;
    if (isNewAddress && !(await this.#mayChangeAddress(email))) return;
    const here = fromHere();
    const sent = await this.#draft.whileSaved(() => this.#send(id));
    if (!sent || !isDone(sent.outcome, userRefusals(here))) return;
    const { user, edits, change } = sent;
    if (change.newPassword) return askForNewLogin();
    if (isCurrentUser(user) && "roleId" in edits) {
      panelServicePackage.setUserRoleId(change.newUserRole);
    }
    // A poll may have returned the change before this answer, so the draft may have no edits left.
    if (Object.keys(edits).length > 0 && !isNewAddress) {
      const { continue: button, message } = texts.EditUserSuccess;
      showMessage({ title: this.#draft.value.name ?? "", message, button });
    }
    this.#draft.keep();
    // The new e-mail address isn't kept here, since it has yet to be confirmed.
    const level = "roleId" in edits && { roleId: roleIdOf(change.newUserRole) };
    userManager.keepChange(id, { ...omit(edits, "email", "roleId"), ...level });
    here.goTo("#users");
  }

  /** Sends the user's whole record, as it is by now, with the edits. */
  async #send(id: string) {
    const user = (await updateAgent.catchUp()) && userManager.getUser(id);
    const { edits } = this.#draft;
    const change = user && describeChange(user, edits);
    return change && { user, edits, change, outcome: await editUserToExistingPanel(change) };
  }

  /**
   * Asks for a confirmation, and for the PIN as before disarming: whoever reads the mail sent to
   * the new address can set a new password.
   */
  async #mayChangeAddress(address: string): Promise<boolean> {
    return (await askToConfirm(address)) && (await pincodeService.mayDisarm()) && !this.isRemoved;
  }

  #followPoll(): void {
    if (!this.#id) return;
    if (userManager.getUser(this.#id)) editedUser.followPoll();
    // Goes to the list if the user was removed from the hub, but not after a switch to another hub:
    // then the app is already on its way to the home screen.
    else if (userManager.getUsers().length && location.hash === this.#address) goTo("#users");
  }
}

function tellOfLock(): void {
  PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
}

/**
 * Asks whether the new address is right. The user will log in with it, so a typing error would lock
 * them out.
 */
function askToConfirm(address: string): Promise<boolean> {
  const { button: ok, message, title } = texts.emailConfirmation.popups.confirmNeed;
  return ask({ title, message: html`<p>${message}</p><p><b>${address}</b></p>`, ok });
}
