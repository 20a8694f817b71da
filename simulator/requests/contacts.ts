/*
 * Replaces a hub's emergency contacts with the list in the request, unless the hub's plan allows
 * fewer.
 */
import type { EmergencyContact } from "../../src/wire/contacts";
import { bool, id, list, nullable, open, text } from "../checks";
import { refuse } from "../codes";
import { hubAccount, request } from "../endpoint";

const maybeText = nullable(text);

/**
 * Allows unknown fields, since the app sends each contact back with all fields that it has polled.
 */
const contact = open<EmergencyContact>({
  firstName: maybeText,
  lastName: maybeText,
  email: maybeText,
  mobile: maybeText,
  homePhone: maybeText,
  workPhone: maybeText,
  order: id,
  panelId: id,
  callBeforeEmergencyServices: bool,
});

export const contacts = [
  request(
    "EmergencyContacts/UpdateContacts",
    "hub",
    { ...hubAccount, Contacts: list(contact) },
    ({ Contacts }, { hub }) => {
      // The plan stores its limit as text. With "1", one contact is accepted and two are refused.
      const limit = Number(hub.plan.userRestrictedActions.MaxEmergencyContact);
      if (Contacts.length > limit) return refuse.ActionInvalidByServicePackage;
      // The new list replaces the old one as a whole, so contacts that the request leaves out are
      // gone, and an empty list removes them all.
      hub.contacts = Contacts;
    },
  ),
];
