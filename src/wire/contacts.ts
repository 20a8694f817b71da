import type { HubAccount, Id, Reply } from "./reply";

export interface EmergencyContact {
  firstName: string | null;
  lastName: string | null;
  email: string | null;
  mobile: string | null;
  homePhone: string | null;
  workPhone: string | null;
  /** The contact's place in the list, counted from 1. */
  order: Id;
  panelId: Id;
  callBeforeEmergencyServices: boolean;
}

export interface ContactRequests {
  /** Replaces the whole list. */
  "EmergencyContacts/UpdateContacts": {
    body: HubAccount & { Contacts: EmergencyContact[] };
    reply: Reply;
  };
}
