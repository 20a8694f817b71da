import { ftrManager } from "@/services/registration/ftr_manager";
import { sendConfirmationEmail } from "@/services/settings/email_confirmation";

/** The owner of a new hub is known. Their address may have to be confirmed before it is set up. */
export function goOnToHub(): void {
  if (ftrManager.mustConfirmEmail()) {
    void sendConfirmationEmail();
    location.hash = "#emailConfirmationGeneric";
  } else location.hash = "#hubConfiguration";
}
