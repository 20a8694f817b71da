/*
 * Draws the about screen from the runtime settings and draws it again whenever the app cache
 * reports something. Clicks that reach the root element lead to the home screen, so the links have
 * to keep theirs from bubbling up. The link to the terms either opens a fixed page or, after a
 * login, first fetches the terms and then changes the route.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { View, type ViewOptions } from "@/base/view";
import { iconButton, progressBar } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { openAppPage } from "@/lib/app_pages";
import { fromHere } from "@/lib/screen_router";
import { onlineService } from "@/services/hub/online_service";
import { appState } from "@/services/navigation/app_state";
import { appCache, type DownloadProgress } from "@/services/phone/app_cache";
import { runtimeService } from "@/services/phone/runtime_service";
import { withSpinner } from "@/services/requests/waits";
import { sessionState } from "@/services/session/session_state";
import { getEula } from "@/services/settings/terms";

/**
 * Shows the product, its versions and terms, and the progress while a new version is downloaded. A
 * tap beside the links goes to the home screen.
 */
export default class About extends View {
  /**
   * Undefined while no download is known to be running; the bar is then left out.
   */
  #percentage: number | undefined;

  constructor(options?: ViewOptions) {
    super(options);
    // Listens to all events, not just "progress", because any other one has to take the bar away.
    this.listenTo(appCache, "all", this.#followDownload);
    this.listenTo(appState, "app:backButton", this.#goBack);
  }

  override tagName(): string {
    return "main";
  }

  override className(): string {
    return "screen about";
  }

  override events() {
    return { click: this.#leave };
  }

  override template() {
    // `get` is called without its object from here on, so it must not depend on `this`.
    const { get } = runtimeService;
    const marketing = get("versionMarketing");
    const mobile = `${get("versionNativeContainer")} (${get("versionSvnRevision")}) - ${get("versionAssets")}`;
    // Only a real `true` shows the links; a missing setting or the text "true" shows the small
    // logo instead.
    const hasLinks = get("areAboutScreenLinksVisible") === true;
    return html`
      ${iconButton("close", getText("popupClose"))}
      <img src="/logo.svg" alt="" width="88" height="88" />
      <div>
        <h1>${get("productName")}<sup>${get("tradeMarkSign")}</sup></h1>
        <p>${get("poweredByQuorvalText")}</p>
      </div>
      ${this.#percentage === undefined ? nothing : downloadBar(this.#percentage)}
      <div>
        ${marketing ? html`<p>${getText("marketingVersion", { versionDescription: marketing })}</p>` : nothing}
        <p class="muted">${getText("mobileVersion", { versionDescription: mobile })}</p>
      </div>
      ${hasLinks ? this.#links() : html`<img src="/logo.svg" alt="" width="32" height="32" />`}
    `;
  }

  #links() {
    // Without `preventDefault` the link's own `href` would be followed, and without
    // `stopPropagation` the click would reach `#leave` and open the home screen as well.
    const pageLink = (target: string | undefined, label: string) => {
      const open = (event: Event) => {
        event.preventDefault();
        event.stopPropagation();
        openAppPage(target);
      };
      return html`<a href="#about" @click=${open}>${label}</a>`;
    };
    const showTerms = (event: Event) => {
      event.preventDefault();
      event.stopPropagation();
      void this.#showTerms();
    };
    return html`<nav>
      ${pageLink(runtimeService.get("aboutScreenLicensesLink"), getText("licensesLinkText"))}
      <a href="#eulaAndPrivacyNotice" @click=${showTerms}
        >${getText(["eulaAndPrivacy", "mainTitle"])}</a
      >
      ${pageLink(runtimeService.get("aboutScreenAboutLink"), getText("aboutLinkText"))}
    </nav>`;
  }

  async #showTerms(): Promise<void> {
    // Without a login the server's terms can't be loaded, so a fixed page is shown.
    if (!sessionState.alreadyLoggedIn()) {
      openAppPage(runtimeService.get("eula"));
      return;
    }
    // Taken before the wait, so that it belongs to the place where the user tapped, not to
    // wherever they are when the answer comes.
    const { goTo } = fromHere();
    if (await withSpinner(getEula)) goTo("#eulaAndPrivacyNotice");
  }

  #leave(): void {
    location.hash = "#dashboard";
  }

  #followDownload(event: string, progress?: DownloadProgress): void {
    // A total that is missing or 0 counts as no progress, which also avoids a division by zero.
    // With 1 of 8 loaded, the result is 13.
    this.#percentage =
      event === "progress" && progress?.total
        ? Math.round((progress.loaded / progress.total) * 100)
        : undefined;
    this.render();
  }

  #goBack(): void {
    // While the hub connection is offline, the back button does nothing on this screen.
    if (!onlineService.isOffline()) PubSubService.publish("routeBack");
  }
}

function downloadBar(percentage: number) {
  const text = getText(["appCache", "status", "DOWNLOADING"]);
  return progressBar(`${text} (${percentage}%)`, percentage);
}
