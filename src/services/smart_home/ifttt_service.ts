import { openWebPage } from "@/platform/web_page";
import { reportAction } from "@/services/phone/analytics";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { post } from "@/services/requests/sync";
import { accountFields } from "@/services/session/data_model";

const activityApi = "ORX.Activity.API/api/";

/** Characters that would end the token or the address. */
const separators = /[&#\s]/g;

export const showIFTTT = () =>
  Boolean(runtimeService.get("IFTTTUrl")) && panelServicePackage.isActionAllowed("ManageIFTTT");

/** Opens the page of the user's applets, logged in. Gives false when the server doesn't let us. */
export async function openApplets(): Promise<boolean> {
  const outcome = await post("ifttt/login", accountFields(), {
    api: activityApi,
    spinner: true,
    // A good reply may come without a code, and a lost one is told by the caller.
    doNotThrowErrorIn: [undefined],
  });
  if (outcome.kind === "outdated" || outcome.kind === "duplicate") return true;
  if (outcome.kind === "failure") return false;
  reportAction("smartHome_openIFTTTUrl");
  const { Response, access_token: token } = outcome.reply;
  if (Response || (Response === undefined && token === undefined)) return false;
  const text = (token ?? "").replace(separators, encodeURIComponent);
  openWebPage(`${runtimeService.get("IFTTTUrl")}&accessToken=${text}`);
  return true;
}
