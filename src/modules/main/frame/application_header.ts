import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { View, type ViewOptions } from "@/base/view";
import type { ContextButton } from "@/common/context_button";
import { type Content, headerBar, iconButton } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import { hubBattery } from "@/modules/main/devices/hub_battery";
import type { Look } from "@/modules/main/screen";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { appState } from "@/services/navigation/app_state";
import { reportAction } from "@/services/phone/analytics";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import { openDeviceSettings, openInfoCenter, refresh, sendClip } from "./header_actions";
import { countAlerts } from "./header_alerts";

declare module "@/base/bus" {
  interface Topics {
    /**
     * The home screen begins to count down until the house is armed. The header is hidden until the
     * countdown ends.
     */
    fadeoutDelayArming: undefined;
    fadeinDelayArming: undefined;
  }
}

/**
 * How long the choice of a hub waits for the new list, in milliseconds. That is enough on a good
 * connection.
 */
const choiceDelay = 100;

/**
 * Returns a screen's title. A title from a record is read again each time, since the device or the
 * hub may have been renamed.
 */
export const readTitle = ({ title }: Pick<Look, "title">): string =>
  typeof title === "function" ? (title() ?? "") : getText(title);

/**
 * The bar above a screen: the menu button or back arrow, the title, and the screen's own button.
 */
export class ApplicationHeader extends View<ViewOptions & { title: string }> {
  override viewModel = new Backbone.Model<{ isAway: boolean }>({ isAway: false });
  /** The present screen. */
  #screen: Look = { title: () => this.options.title, toplevel: true };
  /** The button that the present screen has put into the header. */
  #ctxButton: ContextButton | undefined;

  constructor(options: ViewOptions & { title: string }) {
    super(options);
    this.#followScreens();
    this.#followHub();
    this.subscribe("fadeoutDelayArming", () => {
      this.viewModel.set({ isAway: location.hash.includes("dashboard") });
    });
    this.subscribe("fadeinDelayArming", () => this.viewModel.set({ isAway: false }));
  }

  override events() {
    return { "click .header-title": () => this.#changePlace() };
  }

  override template() {
    const { toplevel } = this.#screen;
    return html`${headerBar({
      title: readTitle(this.#screen),
      start: toplevel
        ? iconButton("menu", "Menu", { class: "js-show-menu" })
        : iconButton("back", getText("back"), { class: "js-back-menu" }),
      titleButton: this.#isOnDashboard() && this.#canChangePlace() ? {} : undefined,
      end: this.#rightHand(),
    })}`;
  }

  override onRender(): void {
    const { isAway = false } = this.viewModel.attributes;
    this.el.classList.toggle("is-away", isAway);
    this.el.inert = isAway;
  }

  /** Returns what is shown on the right: the first of these things that applies. */
  #rightHand(): Content {
    const screen = this.#screen;
    const isOnDashboard = this.#isOnDashboard();
    if (this.#ctxButton && !isOnDashboard) return html`${this.#ctxButton.el}`;
    if (screen.reportbutton) {
      const onTap = () => installationToolService.sendInstallationReport("ServiceCenter");
      return iconButton("send", getText("send"), { onTap });
    }
    if (screen.reloadbutton) {
      return iconButton("refresh", getText("popupUpdate"), {
        onTap: () => refresh(screen.section),
      });
    }
    if (screen.sendemailbutton) {
      return html`<button type="button" class="btn-header" @click=${sendClip}>
        ${getText("send")}
      </button>`;
    }
    if (screen.settingsOf) {
      const onTap = () => void openDeviceSettings(screen.settingsOf);
      return iconButton("settings", getText("settingsTitle"), { onTap });
    }
    if (screen.gallerybutton) {
      const onTap = () => {
        location.hash = "#datepicker/0";
      };
      return iconButton("gallery", getText("gallery"), { onTap });
    }
    if (!isOnDashboard) return nothing;
    const alerts = { count: countAlerts(), onTap: openInfoCenter };
    return html`${hubBattery()}${iconButton("bell", getText("systemInformation"), alerts)}`;
  }

  #isOnDashboard = () => this.#screen.section === "dashboard";

  #canChangePlace = () =>
    hubsService.length > 1 &&
    panelServicePackage.isActionAllowed("AllowDisplayPlacesInApplication");

  /**
   * Opens the choice of a hub. The list is loaded again meanwhile, and the choice is updated if the
   * list comes later.
   */
  #changePlace(): void {
    if (!this.#isOnDashboard()) return;
    reportAction("dashboard_changePlace");
    void hubsService.recoverData();
    this.after(choiceDelay, () => {
      if (!this.#isOnDashboard() || !this.#canChangePlace()) return;
      openPopup("changeHub", undefined, undefined, {
        singleton: true,
        modelParams: { title: getText(["places", "selectPlace"]) },
      });
    });
  }

  #followScreens(): void {
    this.listenTo(appState, "ctxButton:show", (ctxButton: ContextButton) =>
      this.#showButton(ctxButton.render()),
    );
    // A screen may be removed after the next one has shown its button. The old screen must hide
    // only its own button.
    this.listenTo(appState, "ctxButton:hide", (which: string | { isShortcuts?: boolean }) => {
      const isMeant =
        typeof which === "object" ? which.isShortcuts : which === this.#ctxButton?.cid;
      if (isMeant) this.#showButton(undefined);
    });
  }

  #showButton(ctxButton: ContextButton | undefined): void {
    this.#ctxButton = ctxButton;
    this.renderSoon();
  }

  #followHub(): void {
    // The title may contain the name of a device or the hub, and the number of alerts depends on
    // all of these.
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
    this.listenTo(panelSettings, "change panelNameChange", this.renderSoon);
    for (const source of [userManager, hubState, panelServicePackage]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    this.subscribe("UpdateAgent:changePackageOffering", () => this.renderSoon());
    this.listenTo(hubsService, "sync", this.renderSoon);
  }

  /** Adapts the header to a new screen. */
  changeTitle(screen: Look): void {
    this.#screen = screen;
    if (this.#isOnDashboard()) this.#ctxButton = undefined;
    // The end of a countdown isn't published once the user has left the home screen.
    else this.viewModel.set({ isAway: false });
    this.renderSoon();
  }
}
