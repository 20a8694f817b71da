import { openWebPage } from "@/platform/web_page";
import { panelSettings } from "@/services/hub/panel_settings";
import { whileInFront } from "@/services/popups/in_front";
import { isSafe } from "@/services/requests/sync";
import { withSpinner } from "@/services/requests/waits";
import { numericHubAccountFields } from "@/services/session/data_model";
import { userManager } from "@/services/users/user_manager";

const patience = 50_000;

/** Whether plans are paid for on the web page of another company. */
export const use3rdPartyBillingProcess = () => Boolean(panelSettings.getBillingParameters());

/**
 * Sends the user's details to the server of the billing company, and opens its web page. If the
 * server doesn't answer, the page asks for the details itself.
 */
export async function get3rdPartyBillingToken(): Promise<void> {
  const parameters = panelSettings.getBillingParameters();
  const user = userManager.getCurrentUser();
  if (!parameters || !user) return;
  const { saveDataUrl, saveDataApiKey: apiKey, redirectUrl } = parameters;
  const isInFront = whileInFront();
  const { userName: email, panelId } = numericHubAccountFields();
  const body = { apiKey, panelId, email, username: user.name, phone: user.phoneNumber };
  const token = await withSpinner(() => saveDetails(saveDataUrl, JSON.stringify(body)));
  if (!(await isInFront())) return;
  const address =
    token === undefined ? redirectUrl : redirectUrl.replace("{token}", encodeURIComponent(token));
  openSafely(address);
}

async function saveDetails(url: string, body: string): Promise<string | undefined> {
  if (!isSafe(url)) return undefined;
  try {
    const response = await fetch(url, {
      method: "POST",
      // The server requires this type, although the body is JSON.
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

/**
 * Opens a page, but only over https or from the app's own server: the address comes from the hub's
 * settings, which may contain anything.
 */
function openSafely(address: string): void {
  const url = new URL(address, new URL("/", location.href));
  if (url.protocol === "https:" || url.origin === location.origin) openWebPage(url.href);
}
