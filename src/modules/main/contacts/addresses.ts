/*
 * Maps the addresses of the emergency contacts to screens whose code is loaded on demand.
 */
import { type Addresses, redirect, screen } from "@/modules/main/screen";
import { describeContact, emergencyContacts } from "@/services/contacts/emergency_contacts";

export const contactsAddresses: Addresses = {
  emergency: screen({
    load: () => import("./emergency_list"),
    title: "emergency",
    toplevel: true,
    animation: "level",
  }),
  "emergency/edit&:id": ({ params }) => {
    // An `id` without a slot, or a list that isn't known yet, leads to the list instead of the
    // form.
    const slot = emergencyContacts.isKnown() && emergencyContacts.getContactById(params.id);
    if (!slot) return redirect("emergency");
    return screen({
      load: () => import("./edit_contact"),
      options: () => ({ slot }),
      title: () => describeContact(slot) ?? "Add New Contact",
      back: "emergency",
    });
  },
};
