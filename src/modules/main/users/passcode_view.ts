/*
 * Edits one user's keypad code with a switch and, while that is on, a single field. What is shown
 * comes from two layers: #entry holds the user's own input, and wherever it has no value, the last
 * polled user shows through. A change in either layer runs #follow, which drops the input once it
 * no longer differs from the stored state and renders again. Saving goes through check() and, for
 * a code that is switched on, the question of GuardedCode; userManager gets the new code only
 * after the server has accepted it.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { type FormField, FormScreen } from "@/common/forms/form_screen";
import { GuardedCode } from "@/common/forms/guarded_code";
import { settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { editedUser } from "@/services/users/edited_user";
import {
  getUserDefaultPasscode,
  getUserPasscodeLength,
  hasPasscode,
  isUserAccessCodeEnabled,
  setQb7AccessCode,
} from "@/services/users/passcodes";
import { userManager } from "@/services/users/user_manager";
import type { UserRecord } from "@/wire/users";

/** The form for the code that a user types at the keypad. */
export default class PasscodeView extends FormScreen<
  "accessCode",
  ScreenOptions & { user?: UserRecord }
> {
  /** The user as last polled. */
  #user: Partial<UserRecord> = this.options.user ?? {};
  /**
   * Passed as a function because #isOther reads #entry, which is initialized only after this
   * field. Reading it right here would throw.
   */
  readonly #code = new GuardedCode(this, () => this.#isOther);
  /** What the user has entered. Without edits it is empty, and the form follows the polls. */
  readonly #entry = new Backbone.Model<{ isOn?: boolean; accessCode?: string }>();

  override onShow(): void {
    const { hasOwnEdits } = this;
    editedUser.begin(this.#user.id ?? "new").editedBy(this, { isInside: true, hasOwnEdits });
    for (const source of [this.#entry, userManager, panelConfigurationsService]) {
      this.listenTo(source, "change", this.#follow);
    }
  }

  /**
   * A user who is missing from the manager keeps their last known data. The entry is cleared
   * silently, since this method listens to it and would otherwise be called again by its own
   * change.
   */
  #follow(): void {
    this.#user = userManager.getUser(this.#user.id ?? "") ?? this.#user;
    if (!this.isEdited()) this.#entry.clear({ silent: true });
    this.render();
  }

  override template(): Markup {
    const isOn = this.#isOn;
    // Flipping the switch discards a typed code: with accessCode undefined, the stored one shows
    // through again.
    const onChange = (isOn: boolean) => {
      this.#code.restore();
      this.#entry.set({ isOn, accessCode: undefined });
    };
    return html`<div class="stack">
      ${settingRows([{ label: texts.devicesSection.passcodeOnly, flag: { isOn, onChange } }])}
      ${this.form()}
    </div>`;
  }

  get #length(): number {
    return getUserPasscodeLength(this.#user);
  }

  get #wasOn(): boolean {
    return hasPasscode(this.#user) || isUserAccessCodeEnabled(this.#user);
  }

  /**
   * An empty code is replaced by the user's default, such as "0000" for a length of four, so
   * switching on starts with that. An unknown code stays undefined.
   */
  get #stored(): string | undefined {
    const { accessCode } = this.#user;
    return accessCode === "" ? getUserDefaultPasscode(this.#user) : accessCode;
  }

  get #isOn(): boolean {
    return this.#entry.get("isOn") ?? this.#wasOn;
  }

  /**
   * A field that the user has emptied holds "", which ?? keeps. With || the stored code would jump
   * back into it.
   */
  get #accessCode(): string {
    return this.#entry.get("accessCode") ?? this.#stored ?? "";
  }

  get #isOther(): boolean {
    return this.#accessCode !== (this.#stored ?? "");
  }

  protected override isEdited(): boolean {
    // A code that was typed in place of the dots counts as an edit, even if it is the stored one.
    // Otherwise, leaving without a question would show that a guess was right.
    return this.#isOn !== this.#wasOn || this.#code.isReplaced || this.#isOther;
  }

  override fields(): FormField<"accessCode">[] {
    if (!this.#isOn) return [];
    return [
      this.#code.cover(this.#stored, {
        name: "accessCode",
        label: texts.devicesSection.passcode,
        value: this.#accessCode,
        type: "tel",
        inputMode: "numeric",
        maxLength: this.#length,
        // Sets isOn as well, so that the field stays open if a poll removes the stored code while
        // the user is typing.
        onInput: (accessCode) => this.#entry.set({ isOn: true, accessCode }),
      }),
    ];
  }

  override cancel(): void {
    PubSubService.publish("routeBack");
  }

  /**
   * The first fault that applies is the one shown. With a length of four, "" or blanks count as
   * empty, "47a1" is refused for its letter and "471" for its length. With the switch off there is
   * nothing to check.
   */
  override check(): readonly "accessCode"[] {
    const accessCode = this.#accessCode;
    // A guard's code may still be missing, although nothing was edited.
    if (!this.#isOn || (accessCode && !this.isEdited())) return [];
    const { accessCodeEmpty, accessCodeNumbersError } = texts.devicesSection.popups;
    const fault =
      (!accessCode.trim() && accessCodeEmpty) ||
      (/\D/.test(accessCode) && accessCodeNumbersError) ||
      (accessCode.length !== this.#length && this.#wrongLength());
    if (!fault) return [];
    showMessage(fault);
    return ["accessCode"];
  }

  override async save(): Promise<undefined> {
    if (!this.isEdited()) {
      this.cancel();
      return;
    }
    const userId = this.#user.id;
    if (userId === undefined) return;
    const code = { accessCode: this.#isOn ? this.#accessCode : "", userId };
    // Switching the code off sends "" and doesn't ask here. If the answer is no, the form stays
    // open with its input.
    if (this.#isOn && !(await this.#code.mayDisarm())) return;
    // Taken after the question but before the request, so that goBack belongs to the screen from
    // which the code was sent.
    const { goBack } = fromHere();
    const outcome = await withSpinner(() => setQb7AccessCode(code));
    const { devicesSection, users } = texts;
    const isAccepted = isDone(outcome, {
      AccessCodeExists: users.toastMessages.passcodeExist,
      Qb7AccessCodeOnlyZeros: devicesSection.toastMessages.Qb7AccessCodeOnlyZeros,
      TagAccessCodeWrongLength: this.#wrongLength(),
    });
    if (!isAccepted) return;
    // Stored at once, so that other screens needn't wait for the next poll. After a refusal this
    // isn't reached, and the input stays for another attempt.
    userManager.keepChange(userId, { accessCode: code.accessCode });
    goBack();
  }

  /**
   * Serves both the check in the form and the server's refusal, so that both name the length that
   * applies to this user.
   */
  #wrongLength() {
    const path = ["devicesSection", "popups", "accessCodeLengthError", "message"] as const;
    return {
      ...texts.devicesSection.popups.accessCodeLengthError,
      message: getText(path, { length: this.#length }),
    };
  }
}
