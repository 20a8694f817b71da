import { openWebPage } from "@/platform/web_page";
import { reportAction } from "@/services/phone/analytics";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { whileInFront } from "@/services/popups/in_front";
import { post } from "@/services/requests/sync";
import { accountFields } from "@/services/session/data_model";

const activityApi = "ORX.Activity.API/api/";

/** Characters that would cut the token short within the address. */
const separators = /[&#\s]/g;

export const showIFTTT = () =>
  Boolean(runtimeService.get("IFTTTUrl")) && panelServicePackage.isActionAllowed("ManageIFTTT");

/**
 * Opens the web page with the user's applets, already logged in, unless they have left meanwhile.
 * Resolves to false if the login failed.
 */
export async function openApplets(): Promise<boolean> {
  const isInFront = whileInFront();
  const outcome = await post("ifttt/login", accountFields(), {
    api: activityApi,
    spinner: true,
    // A successful reply may have no code, and the caller shows the message for a lost one.
    doNotThrowErrorIn: [undefined],
  });
  if (outcome.kind === "outdated" || outcome.kind === "duplicate") return true;
  if (outcome.kind === "failure") return false;
  reportAction("smartHome_openIFTTTUrl");
  const { Response, access_token: token } = outcome.reply;
  if (Response || (Response === undefined && token === undefined)) return false;
  if (!(await isInFront())) return true;
  const text = (token ?? "").replace(separators, encodeURIComponent);
  openWebPage(`${runtimeService.get("IFTTTUrl")}&accessToken=${text}`);
  return true;
}
