import { PubSubService } from "@/base/bus";
import { navigationState } from "@/services/navigation/navigation_state";
import type { UserFields } from "@/services/users/edited_user";

/**
 * Goes from a sub-screen back to the user's form, which saves what was chosen. A known user's form
 * is opened by its address, since the page before may be another one after a reload or the
 * browser's "back". A new user is edited in one of two forms, so there the page before is opened.
 */
export function goToForm(user: UserFields | undefined): void {
  if (user?.id === undefined) PubSubService.publish("routeBack");
  else navigationState.goUp(`users/editUser&${user.id}`);
}
