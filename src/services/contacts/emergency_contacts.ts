import { isEqual, range } from "underscore";
import { Model } from "@/base/model";
import { sameId } from "@/lib/ids";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { EmergencyContact } from "@/wire/contacts";
import type { Reply } from "@/wire/reply";

/** One of the places that the plan has for contacts. */
export interface ContactSlot {
  /** Names the slot also while it is being moved. */
  Id: number;
  /** From 1 on: who is called first. */
  order: number;
  contact: EmergencyContact | undefined;
}

interface Contacts {
  /** As the server has them: what the last poll of this hub brought, or what it accepted since. */
  polled: readonly EmergencyContact[];
  /** A new order that hasn't been sent: the place that each slot had before. */
  moved: readonly number[];
}

/** Who is called in an emergency, and in which order. The server always takes the whole list. */
class EmergencyContacts extends Model<Contacts> {
  #lastNews: readonly EmergencyContact[] | undefined;
  /** A list on its way to the server. Another one now would undo it. */
  sending: Promise<unknown> | undefined;

  clearData(): void {
    this.sending = undefined;
  }

  /** Polls without news of the contacts hand over the same list again. */
  updateData(news: readonly EmergencyContact[]): void {
    if (news === this.#lastNews) return;
    this.#lastNews = news;
    const polled = news.filter((contact) => contact);
    // A new order is about these people in these places. It may also be what the poll brings.
    const isSameOrder = isEqual(findPlaces(polled), findPlaces(this.get("polled")));
    this.set({ polled, ...(!isSameOrder && { moved: undefined }) });
  }

  /** Whether a poll of this hub has told who they are. */
  isKnown = () => this.get("polled") !== undefined;

  canManage = () => panelServicePackage.isActionAllowed("ManageEmergencyContact");

  getEmergencyContactList(): ContactSlot[] {
    const count = panelServicePackage.getMaxEmergencyContact() ?? 0;
    const moved = this.get("moved");
    const places = moved?.length === count ? moved : range(1, count + 1);
    return places.map((place, index) => ({
      Id: place - 1,
      order: index + 1,
      contact: this.get("polled")?.find(({ order }) => sameId(order, place)),
    }));
  }

  getContactById(id: string | number = ""): ContactSlot | undefined {
    return this.getEmergencyContactList().find(({ Id }) => sameId(Id, id));
  }

  move(from: number, to: number): void {
    const places = this.getEmergencyContactList().map(({ Id }) => Id + 1);
    places.splice(to, 0, ...places.splice(from, 1));
    this.set({ moved: places });
  }

  async updateEmergencyContacts(slot: ContactSlot, contact: Partial<EmergencyContact>) {
    // Who has gone meanwhile gets a free place.
    const place =
      this.findAgain(slot) ?? this.getEmergencyContactList().find((each) => !describeContact(each));
    if (!place) return undefined;
    return this.#send((each) =>
      each.Id === place.Id ? { ...each.contact, ...contact } : each.contact,
    );
  }

  /** The list may have changed since the slot was opened: the same contact, wherever it is now. */
  findAgain(slot: ContactSlot): ContactSlot | undefined {
    const same = this.getEmergencyContactList().filter(
      (each) => describeContact(each) === describeContact(slot),
    );
    return same.find(({ Id }) => Id === slot.Id) ?? same[0];
  }

  /** The others keep their places. */
  deleteContact(slot: ContactSlot) {
    return this.#send((each) => (each.Id === slot.Id ? undefined : each.contact));
  }

  /** Sends the new order, if there is one. A list that is on its way has it already. */
  async reorderEmergencyContacts(): Promise<Outcome<Reply> | undefined> {
    if (this.sending) return undefined;
    const isMoved = this.get("moved")?.some((place, index) => place !== index + 1);
    return isMoved ? this.#send(({ contact }) => contact) : undefined;
  }

  /** Sends nothing where nobody knows whom the new list would remove, or where it isn't allowed. */
  async #send(
    contactOf: (slot: ContactSlot) => Partial<EmergencyContact> | undefined,
  ): Promise<Outcome<Reply> | undefined> {
    if (!this.isKnown() || !this.canManage()) return undefined;
    const account = hubAccountFields();
    const Contacts = this.getEmergencyContactList().flatMap((slot) => {
      const contact = contactOf(slot);
      const isFilled = (contact?.firstName ?? null) !== null;
      return isFilled ? { ...contact, order: slot.order, panelId: account.panelId } : [];
    }) as EmergencyContact[];
    const sending = post("EmergencyContacts/UpdateContacts", { ...account, Contacts });
    this.sending = sending;
    const outcome = await sending;
    if (this.sending === sending) this.sending = undefined;
    // Whatever became of it, what is held now is what the server has.
    if (outcome.kind === "outdated") return outcome;
    this.set({ ...(isAccepted(outcome) && { polled: Contacts }), moved: undefined });
    return outcome;
  }
}

const findPlaces = (contacts: readonly EmergencyContact[] = []) =>
  Object.fromEntries(
    contacts.map(({ order, firstName, lastName }) => [order, [firstName, lastName]]),
  );

export const emergencyContacts = forHub(new EmergencyContacts());

/** Nothing for a free place. */
export function describeContact({ contact }: ContactSlot): string | undefined {
  return contact?.firstName ? `${contact.firstName} ${contact.lastName ?? ""}`.trim() : undefined;
}
