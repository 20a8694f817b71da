import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { sessionState } from "@/services/session/session_state";

/** The session's password holds no more, so the user logs in with the new one. */
export function askForNewLogin(): void {
  sessionState.logout();
  showMessage(texts.users.popups.passwordChanged);
}
