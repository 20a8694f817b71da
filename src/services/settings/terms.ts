/*
 * Fetches the terms of use, keeps the last usable version in a module variable until the session
 * ends, and requests that they be mailed or accepted. A load names either the panel's serial
 * number or an account. The account comes from the session, or from the login record as long as
 * the session has no password.
 */
import { getText } from "@/i18n/manager";
import { ftrManager } from "@/services/registration/ftr_manager";
import { explain } from "@/services/requests/explanations";
import { post } from "@/services/requests/sync";
import { accountFields, dataModel } from "@/services/session/data_model";
import { whenSessionEnds } from "@/services/session/lifetime";
import { loginRecord } from "@/services/session/login_record";
import type { HubAccount, NumericHubAccount } from "@/wire/reply";
import { buildEulaContent, type EulaContent } from "./eula_content";

let eulaSection: EulaContent | undefined;

whenSessionEnds(() => {
  eulaSection = undefined;
});

/** The terms of use, as they were loaded last. */
export const getEulaSection = () => eulaSection;

/** Loads the terms. Resolves to whether there is something to show. */
export async function getEula(bySerial = false): Promise<boolean> {
  const body = bySerial
    ? { panelData: { panelSerial: ftrManager.getSerial() } }
    : { userData: numericHubAccount() };
  const outcome = await post("Panels/GetEula", body);
  if (outcome.kind !== "reply") return false;
  const content = buildEulaContent(outcome.reply.eulaSections);
  // When a reply yields no content, the terms loaded earlier stay in place, so callers must go by
  // the returned value and not by what getEulaSection still holds.
  if (content) eulaSection = content;
  else {
    const message = getText(["errors", "Unknown"]);
    explain(outcome, { title: getText("popupErrorTitle"), message });
  }
  return Boolean(content);
}

export const sendEulaEmail = () => post("Users/SendEulaEmail", numericHubAccount());
export const acceptEula = () => post("Users/AcceptEula", hubAccount());

/** The account of the session, or during a login the account that is logging in. */
function hubAccount(): HubAccount {
  const account = accountFields();
  const panelId = dataModel.session.get("panelId") ?? loginRecord.getPanelId() ?? "";
  // User name and password are taken together from one source, chosen by the session's password.
  // The panel id above is chosen separately.
  return { ...(account.password ? account : loginRecord.getAccount()), panelId };
}

function numericHubAccount(): NumericHubAccount {
  const { panelId, ...account } = hubAccount();
  return { ...account, panelId: Number(panelId) };
}
