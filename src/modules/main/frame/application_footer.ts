import Backbone from "backbone";
import { html } from "lit-html";
import { View } from "@/base/view";
import { button, renewed, type Tab, tabBar } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { findArmMark } from "@/modules/main/arming/arm_state_icon";
import { armingService } from "@/services/arming/arming_service";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { updateAgent } from "@/services/polling/update_agent";

interface FooterState {
  section?: string;
  /** Whether the home screen counts down until the house is armed. */
  isCounting?: boolean;
}

/**
 * The bar below a screen. Away from the home screen, its middle tab shows the state of the house.
 */
export class ApplicationFooter extends View {
  override viewModel = new Backbone.Model<FooterState>();

  constructor() {
    super();
    this.listenTo(panelsSynchronizationService, "change", this.renderSoon);
    this.listenTo(armingService, "change", this.renderSoon);
    this.listenTo(updateAgent.agentModel, "change:firstPolling", this.renderSoon);
    this.subscribe("fadeoutDelayArming", () => {
      this.viewModel.set({ isCounting: location.hash.includes("dashboard") });
    });
    this.subscribe("fadeinDelayArming", () => this.viewModel.set({ isCounting: false }));
  }

  override template() {
    const { section, isCounting } = this.viewModel.attributes;
    if (isCounting) {
      const onTap = () => armingService.disarm();
      const underWay = armingService.isDisarming();
      return html`<div class="tab-bar is-rising">
        ${button(getText("cancel"), { kind: "secondary", wide: true, underWay, onTap })}
      </div>`;
    }
    if (section === "favorites") {
      return html`<div class="tab-bar is-rising">
        ${button(getText("popupClose"), { kind: "secondary", wide: true, href: "#dashboard" })}
      </div>`;
    }
    return html`${tabBar([
      this.#tab("#zwaves", { label: getText("mainFooterSmartHome"), icon: "smart-home" }),
      section === "dashboard"
        ? this.#tab("#favorites", { label: getText("mainFooterFavorites"), icon: "favorites" })
        : this.#tab("#dashboard", describeHouse()),
      this.#tab("#videos", { label: getText("mainFooterApplicationVideo"), icon: "video" }),
    ])}`;
  }

  #tab(href: string, look: Omit<Tab, "href">): Tab {
    const active = href === `#${this.viewModel.get("section")}`;
    return { ...look, href, active, onTap: (event) => this.#go(event, href) };
  }

  #go(event: Event, address: string): void {
    event.preventDefault();
    event.stopPropagation();
    // No question about unsaved changes: the user stays here and only reads that the plan lacks
    // this.
    if (address === "#videos" && panelServicePackage.isViewAllVideoTypesRestricted()) {
      displayFeaturesLimitationsMessage();
    } else navigationState.leaveFor(address);
  }

  activateSection(section: string): void {
    // The end of a countdown isn't published once the user has left the home screen.
    const isCounting = section === "dashboard" && this.viewModel.get("isCounting");
    this.viewModel.set({ section, isCounting });
  }
}

function describeHouse(): Omit<Tab, "href"> {
  // After a pause, the stored state is outdated until the first poll.
  const isCurrent = updateAgent.firstPollingReceived();
  const mark = isCurrent ? findArmMark(panelsSynchronizationService.attributes) : undefined;
  const label = getText("mainFooter");
  if (!mark) return { label, icon: "home", middle: "disarmed" };
  return {
    label: html`${label} <span class="visually-hidden">${renewed(mark.word)}</span>`,
    icon: mark.icon,
    middle: mark.shape,
  };
}
