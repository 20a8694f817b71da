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
import { askForNewLogin } from "./password_changed";
import { userRefusals } from "./user_refusals";
import { levelRow, notificationsRow, rightsRows } from "./user_rows";

type Name = "name" | "email" | "password" | "confirmPassword" | "phoneNumber";

const goTo = (address: string) => {
  location.hash = address;
};

/** Adds a new account to the hub, or shows one of its users and changes what may be changed. */
export default class AddNewUser extends FormScreen<Name> {
  readonly #id = this.options.params?.id;
  readonly #draft = editedUser.begin(this.#id ?? "new");
  readonly #address = location.hash;

  override onShow(): void {
    this.#draft.editedBy(this);
    this.listenTo(userManager, "change", this.#followPoll);
    for (const source of [hubState, panelServicePackage]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    void loadPasswordPolicy().then(() => this.renderSoon());
    if (this.#canManage && !panelsSynchronizationService.isSystemSynced()) {
      PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
    }
  }

  /** Once the way here has ended: the keyboard would get into it. */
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
      { ...bind("password"), label: loginPassword, secret: "new", maxLength: 20 },
      {
        ...bind("confirmPassword"),
        label: loginConfirmPassword,
        secret: "known",
        maxLength: 20,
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
        above: settingRows([
          levelRow(
            user,
            this.#canChange && panelServicePackage.getNumberOfAvailableUserRoles() > 1,
          ),
        ]),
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
        isShown: (hasCodes || devicesManager.getTags().length > 0) && this.#isMine,
      },
    ];
  }

  get #canManage(): boolean {
    return panelServicePackage.isActionAllowed("ManageUsers");
  }

  /** The hub has to take a change over, and it takes the whole record. */
  get #canBeSaved(): boolean {
    const isKnown = !this.#id || hasLevel(this.#draft.value);
    return isKnown && panelsSynchronizationService.isSystemSynced();
  }

  /** A new user's rights are always open. */
  get #canChange(): boolean {
    return !this.#id || (this.#canManage && this.#canBeSaved);
  }

  get #isOwn(): boolean {
    return isCurrentUser(this.#draft.value) && this.#canBeSaved;
  }

  get #isMine(): boolean {
    return this.#canManage || isCurrentUser(this.#draft.value);
  }

  override canSave(): boolean {
    return this.#isMine && this.#canBeSaved;
  }

  override cancel(): void {
    this.#draft.restore();
    goTo("#users");
  }

  /** What a known user had before may not pass the checks of today, and stays as it is. */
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
    const here = fromHere();
    const outcome = await this.#draft.whileSaved(() =>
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
    // The next page may take a moment, and there is nothing to lose any more.
    this.#draft.keep();
    here.goTo("#emailConfirmation");
  }

  async #change(id: string): Promise<void> {
    const user = userManager.getUser(id);
    const { edits } = this.#draft;
    const change = user && describeChange(user, edits);
    if (!change) return;
    const isMoving = change.newUserName !== "" && change.newUserName !== user.email;
    if (isMoving && !(await this.#mayMove(change.newUserName))) return;
    const here = fromHere();
    const outcome = await this.#draft.whileSaved(() => editUserToExistingPanel(change));
    if (!isDone(outcome, userRefusals(here))) return;
    if (change.newPassword) return askForNewLogin();
    if (isCurrentUser(user)) panelServicePackage.setUserRoleId(change.newUserRole);
    if (this.#draft.isChanged && !isMoving) {
      const { continue: button, message } = texts.EditUserSuccess;
      showMessage({ title: this.#draft.value.name ?? "", message, button });
    }
    this.#draft.keep();
    // A new address has yet to be confirmed.
    const roleId = roleIdOf(change.newUserRole);
    userManager.keepChange(id, { ...omit(edits, "email"), roleId });
    here.goTo("#users");
  }

  /** Whoever reads the mail that goes there can have a new password. */
  async #mayMove(address: string): Promise<boolean> {
    return (await askToConfirm(address)) && (await pincodeService.mayDisarm()) && !this.isRemoved;
  }

  #followPoll(): void {
    if (!this.#id) return;
    if (userManager.getUser(this.#id)) editedUser.followPoll();
    // After a hub switch the dashboard is on its way.
    else if (userManager.getUsers().length && location.hash === this.#address) goTo("#users");
  }
}

/** The new address replaces the login's name, so a slip in it would lock its owner out. */
function askToConfirm(address: string): Promise<boolean> {
  const { button: ok, message, title } = texts.emailConfirmation.popups.confirmNeed;
  return ask({ title, message: html`<p>${message}</p><p><b>${address}</b></p>`, ok });
}
