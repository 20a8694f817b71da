/*
 * Draws one section of switches per group of events and holds their state in a view model that is
 * separate from the user's draft. The state is read from the draft and follows its changes and the
 * polls until the user moves a switch; from then on the user's choice stays. Tapping a switch
 * updates the model, except for e-mail without a confirmed address, which leads to a message or to
 * the confirmation instead. Only OK writes the switches into the draft; both buttons then return
 * to the form.
 */
import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { isEqual } from "underscore";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import {
  button,
  type Content,
  type SettingRow,
  sectionHeader,
  settingRows,
} from "@/common/templates";
import { texts } from "@/i18n/manager";
import { askIn, showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { Role } from "@/services/plan/roles";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { sendConfirmationEmail } from "@/services/settings/email_confirmation";
import {
  editedUser,
  getUserNotificationOptions,
  isCurrentUser,
} from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import { goToForm } from "./leaving";
import {
  type Group,
  type Method,
  notificationGroups,
  notificationMethods,
  permissionFor,
} from "./notification_groups";
import { isOn, readSwitches, type Switches, turn, writeSwitches } from "./notification_switches";

/**
 * Relies on safety being the first entry of notificationGroups. If that list were reordered, the
 * switch for arming would move to another group.
 */
const [safety] = notificationGroups;
const isMail = (method: Method) => method.id === codes.notificationMethods.email.Id;

/** What a user is notified about, and by which methods. The user's form sends the choice. */
export default class NotificationOptions extends View<ScreenOptions> {
  readonly #id = this.options.params?.id;
  /**
   * With an id, the draft always comes from begin(id). Without one, the draft already being edited
   * is taken up, and begin("new") is called only if there is none. This field must stay above
   * #before, whose #read() uses the draft.
   */
  readonly #draft = (!this.#id && editedUser.draft) || editedUser.begin(this.#id ?? "new");
  #before = this.#read();
  override viewModel = new Backbone.Model<Switches>(this.#before);

  /**
   * #isChanged is handed over as a bare function, so it is an arrow function that keeps its
   * "this". #follow can be a method, as listenTo calls it with this view as "this".
   */
  override onShow(): void {
    this.#draft.editedBy(this, { isInside: true, hasOwnEdits: this.#isChanged });
    this.listenTo(userManager, "change", () => editedUser.followPoll());
    this.listenTo(this.#draft, "change", this.#follow);
    this.listenTo(this.viewModel, "change", this.#follow);
  }

  #read(): Switches {
    return readSwitches({
      settings: getUserNotificationOptions(this.#draft.value),
      isDefault: !this.#draft.value.userNotificationsSettings,
      canMail: this.#canMail,
      // Finds the method for an id, since #isOpen needs the whole entry. An unknown id counts as
      // not open.
      isSafetyOpen: (id) =>
        notificationMethods.some((method) => method.id === id && this.#isOpen(safety, method)),
    });
  }

  /** Shows what the polls return, as long as the user has changed no switch. */
  #follow(): void {
    // Also runs after each change of the switches. If the user turns SMS on and off again, nothing
    // counts as changed, and the latest polled state is taken over at once. The set() below may
    // call this method once more, but that ends there, as Backbone fires no change for equal
    // values.
    if (this.#isChanged()) return;
    this.#before = this.#read();
    this.viewModel.set(this.#before);
  }

  /**
   * Compares the settings as they would be sent, because turn() appends a pair at the end and the
   * order in "on" may differ without any real change. The switch for arming is compared on its
   * own: its pairs are written only for safety methods that are on, so with none on, flipping it
   * wouldn't show in the written settings.
   */
  #isChanged = () => {
    const { isArmOn, isArmShown } = this.#switches;
    return (
      (isArmShown && isArmOn !== this.#before.isArmOn) ||
      !isEqual(writeSwitches(this.#switches), writeSwitches(this.#before))
    );
  };

  override template(): Markup {
    return html`<div class="stack">
      ${notificationGroups.map((group) => this.#section(group))}
      <div class="btn-container-bottom">
        ${button(texts.cancel, { kind: "secondary", onTap: () => this.#leave() })}
        ${button(texts.ok, { onTap: () => this.#apply() })}
      </div>
    </div>`;
  }

  get #switches(): Switches {
    return this.viewModel.attributes as Switches;
  }

  get #canMail(): boolean {
    const { Confirmed } = codes.emailConfirmationStatus;
    return this.#draft.value.emailConfirmationStatus === Confirmed;
  }

  /**
   * Whether the service plan forbids these notifications. For a new user the restrictions of their
   * level count, for a known one those of the whole hub.
   */
  #isRestricted(group: Group, method: Method): boolean {
    const level: Role | undefined = this.#id ? undefined : (this.#draft.value.roleId ?? "standard");
    const permission = permissionFor(group, method);
    return Boolean(panelServicePackage.isActionOrUserOperationRestricted(permission, level));
  }

  /**
   * Whether the switch is disabled. E-mail needs a confirmed address, and users can only confirm
   * their own.
   */
  #isLocked(method: Method): boolean {
    // The e-mail switch of a new user, or of the current one, stays enabled without a confirmed
    // address, so that a tap reaches #turn, which then explains what is needed.
    return Boolean(
      this.#id && isMail(method) && !this.#canMail && !isCurrentUser(this.#draft.value),
    );
  }

  #isOpen(group: Group, method: Method): boolean {
    return !this.#isRestricted(group, method) && !this.#isLocked(method);
  }

  #section(group: Group): Content {
    const rows = notificationMethods.map((method) => this.#row(group, method));
    // Without any permitted method the whole section is left out, heading and arming row included.
    if (!rows.some(({ isShown }) => isShown)) return nothing;
    const arm = group === safety ? [this.#armRow()] : [];
    return html`<section>
      ${sectionHeader(group.title())} ${settingRows([...arm, ...rows], group.title())}
    </section>`;
  }

  #armRow(): SettingRow {
    const { isArmOn, isArmShown } = this.#switches;
    return {
      label: texts.users.armNotificationTitle,
      isShown: isArmShown && notificationMethods.some((method) => this.#isOpen(safety, method)),
      flag: { isOn: isArmOn, onChange: (isArmOn) => this.viewModel.set({ isArmOn }) },
    };
  }

  #row(group: Group, method: Method): SettingRow {
    return {
      label: method.title(),
      isShown: !this.#isRestricted(group, method),
      isDisabled: this.#isLocked(method),
      flag: {
        isOn: isOn(this.#switches.on, group.id, method.id),
        onChange: () => this.#turn(group, method),
      },
    };
  }

  #turn(group: Group, method: Method): void {
    // The model stays as it is here, and the screen is drawn again from it before the user is
    // asked.
    if (isMail(method) && !this.#canMail) {
      this.render();
      void this.#askToConfirm();
      return;
    }
    const on = turn(this.#switches.on, group.id, method.id);
    // Turning off the last safety method hides the arming row but keeps isArmOn. If SMS was the
    // only one, turning it off hides the row, and turning push on brings it back in its former
    // position. Other groups leave isArmShown alone.
    const isArmShown = notificationMethods.some(
      (each) => !this.#isRestricted(safety, each) && isOn(on, safety.id, each.id),
    );
    this.viewModel.set({ on, ...(group === safety && { isArmShown }) });
  }

  async #askToConfirm(): Promise<void> {
    if (!this.#id) return void showMessage(texts.emailConfirmation.popups.confirmNeed);
    // Taken before the first wait, so that goTo belongs to the screen on which the switch was
    // tapped. The e-mail is sent only after the user has agreed to give up changed switches.
    const { goTo } = fromHere();
    if (this.#isChanged() && !(await askIn("exitConfiguration"))) return;
    const outcome = await withSpinner(sendConfirmationEmail);
    const title = texts.emailPopupTitle;
    const message = texts.errors.emailSendingErrorMessage;
    if (isDone(outcome, { other: { title, message } })) goTo("#emailConfirmation");
  }

  #apply(): void {
    // For a user without settings of their own, those on show are saved even if none was changed.
    if (!this.#draft.value.userNotificationsSettings || this.#isChanged()) {
      this.#draft.change({ userNotificationsSettings: writeSwitches(this.#switches) });
    }
    this.#leave();
  }

  /**
   * Cancel comes here directly and so leaves the draft untouched.
   */
  #leave(): void {
    goToForm(this.#draft.value);
  }
}
