/**
 * English texts for the list of people to contact in an emergency. The limit in serviceMessage
 * comes from the value ServiceNum, spelled with a capital S: with 3 it reads "choose up to 3
 * people". The number 911, in contrast, is fixed in the wording of callBeforeEmergencyServices.
 */
export const emergencySection = {
  contactProfile: "CONTACT PROFILE",
  delete: "Delete",
  serviceMessage:
    "If you have the professional monitoring service, choose up to {{ServiceNum}} people to contact in the event of an emergency.",
  orderMessage: "The contact order can be changed by dragging the items on edit mode.",
  cancelBttn: "Cancel",
  applyBttn: "OK",
  firstName: "First Name",
  lastName: "Last Name",
  email: "Email",
  contactOrder: "Contact order",
  mobileNumber: "Mobile Number",
  homeNumber: "Home number",
  workNumber: "Work number",
  callBeforeEmergencyServices: "Call before making the 911 call",
} as const;
