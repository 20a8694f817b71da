import { PubSubService } from "@/base/bus";
import { navigationState } from "@/services/navigation/navigation_state";
import type { UserFields } from "@/services/users/edited_user";

/**
 * Leads from a screen behind a user's form to the form, which saves what was chosen. The page before may
 * be another one, after a reload or the browser's "back". Somebody who is being added has no id yet, and
 * one of two forms: the user goes back to the page before.
 */
export function goToForm(user: UserFields | undefined): void {
  if (user?.id === undefined) PubSubService.publish("routeBack");
  else navigationState.goUp(`users/editUser&${user.id}`);
}
