/*
 * Makes the info center's row about new terms from the current user's record, or returns false if
 * no row is needed. The caller adds the row to its list, and its `errorCode` later selects the
 * icon, date and link.
 */
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { userManager } from "@/services/users/user_manager";
import type { Time } from "@/wire/reply";

/** The info center's row that asks the user to read the new terms. */
interface TermsNotice {
  userReadTermsAndConditions: boolean | undefined;
  Name: string;
  buttonText: string;
  isRemovable: false;
  isExpandable: false;
  isExpanded: false;
  errorCode: number;
  sentTime: Time;
}

export function getUserReadTermsAndConditionsNotification(): TermsNotice | false {
  const user = userManager.getCurrentUser();
  // A record without the flag counts as unread, so the user gets the notice.
  if (!user || user.userReadTermsAndConditions) return false;
  return {
    userReadTermsAndConditions: user.userReadTermsAndConditions,
    Name: getText(["eulaAndPrivacy", "infoCenter", "title"]),
    buttonText: getText(["eulaAndPrivacy", "infoCenter", "buttonRead"]),
    isRemovable: false,
    isExpandable: false,
    isExpanded: false,
    errorCode: codes.deviceErrors.userTermsAndConditions,
    sentTime: user.eulaLastUpdatedTime,
  };
}
