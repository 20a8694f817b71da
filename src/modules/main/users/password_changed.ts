import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { sessionState } from "@/services/session/session_state";

/** Logs the user out, since the session still has the old password. */
export function askForNewLogin(): void {
  sessionState.logout();
  showMessage(texts.users.popups.passwordChanged);
}
