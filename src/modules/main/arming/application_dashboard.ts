import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { View } from "@/base/view";
import { banner, fitted, waiting } from "@/common/templates";
import { armControls, armState } from "@/common/templates/arm_state";
import { getText } from "@/i18n/manager";
import { openPopup, type PopupHandle } from "@/lib/popups";
import { alarmService } from "@/services/arming/alarm_service";
import { armingService } from "@/services/arming/arming_service";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { popupManager } from "@/services/popups/popup_manager";
import { serviceMode } from "@/services/service_mode/service_mode";
import { loginService } from "@/services/session/login_service";
import { isSettingsDashboardTutorialShown } from "@/services/settings/dashboard_tutorial";
import { alarmDetail } from "./alarm_detail";
import { describeControl, requestFastResponse } from "./controls";
import { describeHome, type HomeButton, type HomeState } from "./home_state";
import { repeatersStrip } from "./repeaters_strip";
import { announceAccessCode, handlePasswordPolicy, showPopupsOnStartup } from "./start_up_popups";
import { temperatureButton } from "./temperature_button";

/** The screen is drawn again when one of these changes. */
const sources = [
  panelsSynchronizationService,
  armingService,
  devicesManager,
  panelSettings,
  panelServicePackage,
  updateAgent.agentModel,
  serviceMode,
];
const topics = [
  "PanelsSynchronizationService:UpdatedRepeatersData",
  "PanelState:FastResponseStateChanged",
] as const;

/** The home screen: the state of the house, and what can be done about it. */
export default class ApplicationDashboard extends View {
  #isCounting = false;
  #buttons: readonly HomeButton[] = [];
  /** The buttons that were shown before the present ones. */
  #buttonsBefore: readonly HomeButton[] = [];
  #isReplacing = false;
  /** The open question whether to call a guard. */
  #guardQuestion: PopupHandle | undefined;

  constructor() {
    super();
    for (const source of sources) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    for (const topic of topics) this.subscribe(topic, () => this.renderSoon());
    this.subscribe("PanelState:FastResponseCalled", () =>
      PubSubService.publish("openToast", getText(["fastResponse", "toasts", "requestSent"])),
    );
    this.listenTo(popupManager, "unsetDashboardTutorialShown", () => {
      popupManager.setDashboardTutorialShown(false, false);
      this.renderSoon();
    });
    this.listenTo(popupManager, "dashboardTutorialClosed", () =>
      this.#withoutAlarm(() => showPopupsOnStartup(this)),
    );
    this.listenTo(loginService, "validateCredentialsCompleted", () =>
      this.#withoutAlarm(() => {
        announceAccessCode();
        handlePasswordPolicy();
      }),
    );
    this.whenRemoved(() => this.#clearFrame(false));
    this.whenRemoved(() => this.#guardQuestion?.close());
  }

  override onShow(): void {
    const show = () => this.#withoutAlarm(() => this.#showFirstPopups());
    // After a pause, the parts that the tutorial explains aren't there before the next poll.
    if (updateAgent.isBehind()) this.listenToOnce(pollingRecord.pollingModel, "sync", show);
    else show();
  }

  /**
   * Calls `run` at once, or after the alarm if there is one: messages and hints mustn't get in the
   * way of a user who answers an alarm.
   */
  #withoutAlarm(run: () => void): void {
    if (panelsSynchronizationService.isAlarmed()) {
      this.listenToOnce(alarmService, "alarm:over", () => this.#withoutAlarm(run));
    } else run();
  }

  #showFirstPopups(): void {
    const { showTutorial, isRepeater } = popupManager.isDashboardTutorialShown();
    if (!showTutorial && !isSettingsDashboardTutorialShown()) {
      showPopupsOnStartup(this);
      handlePasswordPolicy();
      return;
    }
    // The hints are placed beside the parts that they explain, which have to be in their place
    // first.
    this.after(100, () =>
      this.#withoutAlarm(() => {
        const tour = { isRepeater, singleton: true };
        const tutorial = openPopup("dashboardTutorial", undefined, undefined, tour);
        tutorial.whenGone(() => this.renderSoon());
        // The password reminder above it may lead to another screen. The next visit shows it again.
        this.whenRemoved(tutorial.close);
        // Draws the parts that are only shown during the tutorial, before it places its hints.
        this.render();
        handlePasswordPolicy();
      }),
    );
  }

  override className(): string {
    return "home";
  }

  /**
   * Closes the question about the guard as soon as its button is gone, since a guard costs money.
   */
  override onRender(): void {
    if (!this.find("button.fast-response")) this.#guardQuestion?.close();
  }

  override template() {
    const isCurrent = updateAgent.firstPollingReceived();
    // After a pause, "Disarm" takes the count-down's place until the first poll.
    const countdown = isCurrent ? armingService.getCountdown() : undefined;
    const repeaters = panelsSynchronizationService.getRepeatersData();
    const system = panelsSynchronizationService.attributes;
    const state = describeHome({
      system,
      repeaters,
      isCounting: countdown !== undefined,
      fastResponse: panelServicePackage.isActionRestricted("AllowFastResponse")
        ? undefined
        : hubState.getFastResponseState(),
    });
    if (state.isUnknown || !isCurrent) return this.#describeWaiting(state);
    this.#clearFrame(Boolean(state.isCounting));
    const isInService = serviceMode.isOn();
    return html`<div class="centred">
      ${
        isInService && !state.isCounting
          ? banner(getText(["serviceMode", "serviceModeTitle"]), { tone: "warning" })
          : nothing
      }
      ${repeatersStrip(repeaters, system, isOnTour() && popupManager.isDashboardTutorialShown().isRepeater)}
      ${armState({
        state: state.figure,
        icon: state.icon,
        isHubLost: state.isHubLost,
        word: state.isUnderWay ? fitted(getText(state.word), dots) : getText(state.word),
        detail: this.#describeDetail(state),
        countdown: state.isCounting && countdown && this.#count(countdown),
      })}
      ${this.#showControls(state.buttons)}
    </div>`;
  }

  /**
   * Shows no state of the house until the first poll has returned: after a hub switch or a pause of
   * the app, the last known state may be outdated. "Disarm" is there at once, since it must not
   * depend on a bad line.
   */
  #describeWaiting({ buttons }: HomeState) {
    this.#clearFrame(false);
    return html`<div class="centred">
      ${waiting()}
      ${this.#showControls(buttons.filter((button) => button === "disarm"))}
    </div>`;
  }

  #showControls(names: readonly HomeButton[]) {
    const before = this.#buttons;
    if (names.join() !== before.join()) {
      this.#isReplacing = before.length > 0 && names.length > 0;
      this.#buttonsBefore = before;
    }
    this.#buttons = names;
    const controls = names.map((name) => ({
      ...describeControl(name),
      // "Disarm" stays in the middle when other buttons appear beside it, and so takes a tap at
      // once.
      stood: name === "disarm" && this.#buttonsBefore.includes(name),
    }));
    return html`${armControls(controls, this.#isReplacing)}${tellUnderWay()}`;
  }

  #describeDetail({ alarm, fastResponse, isHubLost, isCounting }: HomeState) {
    if (alarm) {
      return alarmDetail(alarm, fastResponse, () => {
        this.#guardQuestion?.close();
        this.#guardQuestion = requestFastResponse();
      });
    }
    if (isHubLost) return getText("panelOfflineText");
    return isCounting ? undefined : temperatureButton();
  }

  #count({ endsAt, seconds }: { endsAt: number; seconds: number }) {
    const left = endsAt - Date.now();
    if (left > 0) this.after(left % 1000 || 1000, () => this.renderSoon());
    return {
      left: Math.max(0, Math.ceil(left / 1000)),
      total: seconds,
      unit: getText("exitDelayPopupSec"),
    };
  }

  /** Hides header and footer during the count-down, and keeps swipes from opening the menu. */
  #clearFrame(isCounting: boolean): void {
    if (isCounting === this.#isCounting) return;
    this.#isCounting = isCounting;
    PubSubService.publish(isCounting ? "fadeoutDelayArming" : "fadeinDelayArming");
    PubSubService.publish(
      isCounting ? "dashboard:delayArmingBlockMenu" : "dashboard:delayArmingEnableMenu",
    );
  }
}

/**
 * Whether the tutorial is open. The popup manager's note that it is due isn't enough, since it
 * stays when an alarm closes the tutorial.
 */
const isOnTour = () => popupManager.isPopupOpen("dashboardTutorial");

/**
 * Lets a screen reader say at once that a tap counts. Each command has a text of its own, so that
 * "Disarm" is also heard right after "Dismiss".
 */
function tellUnderWay() {
  const { isArming, isDisarming, isDismissing } = armingService;
  const commands = [isArming(), isDisarming(), isDismissing()];
  return html`<div class="visually-hidden" role="status" aria-atomic="false">
    ${commands.map((isUnderWay) => (isUnderWay ? html`<p>${getText("loading")}</p>` : nothing))}
  </div>`;
}

const dots = html`<span class="dots" aria-hidden="true"><i>.</i><i>.</i><i>.</i></span>`;
