import { ftrManager } from "@/services/registration/ftr_manager";
import { generalService } from "@/services/settings/general_service";

/** The owner of a new hub is known. Their address may have to be confirmed before it is set up. */
export function goOnToHub(): void {
  if (ftrManager.mustConfirmEmail()) {
    void generalService.sendConfirmationEmail();
    location.hash = "#emailConfirmationGeneric";
  } else location.hash = "#hubConfiguration";
}
