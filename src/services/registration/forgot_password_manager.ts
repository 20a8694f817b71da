import { getApplicationLocale, getText } from "@/i18n/manager";
import { runtimeService } from "@/services/phone/runtime_service";
import { type Outcome, post } from "@/services/requests/sync";
import { staffService } from "@/services/session/serviceprovider_staff_service";
import type { ResetEmailBody } from "@/wire/account";
import type { Reply } from "@/wire/reply";

/**
 * Asks the server to send a mail with a link to the page for a new password. The mail's text comes
 * from the app.
 */
export function forgotPassword(email: string): Promise<Outcome<Reply>> {
  if (!staffService.getIfStaffMode()) return post("Users/SendResetEmail", composeMail(email));
  const MobileGroupToken = runtimeService.get("serviceProviderType") ?? "";
  const provider = `serviceProviderType=${MobileGroupToken}&`;
  return staffService.sendResetEmail({ ...composeMail(email, provider), MobileGroupToken });
}

/** The server replaces "{0}" by the user's name, and "{1}" by the end of the link. */
function composeMail(email: string, linkEnd = ""): ResetEmailBody {
  const domain = runtimeService.getDomain();
  const page = `${domain}${runtimeService.get("resetPasswordPath") ?? ""}resetpassword`;
  const link = `${page}?domain=${domain}&lang=${getApplicationLocale()}&${linkEnd}`;
  const appName = runtimeService.get("productName") ?? "";
  return {
    email,
    emailDisplayName: getText("emailDisplayName"),
    subject: getText("subjectEmail", { appName }),
    body: `${getText("bodyEmailStart")}<a href=${link}{1}>${getText("bodyEmailEnd", { appName })}`,
  };
}
