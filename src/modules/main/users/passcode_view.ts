import Backbone from "backbone";
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { pincodeService } from "@/services/session/pincode_service";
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

/** A code that a user types at the keypad. */
export default class PasscodeView extends FormScreen<
  "accessCode",
  ScreenOptions & { user?: UserRecord }
> {
  readonly #user = this.options.user;
  readonly #length = getUserPasscodeLength(this.#user ?? {});
  readonly #wasOn =
    this.#user !== undefined && (hasPasscode(this.#user) || isUserAccessCodeEnabled(this.#user));
  readonly #switch = new Backbone.Model({ isOn: this.#wasOn });

  override onShow(): void {
    const { hasOwnEdits } = this;
    editedUser.begin(this.#user?.id ?? "new").editedBy(this, { isInside: true, hasOwnEdits });
    this.listenTo(this.#switch, "change", this.render);
  }

  override template(): Markup {
    const isOn = this.#isOn;
    const onChange = (isOn: boolean) => this.#switch.set({ isOn });
    return html`<div class="stack">
      ${settingRows([{ label: texts.devicesSection.passcodeOnly, flag: { isOn, onChange } }])}
      ${this.form()}
    </div>`;
  }

  get #isOn(): boolean {
    return Boolean(this.#switch.get("isOn"));
  }

  protected override isEdited(): boolean {
    return this.#isOn !== this.#wasOn || super.isEdited();
  }

  override fields(): FormField<"accessCode">[] {
    const { accessCode } = this.#user ?? {};
    if (!this.#isOn) return [];
    return [
      {
        name: "accessCode",
        label: texts.devicesSection.passcode,
        value: accessCode === "" ? getUserDefaultPasscode(this.#user ?? {}) : accessCode,
        type: "tel",
        inputMode: "numeric",
        maxLength: this.#length,
      },
    ];
  }

  override cancel(): void {
    PubSubService.publish("routeBack");
  }

  override check({ accessCode }: Entries<"accessCode">): readonly "accessCode"[] {
    if (!this.#isOn) return [];
    const { accessCodeEmpty, accessCodeNumbersError } = texts.devicesSection.popups;
    const fault =
      (!accessCode.trim() && accessCodeEmpty) ||
      (/\D/.test(accessCode) && accessCodeNumbersError) ||
      (accessCode.length !== this.#length && this.#wrongLength());
    if (!fault) return [];
    showMessage(fault);
    return ["accessCode"];
  }

  override async save({ accessCode }: Entries<"accessCode">): Promise<undefined> {
    const userId = this.#user?.id;
    if (userId === undefined) return;
    if (this.#isOn && (!(await pincodeService.mayDisarm()) || this.isRemoved)) return;
    const code = { accessCode: this.#isOn ? accessCode : "", userId };
    const { goBack } = fromHere();
    const outcome = await withSpinner(() => setQb7AccessCode(code));
    const { devicesSection, users } = texts;
    const isAccepted = isDone(outcome, {
      AccessCodeExists: users.toastMessages.passcodeExist,
      Qb7AccessCodeOnlyZeros: devicesSection.toastMessages.Qb7AccessCodeOnlyZeros,
      TagAccessCodeWrongLength: this.#wrongLength(),
    });
    if (!isAccepted) return;
    userManager.keepChange(userId, { accessCode: code.accessCode });
    goBack();
  }

  #wrongLength() {
    const path = ["devicesSection", "popups", "accessCodeLengthError", "message"] as const;
    return {
      ...texts.devicesSection.popups.accessCodeLengthError,
      message: getText(path, { length: this.#length }),
    };
  }
}
