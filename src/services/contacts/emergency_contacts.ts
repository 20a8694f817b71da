import { isEqual, range } from "underscore";
import { Model } from "@/base/model";
import { sameId } from "@/lib/ids";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { EmergencyContact } from "@/wire/contacts";
import type { Reply } from "@/wire/reply";

/** One of the places for contacts. The service plan says how many there are. */
export interface ContactSlot {
  /** Identifies the slot. It stays the same while the user changes the order. */
  Id: number;
  /** The contact with 1 is called first. */
  order: number;
  contact: EmergencyContact | undefined;
}

interface Contacts {
  /**
   * The contacts as the server has them: from the last poll, or from a change that it has accepted
   * since.
   */
  polled: readonly EmergencyContact[];
  /** A new order that isn't saved yet: for each slot, the place that it had before. */
  moved: readonly number[];
}

/**
 * The people who are called in an emergency, and in which order. Every change sends the whole list.
 */
class EmergencyContacts extends Model<Contacts> {
  #lastReceived: readonly EmergencyContact[] | undefined;
  /**
   * The lists from before the last change: what the polls had returned, and what was on show. Polls
   * may still return them although nobody else has changed anything.
   */
  #before: readonly (readonly EmergencyContact[] | undefined)[] = [];
  /** When the server accepted the last change. */
  #savedAt = 0;
  /**
   * Set while a list is being sent, or is about to be. A second one, sent at the same time, would
   * undo the first.
   */
  sending: Promise<unknown> | undefined;

  clearData(): void {
    this.sending = undefined;
    this.#savedAt = 0;
  }

  /** A poll without changes to the contacts passes the same array again. */
  updateData(received: readonly EmergencyContact[]): void {
    if (received === this.#lastReceived) return;
    this.#lastReceived = received;
    if (pollingRecord.isThisPollOlderThan(this.#savedAt)) {
      this.#askIfOthersChangedIt();
      return;
    }
    const polled = received.filter((contact) => contact);
    // Drops an unsaved order if the contacts have changed places on the server, since it was made
    // for the old places. If the poll already returns the new order, it would even be applied
    // twice. An added or a deleted contact changes nothing about it.
    const isOutdated = isReordered(this.get("polled"), polled);
    this.set({ polled, ...(isOutdated && { moved: undefined }) });
  }

  /**
   * Makes the next poll ask for everything, but only if somebody else may have changed the list: a
   * server that reports changes late would return the old one.
   */
  #askIfOthersChangedIt(): void {
    const received = withTextIds(this.#lastReceived);
    const isOld = this.#before.some((list) => isEqual(withTextIds(list), received));
    if (!isOld) updateAgent.askForAll();
  }

  /** Whether a poll has returned the contacts of this hub. */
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

  /**
   * Runs a change of the contacts. After a pause, waits for a poll before: the old list would erase
   * contacts that somebody else has added. Resolves to `undefined` if the user has logged out or
   * gone to another hub meanwhile.
   */
  async whenUpToDate<T>(change: () => Promise<T>): Promise<T | undefined> {
    const changing = updateAgent.catchUp().then((isReady) => (isReady ? change() : undefined));
    this.sending = changing;
    const result = await changing;
    if (this.sending === changing) this.sending = undefined;
    return result;
  }

  async updateEmergencyContacts(slot: ContactSlot, contact: Partial<EmergencyContact>) {
    // If the contact was removed meanwhile, it gets a free place.
    const place =
      this.findAgain(slot) ?? this.getEmergencyContactList().find((each) => !describeContact(each));
    if (!place) return undefined;
    return this.#send((each) =>
      each.Id === place.Id ? { ...each.contact, ...contact } : each.contact,
    );
  }

  /**
   * Returns the slot where the same contact is now, since the list may have changed since the slot
   * was opened.
   */
  findAgain(slot: ContactSlot): ContactSlot | undefined {
    const same = this.getEmergencyContactList().filter(
      (each) => describeContact(each) === describeContact(slot),
    );
    return same.find(({ Id }) => Id === slot.Id) ?? same[0];
  }

  /** Deletes a contact. The other ones keep their places. */
  deleteContact(slot: ContactSlot): Promise<Outcome<Reply> | undefined> {
    return this.whenUpToDate(async () => {
      const place = this.findAgain(slot);
      return this.#send((each) => (each.Id === place?.Id ? undefined : each.contact));
    });
  }

  /** Sends the new order, if there is one. A list that is just being sent contains it already. */
  async reorderEmergencyContacts(): Promise<Outcome<Reply> | undefined> {
    const isMoved = this.get("moved")?.some((place, index) => place !== index + 1);
    if (this.sending || !isMoved) return undefined;
    const send = () => this.#send(({ contact }) => contact);
    // Sent at once if possible, since a logout or a hub switch may follow.
    return updateAgent.isBehind() ? this.whenUpToDate(send) : send();
  }

  /**
   * Sends the whole list. Does nothing if the plan forbids changes, or before the contacts were
   * received, since a list without them would remove them.
   */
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
    this.#before = [this.#lastReceived, this.get("polled")];
    const sending = post("EmergencyContacts/UpdateContacts", { ...account, Contacts });
    this.sending = sending;
    const outcome = await sending;
    if (this.sending === sending) this.sending = undefined;
    if (outcome.kind === "outdated") return outcome;
    if (isAccepted(outcome)) {
      this.#savedAt = Date.now();
      this.#askIfOthersChangedIt();
    }
    // Drops the new order even after a failure, so that the list shows what the server has.
    this.set({ ...(isAccepted(outcome) && { polled: Contacts }), moved: undefined });
    return outcome;
  }
}

export const emergencyContacts = forHub(new EmergencyContacts());

/** Returns the contact's name, or `undefined` for a free place. */
export function describeContact({ contact }: Pick<ContactSlot, "contact">): string | undefined {
  return contact?.firstName ? `${contact.firstName} ${contact.lastName ?? ""}`.trim() : undefined;
}

/** For comparing lists: the server may return ids as numbers that were sent to it as texts. */
const withTextIds = (list: readonly EmergencyContact[] = []) =>
  list.map((contact) => ({
    ...contact,
    order: String(contact?.order),
    panelId: String(contact?.panelId),
  }));

/** Whether a contact that is in both lists has another place in the second one. */
function isReordered(before: readonly EmergencyContact[] = [], now: readonly EmergencyContact[]) {
  const nameOf = (contact: EmergencyContact) => describeContact({ contact });
  return now.some((contact) => {
    const known = before.filter((each) => nameOf(each) === nameOf(contact));
    return known.length > 0 && !known.some(({ order }) => sameId(order, contact.order));
  });
}
