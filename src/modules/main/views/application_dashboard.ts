/*
 * Draws the home screen from what the services say at the moment of each render, keeping almost no
 * state of its own. The constructor ties changes in those services to renderSoon; a render then
 * has describeHome boil the data down to one HomeState, from which the figure, word, detail and
 * buttons follow. While a count-down runs, each render also sets the timer for the next one and
 * has the frame around the screen give way. The tutorial and the start-up popups are set off from
 * here as well.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "../../../base/bus";
import { openPopup } from "../../../base/vent";
import { View } from "../../../base/view";
import { armControls, armState, banner, button, icon, spinner } from "../../../common/templates";
import { getText } from "../../../i18n/manager";
import { getFormattedDateTimeByPattern } from "../../../lib/date_patterns";
import { appState } from "../../../services/app_state";
import { armingService } from "../../../services/arming_service";
import { codes } from "../../../services/codes";
import { devicesManager } from "../../../services/devices_manager";
import { loginService } from "../../../services/login_service";
import { panelServicePackage } from "../../../services/panel_service_package";
import { panelSettings } from "../../../services/panel_settings";
import { hubState } from "../../../services/panel_state";
import { panelsSynchronizationService } from "../../../services/panels_synchronization_service";
import { popupManager } from "../../../services/popup_manager";
import { generalService } from "../../../services/settings/general_service";
import { updateAgent } from "../../../services/update_agent";
import { describeControl, requestFastResponse } from "./dashboard/controls";
import { describeHome, type HomeState } from "./dashboard/home_state";
import { repeatersStrip } from "./dashboard/repeaters_strip";
import { handlePasswordPolicy, showPopupsOnStartup } from "./dashboard/start_up_popups";
import { temperatureButton } from "./dashboard/temperature_button";

/** The home screen: the state of the house, and what can be done about it. */
export default class ApplicationDashboard extends View {
  /**
   * What the frame was last told, not whether a count-down runs: that is asked of armingService in
   * each render.
   */
  #isCounting = false;

  constructor() {
    super();
    // The handlers take nothing from the event. Every render reads all the data afresh, so it
    // makes no difference which source changed or how many did.
    for (const source of [panelsSynchronizationService, devicesManager, panelSettings]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    this.listenTo(updateAgent.agentModel, "change:firstPolling", this.renderSoon);
    this.listenTo(armingService, "change", this.renderSoon);
    this.listenTo(panelServicePackage, "change", this.renderSoon);
    this.subscribe("PanelsSynchronizationService:UpdatedRepeatersData", () => this.renderSoon());
    this.subscribe("PanelState:FastResponseStateChanged", () => this.renderSoon());
    this.subscribe("general_service:updatePanelServiceMode", () => this.renderSoon());
    // This one only puts up a toast; the redraw hangs on FastResponseStateChanged above.
    this.subscribe("PanelState:FastResponseCalled", () =>
      PubSubService.publish("openToast", getText(["fastResponse", "toasts", "requestSent"])),
    );
    // Each render asks popupManager whether the repeater sample is to be drawn, so a redraw has to
    // follow once the flags are reset, or the sample would stay on the page.
    this.listenTo(popupManager, "unsetDashboardTutorialShown", () => {
      popupManager.setDashboardTutorialShown(false, false);
      this.renderSoon();
    });
    // onShow leaves these popups out when it opens the tutorial, so they get their turn here,
    // after it has closed.
    this.listenTo(popupManager, "dashboardTutorialClosed", showPopupsOnStartup);
    this.listenTo(loginService, "validateCredentialsCompleted", handlePasswordPolicy);
    // Without this, leaving the screen in the middle of a count-down would keep the header, menu
    // and footer out of use. When none is running, nothing is published.
    this.whenRemoved(() => this.#clearFrame(false));
  }

  override onShow(): void {
    // The tutorial and the start-up popups exclude each other here, so that they don't cover one
    // another. isRepeater is handed on and picks the steps that the tutorial shows.
    const { showTutorial, isRepeater } = popupManager.isDashboardTutorialShown();
    if (showTutorial || generalService.isSettingsDashboardTutorialShown()) {
      // The hints stand beside what they explain, so that has to be in its place.
      this.after(100, () =>
        openPopup("dashboardTutorial", undefined, undefined, { isRepeater, singleton: true }),
      );
    } else showPopupsOnStartup();
    handlePasswordPolicy();
  }

  override className(): string {
    return "home";
  }

  override template() {
    // What was so before the hub switch, or before the app slept, needn't be so now.
    if (appState.firstPollingReceived()) return this.#describeHouse();
    return html`<div class="centred"><div class="home-wait">${spinner(getText("loading"))}</div></div>`;
  }

  #describeHouse() {
    const countdown = armingService.getCountdown();
    const repeaters = panelsSynchronizationService.getRepeatersData();
    // A plan that restricts fast response yields undefined, the same as having no state to show,
    // so the hub's own state isn't even asked for then.
    const state = describeHome({
      system: panelsSynchronizationService.attributes,
      repeaters,
      isCounting: countdown !== undefined,
      fastResponse: panelServicePackage.isActionRestricted("AllowFastResponse")
        ? undefined
        : hubState.getFastResponseState(),
    });
    // Has to run in every render, with or without a count-down, because the first render after the
    // end is what brings the frame back.
    this.#clearFrame(Boolean(state.isCounting));
    const isInService = generalService.viewModel.get("panelServiceModeInfo")?.isServiceMode;
    return html`<div class="centred">
      ${repeatersStrip(repeaters, popupManager.isDashboardTutorialShown().isRepeater)}
      ${armState({
        state: state.figure,
        icon: state.icon,
        word: state.isUnderWay ? html`${getText(state.word)}${dots}` : getText(state.word),
        detail: this.#describeDetail(state),
        countdown: state.isCounting && countdown && this.#count(countdown),
      })}
      ${
        isInService && !state.isCounting
          ? banner(getText(["serviceMode", "serviceModeTitle"]), { tone: "warning" })
          : nothing
      }
      ${armControls(state.buttons.map(describeControl))}
    </div>`;
  }

  /**
   * The first case that applies wins: an alarm hides all the others, and a lost hub is named even
   * during a count-down. The temperature appears only when none of the three holds.
   */
  #describeDetail({ alarm, fastResponse, isHubLost, isCounting }: HomeState) {
    if (alarm) {
      const { dateAndTimeWithHyphen } = codes.dateTimePatternTypes;
      return html`<div>${alarm.device}</div>
        <div>
          ${alarm.time ? getFormattedDateTimeByPattern(alarm.time, dateAndTimeWithHyphen) : nothing}
        </div>
        ${fastResponse ? describeFastResponse(fastResponse) : nothing}`;
    }
    if (isHubLost) return getText("panelOfflineText");
    return isCounting ? undefined : temperatureButton();
  }

  #count({ endsAt, seconds }: { endsAt: number; seconds: number }) {
    // With 12,300 ms left this shows 13 and renders again after 300 ms. Then 12,000 ms are left:
    // it shows 12, and as the remainder is 0 the wait becomes a full 1000 ms instead of none at
    // all. Aligning to whole seconds this way keeps late timers from adding up. Once the end is
    // reached no further timer is set, and the number stays at 0 until something else causes a
    // render.
    const left = endsAt - Date.now();
    if (left > 0) this.after(left % 1000 || 1000, () => this.renderSoon());
    return {
      left: Math.max(0, Math.ceil(left / 1000)),
      total: seconds,
      unit: getText("exitDelayPopupSec"),
    };
  }

  /** Header, menu and footer give way to the count-down. */
  #clearFrame(isCounting: boolean): void {
    // Renders come at least once a second during a count-down; only a real change may reach the
    // bus.
    if (isCounting === this.#isCounting) return;
    this.#isCounting = isCounting;
    PubSubService.publish(isCounting ? "fadeoutDelayArming" : "fadeinDelayArming");
    PubSubService.publish(
      isCounting ? "dashboard:delayArmingBlockMenu" : "dashboard:delayArmingEnableMenu",
    );
  }
}

/**
 * Hidden from screen readers, which would otherwise read out the dots after the word.
 */
const dots = html`<span class="dots" aria-hidden="true"><i>.</i><i>.</i><i>.</i></span>`;

/**
 * Once requested, the button gives way to plain text, so a second request can't be sent from here.
 */
function describeFastResponse(state: "offered" | "requested") {
  return state === "offered"
    ? button(getText(["fastResponse", "fastResponseButtonText"]), {
        class: "fast-response",
        kind: "secondary",
        onTap: requestFastResponse,
      })
    : html`<strong class="fast-response">
        ${icon("check")}${getText(["fastResponse", "unitRequestedMessage"])}
      </strong>`;
}
