import { PubSubService } from "@/base/bus";
import { navigationState } from "@/services/navigation/navigation_state";
import type { UserFields } from "@/services/users/edited_user";

/**
 * Goes from a sub-screen back to the user's form, which saves what was chosen. After a reload or
 * the browser's "back", "routeBack" could lead to another page. It is used only for somebody who is
 * being added: they have no id yet, and are edited in one of two forms.
 */
export function goToForm(user: UserFields | undefined): void {
  if (user?.id === undefined) PubSubService.publish("routeBack");
  else navigationState.goUp(`users/editUser&${user.id}`);
}
