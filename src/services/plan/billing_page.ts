import { fromHere } from "@/lib/screen_router";
import { openWebPage } from "@/platform/web_page";
import { panelSettings } from "@/services/hub/panel_settings";
import { isSafe } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { numericHubAccountFields } from "@/services/session/data_model";
import { userManager } from "@/services/users/user_manager";

const patience = 50_000;

/** Whether plans are paid for on a page of somebody else's. */
export const use3rdPartyBillingProcess = () => Boolean(panelSettings.getBillingParameters());

/** Tells that page who pays, and opens it. Without an answer it asks the user itself. */
export async function get3rdPartyBillingToken(): Promise<void> {
  const parameters = panelSettings.getBillingParameters();
  const user = userManager.getCurrentUser();
  if (!parameters || !user) return;
  const { saveDataUrl, saveDataApiKey: apiKey, redirectUrl } = parameters;
  const { isHere } = fromHere();
  const { userName: email, panelId } = numericHubAccountFields();
  const body = { apiKey, panelId, email, username: user.name, phone: user.phoneNumber };
  const token = await withSpinner(() => saveDetails(saveDataUrl, JSON.stringify(body)));
  if (!isHere()) return;
  const address =
    token === undefined ? redirectUrl : redirectUrl.replace("{token}", encodeURIComponent(token));
  openSafely(address);
}

async function saveDetails(url: string, body: string): Promise<string | undefined> {
  if (!isSafe(url)) return undefined;
  try {
    const response = await fetch(url, {
      method: "POST",
      // The page expects it so, although it gets JSON.
      headers: { "Content-Type": "application/x-www-form-urlencoded" },
      body,
      signal: AbortSignal.timeout(patience),
    });
    if (!response.ok) return undefined;
    const reply: { token?: unknown } | null = await response.json();
    return String(reply?.token ?? "");
  } catch {
    return undefined;
  }
}

/** Only over https or below the app's own address: servers and settings may name anything. */
function openSafely(address: string): void {
  const url = new URL(address, new URL("/", location.href));
  if (url.protocol === "https:" || url.origin === location.origin) openWebPage(url.href);
}
