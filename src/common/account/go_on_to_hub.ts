import { ftrManager } from "@/services/registration/ftr_manager";
import { sendConfirmationEmail } from "@/services/settings/email_confirmation";

/** Leads to the setup of the new hub, or first to the confirmation of its owner's email address. */
export function goOnToHub(): void {
  if (ftrManager.mustConfirmEmail()) {
    void sendConfirmationEmail();
    location.hash = "#emailConfirmationGeneric";
  } else location.hash = "#hubConfiguration";
}
