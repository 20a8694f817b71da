import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { updateAgent } from "@/services/polling/update_agent";
import type { OpenPopup } from "@/services/popups/popup_entry";
import { popupManager } from "@/services/popups/popup_manager";
import { pushHandler } from "@/services/push/push_handler";
import { whenHubEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import type { SystemState } from "@/wire/hubs";
import { isArmed } from "./hub_command";

export type Alarm = Partial<Pick<SystemState, "AlarmState" | "AlarmStateTime" | "DeviceName">>;

/** Popups that don't hide the home screen for long: they close by themselves, or show the alarm. */
const passing = ["alarm", "spinner", "loading"];

/**
 * How long messages go on waiting after an alarm if the house is still armed, in milliseconds. They
 * mustn't cover "Disarm" just when the user taps it.
 */
const timeToDisarm = 5000;

/** Shows an alarm in a popup to users who don't see the home screen, which shows it anyway. */
class AlarmService extends Vent {
  /** The alarm state that was handled last. */
  model: number | undefined;
  #popup: OpenPopup | undefined;
  /** Runs while messages go on waiting in an armed house after an alarm. */
  #timer: ReturnType<typeof setTimeout> | undefined;

  start(): void {
    // Also comes with each change in a house without an alarm, where nothing waits.
    PubSubService.subscribe("PanelsSynchronizationService:UpdateAlarm", ({ systemState }) => {
      this.handleAlarm(systemState, codes.alarms.none, false);
      if (isArmed(systemState)) this.#timer ??= setTimeout(() => this.#bringBack(), timeToDisarm);
      else this.#bringBack();
    });
    // While the hub and all repeaters are lost, nobody can report the end of an alarm, and there is
    // no "Disarm" to cover.
    popupManager.showNewOnes(() => Boolean(panelsSynchronizationService.get("IsSystemOffline")));
    window.addEventListener("hashchange", () => {
      if (location.hash !== "#dashboard") popupManager.bringBack();
      else if (this.model) popupManager.putOff();
    });
    // Forgets the alarm state when polling stops, such as when the user leaves the app. An alarm
    // that lasts is then shown again after the return.
    this.listenTo(updateAgent.agentModel, "change:firstPolling", (_agent, isPolling) => {
      if (!isPolling) this.model = undefined;
    });
    // The next hub may have the same alarm state, which is a new alarm all the same.
    whenHubEnds(() => {
      this.#stopTimer();
      this.model = undefined;
      this.closeAlarm();
    });
  }

  /** Shows the messages that have waited. Then "alarm:over" tells others that they may open some. */
  #bringBack(): void {
    this.#stopTimer();
    popupManager.bringBack();
    this.trigger("alarm:over");
  }

  #stopTimer(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  handleAlarm(state: Alarm, alarmState: number, showPopup: boolean): void {
    this.model = state.AlarmState;
    if (alarmState) {
      this.#stopTimer();
      console.log("alarm_service: AlarmService activated");
      this.trigger("alarm:activated");
      pincodeService.callOffQuestion();
      // Otherwise the login screen would replace the alarm before the user has read it.
      sessionState.callOffLogout();
      if (!showPopup) clearHome();
    }
    const isHidden = alarmState
      ? popupManager.popupStack.some(({ name }) => !passing.includes(name))
      : popupManager.isPopupOpen("installationToolDashboard");
    if (!showPopup && !isHidden) return;
    this.#popup?.close();
    this.#popup = undefined;
    const hasPopup = Object.values<number>(codes.alarms).includes(alarmState);
    if (alarmState !== codes.alarms.none && hasPopup) this.#show(state);
  }

  #show({ AlarmState, AlarmStateTime, DeviceName }: Alarm): void {
    this.#popup = popupManager.openPopup(
      "alarm",
      () => this.viewAlarm(),
      () => this.closeAlarm(),
      {
        modelParams: { AlarmState, AlarmStateTime, DeviceName },
        container: document.querySelector("body > .alarm-container") ?? undefined,
      },
    );
    this.trigger("alarmPopup:open");
  }

  closeAlarm(): void {
    if (!this.#popup) return;
    this.#popup.close();
    this.#popup = undefined;
    this.trigger("alarmPopup:close");
  }

  /**
   * Shows the home screen, and cancels a logout or a tapped notification that would lead elsewhere.
   */
  viewAlarm(): void {
    sessionState.callOffLogout();
    pushHandler.cancelOpening();
    popupManager.closeWork();
    // If the alarm is over already, popups aren't held back, since its end can't bring them back
    // any more.
    if (this.model !== codes.alarms.none) clearHome();
    this.closeAlarm();
    location.hash = "#dashboard";
  }
}

/**
 * Clears the home screen, so that nothing covers the buttons that answer an alarm. Messages and
 * questions are shown again after the alarm, the tutorial on a later visit to the home screen.
 */
function clearHome(): void {
  popupManager.closePopup("dashboardTutorial");
  popupManager.closePopup("changeHub");
  popupManager.putOff();
}

export const alarmService = new AlarmService();
