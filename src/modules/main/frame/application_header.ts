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
    /** The dashboard counts down until the house is armed, and has the page for itself. */
    fadeoutDelayArming: undefined;
    fadeinDelayArming: undefined;
  }
}

/** On a good line the new list of hubs is there by then. */
const choiceDelay = 100;

/** The bar above a screen: menu or back, the title, and one thing on the right. */
export class ApplicationHeader extends View<ViewOptions & { title: string }> {
  override viewModel = new Backbone.Model<{ isAway: boolean }>({ isAway: false });
  /** The one on show. */
  #screen: Look = { title: () => this.options.title, toplevel: true };
  /** The screen's own. */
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
    const { title, toplevel } = this.#screen;
    return html`${headerBar({
      // What it names may have another name by now.
      title: typeof title === "function" ? (title() ?? "") : getText(title),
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

  /** The first that applies. */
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

  /** Opens the choice with the hubs that are known. It follows the list, which is loaded anew. */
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
    // A screen that goes late doesn't take the next one's button with it.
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
    // The title may name a device or the hub, and the alerts are counted from them all.
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
    this.listenTo(panelSettings, "change panelNameChange", this.renderSoon);
    for (const source of [userManager, hubState, panelServicePackage]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    this.subscribe("UpdateAgent:changePackageOffering", () => this.renderSoon());
    this.listenTo(hubsService, "sync", this.renderSoon);
  }

  /** Another screen is on show. */
  changeTitle(screen: Look): void {
    this.#screen = screen;
    if (this.#isOnDashboard()) this.#ctxButton = undefined;
    // Nobody tells the end of a count-down that the user has left.
    else this.viewModel.set({ isAway: false });
    this.renderSoon();
  }
}
