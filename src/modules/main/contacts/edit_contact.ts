import { html } from "lit-html";
import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { type Content, sectionHeader, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { checkEmail, checkEmergencyPhoneNumber, getNameMaxLength } from "@/lib/input_validation";
import { showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import {
  type ContactSlot,
  describeContact,
  emergencyContacts,
} from "@/services/contacts/emergency_contacts";
import { Draft } from "@/services/navigation/draft";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { LostAddition } from "@/services/requests/lost_addition";
import { isDone } from "@/services/requests/refusal_table";
import { waitAgain } from "@/services/requests/waits";
import { forHub } from "@/services/session/lifetime";
import { contactRefusals } from "./contact_refusals";

const names = ["firstName", "lastName"] as const;
const phones = ["mobile", "homePhone", "workPhone"] as const;
type Contact = ReturnType<typeof readContact>;
type Name = "email" | "order" | (typeof names)[number] | (typeof phones)[number];

const lostContact = forHub(new LostAddition<ContactSlot>());

/** The form for one of the people who are called in an emergency. */
export default class EditContact extends FormScreen<Name, ScreenOptions & { slot: ContactSlot }> {
  #slot = this.options.slot;
  readonly #canManage = emergencyContacts.canManage();
  readonly #draft = new Draft(readContact(this.#slot));
  #sent: Contact | undefined;

  override onShow(): void {
    waitAgain(emergencyContacts.sending);
    this.#draft.editedBy(this);
    navigationState.guardScreen(this, {
      isNeeded: () => this.#draft.isUnsaved && this.#hasText,
    });
    this.listenTo(emergencyContacts, "change", this.#followPoll);
  }

  /**
   * Takes over what a poll has changed. Otherwise the next save would undo it, since it sends the
   * whole record.
   */
  #followPoll(): void {
    // If the answer to the last save got lost, the contact may be in the list already. A correction
    // then has to replace it there.
    const saved = this.#sent && lostContact.find(this.#sent);
    const slot = saved ?? emergencyContacts.findAgain(this.#slot);
    if (!slot) return;
    this.#slot = slot;
    this.#draft.follow(readContact(slot));
    this.renderSoon();
  }

  get #hasText(): boolean {
    return Object.values(this.#draft.value).some((value) => typeof value === "string" && value);
  }

  override fields(): FormField<Name>[] {
    const { emergencySection: labels } = texts;
    const bind = (name: Exclude<Name, "order">) => ({
      name,
      value: this.#draft.value[name],
      fixed: !this.#canManage,
      onInput: (value: string) => this.#draft.change({ [name]: value }),
    });
    const maxLength = getNameMaxLength();
    const phone = { type: "tel", maxLength: 20 } as const;
    return [
      {
        ...bind("firstName"),
        label: labels.firstName,
        maxLength,
        above: sectionHeader(labels.contactProfile),
      },
      { ...bind("lastName"), label: labels.lastName, maxLength },
      { ...bind("email"), label: labels.email, type: "email" },
      {
        name: "order",
        label: labels.contactOrder,
        value: String(this.#slot.order),
        fixed: true,
      },
      { ...bind("mobile"), ...phone, label: labels.mobileNumber },
      { ...bind("homePhone"), ...phone, label: labels.homeNumber },
      { ...bind("workPhone"), ...phone, label: labels.workNumber },
    ];
  }

  override rest(): Content {
    return html`${settingRows([
      {
        label: texts.emergencySection.callBeforeEmergencyServices,
        isDisabled: !this.#canManage,
        flag: {
          isOn: this.#draft.value.callBeforeEmergencyServices,
          onChange: (callBeforeEmergencyServices) =>
            this.#draft.change({ callBeforeEmergencyServices }),
        },
      },
    ])}`;
  }

  override canSave(): boolean {
    return this.#canManage;
  }

  override cancel(): void {
    PubSubService.publish("routeBack");
  }

  /**
   * For a known contact, checks only the fields that were changed: older values may not pass
   * today's checks, and are kept as they are.
   */
  override check(entries: Entries<Name>): readonly Name[] {
    const { errors, popupErrorTitle, UserNameRequerd } = texts;
    const { edits } = this.#draft;
    const isKnown = describeContact(this.#slot) !== undefined;
    const isNew = (name: Name) => !isKnown || name in edits;
    const nameless = names.find((name) => isNew(name) && !entries[name].trim());
    if (nameless) {
      const message = getText(["UserNameRequerd", "message"], { max: getNameMaxLength() });
      showMessage({ title: UserNameRequerd.title, message });
      return [nameless];
    }
    if (isNew("email") && !checkEmail(entries.email)) {
      showMessage({ title: popupErrorTitle, message: errors.InvalidEmail });
      return ["email"];
    }
    const wrong = phones.find((name) => {
      const isLeftOut = name !== "mobile" && !entries[name].trim();
      return isNew(name) && !isLeftOut && !checkEmergencyPhoneNumber(entries[name]);
    });
    if (!wrong) return [];
    showMessage({ title: errors.UserTitle, message: errors.PhoneRequerd });
    return [wrong];
  }

  override async save(): Promise<undefined> {
    // The server stores the e-mail address in lower case. With another spelling the contact would
    // still count as edited after a poll has returned it.
    this.#draft.change({ email: this.#draft.value.email.toLowerCase() });
    const { goBack } = fromHere();
    const save = () => emergencyContacts.whenUpToDate(() => this.#send());
    if (!(await this.#draft.whileSaved(save))) return;
    lostContact.clear();
    this.#draft.keep();
    goBack();
  }

  async #send(): Promise<boolean> {
    // If the user has left the page, it hasn't followed the polls since.
    this.#followPoll();
    const contact = { ...this.#draft.value };
    // The server may have saved the contact although its answer got lost. Then the contact isn't
    // sent again, or it would be there twice.
    if (lostContact.find(contact)) return true;
    this.#sent = contact;
    lostContact.note(contact, searchNewContact(contact));
    const outcome = await emergencyContacts.updateEmergencyContacts(this.#slot, contact);
    if (outcome) return isDone(outcome, contactRefusals());
    const { errors, popupClose: button, users } = texts;
    showMessage({ title: users.error, message: errors.AccessDenied, button });
    return false;
  }
}

/**
 * Returns a function that looks for a contact with exactly these fields, to find out whether it was
 * saved. It never finds anything if there is such a contact already.
 */
function searchNewContact(contact: Contact): () => ContactSlot | undefined {
  const find = () =>
    emergencyContacts.getEmergencyContactList().find((slot) => isEqual(readContact(slot), contact));
  return find() ? () => undefined : find;
}

function readContact({ contact }: ContactSlot) {
  const isCalledFirst =
    panelServicePackage.defaultToggleSetting("EmergencyContactsCallBeforeMaking911Call") ===
    "enabled";
  return {
    firstName: contact?.firstName ?? "",
    lastName: contact?.lastName ?? "",
    email: contact?.email ?? "",
    mobile: contact?.mobile ?? "",
    homePhone: contact?.homePhone ?? "",
    workPhone: contact?.workPhone ?? "",
    callBeforeEmergencyServices: contact?.callBeforeEmergencyServices ?? isCalledFirst,
  };
}
