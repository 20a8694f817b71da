import { PubSubService } from "@/base/bus";
import { type Here, isLoadingScreen } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { navigationState } from "@/services/navigation/navigation_state";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { untilSessionEnds } from "@/services/session/lifetime";
import { editedUser, type UserDraft, type UserFields } from "@/services/users/edited_user";
import type { Reply } from "@/wire/reply";

/**
 * Goes from a sub-screen back to the user's form, which saves what was chosen. A known user's form
 * is opened by its address, since the page before may be another one after a reload or the
 * browser's "back". A new user is edited in one of two forms, so there the page before is opened.
 */
export function goToForm(user: UserFields | undefined): void {
  if (user?.id === undefined) PubSubService.publish("routeBack");
  else navigationState.goUp(`users/editUser&${user.id}`);
}

export type FromForm = Pick<Here, "isHere" | "goTo">;

/**
 * Like `fromHere`, but also leads on if the user has left the form and come back meanwhile: the form
 * still shows the same draft then, and waits for the same answer.
 */
export function fromForm(draft: UserDraft): FromForm {
  const { hash } = location;
  const isHere = () => location.hash === hash && !isLoadingScreen() && editedUser.draft === draft;
  return {
    isHere,
    goTo(address) {
      if (isHere()) location.hash = address;
    },
  };
}

/**
 * Saves what the form contains. If the user has left it and is just opening it again when the answer
 * comes, the save lasts until the form is on show, which then leads on.
 */
export function saveForm(
  draft: UserDraft,
  save: () => Promise<Outcome<Reply>>,
): Promise<Outcome<Reply>> {
  return draft.whileSaved(async () => {
    const outcome = await save();
    // A refusal is explained at once.
    if (isAccepted(outcome)) await waitUntil(() => !isLoadingScreen(), untilSessionEnds());
    return outcome;
  });
}
