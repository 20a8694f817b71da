/*
 * Shows the places for emergency contacts, filled or free, and lets a user with the right to
 * manage them reorder or remove contacts. The view keeps no contacts itself: it renders what
 * `emergencyContacts` holds, and renders again when that changes. Moves go to that service one by
 * one, and the new order is sent when editing is done or the view is removed. Requests for a new
 * order or a removal end in `showRefusal`, which tells the user why the server refused.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { ListEditing } from "@/common/list_editing";
import { type Content, listRow, recordList, waiting } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import {
  type ContactSlot,
  describeContact,
  emergencyContacts,
} from "@/services/contacts/emergency_contacts";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import type { Outcome } from "@/services/requests/sync";
import { waitAgain, withSpinner } from "@/services/requests/waits";
import type { Reply } from "@/wire/reply";
import { contactRefusals } from "./contact_refusals";

/** The people who are called in an emergency, in the order of the calls. */
export default class EmergencyList extends View {
  readonly #editing = new ListEditing(this, {
    move: (from, to) => emergencyContacts.move(from, to),
    // The spinner covers the list, since moves made while this order is being saved would get lost.
    whenDone: () => void withSpinner(saveOrder),
  });

  /**
   * `template` depends on the contacts and `canManage` may depend on the service package, so
   * changes of either render the list again. On removal the order is saved without a spinner, as
   * the list is no longer there to be covered.
   */
  override onShow(): void {
    waitAgain(emergencyContacts.sending);
    this.listenTo(emergencyContacts, "change", this.render);
    this.listenTo(panelServicePackage, "change", this.renderSoon);
    this.whenRemoved(() => void saveOrder());
  }

  override template(): Markup {
    if (!emergencyContacts.isKnown()) return waiting();
    // Free places are in this list too, so `ServiceNum` counts places, not people.
    const slots = emergencyContacts.getEmergencyContactList();
    return html`<div class="stack">
      <p class="muted">
        ${getText(["emergencySection", "serviceMessage"], { ServiceNum: slots.length })}
      </p>
      <p class="muted">${texts.emergencySection.orderMessage}</p>
      ${recordList(
        slots,
        ({ Id }) => Id,
        (slot) => this.#row(slot),
        texts.emergency,
      )}
    </div>`;
  }

  /**
   * Runs after rendering because new data can change whether editing is possible. If the right or
   * the places vanish while the user is editing, editing is ended.
   */
  override onRender(): void {
    const hasPlaces = emergencyContacts.getEmergencyContactList().length > 0;
    const canEdit = emergencyContacts.isKnown() && hasPlaces && emergencyContacts.canManage();
    if (!canEdit && this.#editing.isOn) this.#editing.end();
    else this.#editing.follow(canEdit);
  }

  /**
   * A free place with order 3 is titled "3 - Add contact", looks disabled and can't be removed,
   * yet its address is still that of the form, where a contact can be added.
   */
  #row(slot: ContactSlot): Content {
    const name = describeContact(slot);
    const shown = name ?? "Add contact";
    return listRow({
      class: name ? undefined : "is-disabled",
      icon: name ? "contacts" : "account",
      title: `${slot.order} - ${shown}`,
      href: `#emergency/edit&${slot.Id}`,
      still: this.#editing.isOn,
      ...this.#editing.slots({
        key: slot.Id,
        name: shown,
        remove: name ? () => remove(slot) : undefined,
      }),
    });
  }
}

function remove(slot: ContactSlot): void {
  void showRefusal(withSpinner(() => emergencyContacts.deleteContact(slot)));
}

/** Also called when the user leaves the screen without tapping "Done". */
function saveOrder(): Promise<void> {
  return showRefusal(emergencyContacts.reorderEmergencyContacts());
}

/**
 * Waits for a request and shows a message if it was refused. Without an outcome there is nothing
 * to tell. The refusal for the service package is added to those of the contacts, whose `other`
 * still covers the remaining codes.
 */
async function showRefusal(sending: Promise<Outcome<Reply> | undefined>): Promise<void> {
  const outcome = await sending;
  const { popupClose, roleFeatureLimited, roleFeatureLimitedTitle } = texts;
  const refusals: RefusalTable = {
    ...contactRefusals(),
    ActionInvalidByServicePackage: {
      title: roleFeatureLimitedTitle,
      message: roleFeatureLimited,
      button: popupClose,
    },
  };
  if (outcome) isDone(outcome, refusals);
}
