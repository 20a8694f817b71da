import { getParameterByName } from "@/lib/util";
import { clearWebViewCaches } from "@/platform/app_cache";
import { isNative } from "@/platform/shell";
import { runtimeService } from "@/services/phone/runtime_service";

/** The server can be changed only if the page's address has this parameter. */
export const changeDnsEnabled = () => getParameterByName("showChangeDnsLink") === "true";

/** Replaces the app by the page where the user chooses another server. */
export async function openChangeServerPage(): Promise<void> {
  await clearWebViewCaches();
  const address = changeServerAddress();
  console.log(`Navigating to: ${address}`);
  location.href = address;
}

function changeServerAddress(): string {
  const server = (runtimeService.get("changeDnsServerUrl") ?? "").replace(/\/?$/, "/");
  const version = runtimeService.get("versionChangeDns");
  const assets = isNative() ? runtimeService.get("versionNativeContainer") : "desktop";
  return [
    server,
    version && `${version}/`,
    "index.html?autoRedirect=false",
    assets && `&assetsFolderVersion=${assets}`,
  ]
    .filter(Boolean)
    .join("");
}
