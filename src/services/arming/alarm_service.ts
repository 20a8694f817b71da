import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { updateAgent } from "@/services/polling/update_agent";
import type { OpenPopup } from "@/services/popups/popup_entry";
import { popupManager } from "@/services/popups/popup_manager";
import { pushHandler } from "@/services/push/push_handler";
import { whenHubEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import type { SystemState } from "@/wire/hubs";

export type Alarm = Partial<Pick<SystemState, "AlarmState" | "AlarmStateTime" | "DeviceName">>;

/** These come and go by themselves, or are the alarm. */
const passing = ["alarm", "spinner", "loading"];

/** Shows an alarm to users who don't see the dashboard, which has it anyway. */
class AlarmService extends Vent {
  /** The alarm state that was handled last. */
  model: number | undefined;
  #popup: OpenPopup | undefined;

  start(): void {
    PubSubService.subscribe("PanelsSynchronizationService:UpdateAlarm", ({ systemState }) => {
      this.handleAlarm(systemState, codes.alarms.none, false);
      popupManager.bringBack();
    });
    window.addEventListener("hashchange", () => {
      if (location.hash !== "#dashboard") popupManager.bringBack();
      else if (this.model) popupManager.putOff();
    });
    // Who comes back to the app must hear of an alarm that lasts.
    this.listenTo(updateAgent.agentModel, "change:firstPolling", (_agent, isPolling) => {
      if (!isPolling) this.model = undefined;
    });
    // The next hub's alarm is another one, however alike.
    whenHubEnds(() => {
      this.model = undefined;
      this.closeAlarm();
    });
  }

  handleAlarm(state: Alarm, alarmState: number, showPopup: boolean): void {
    this.model = state.AlarmState;
    if (alarmState) {
      console.log("alarm_service: AlarmService activated");
      this.trigger("alarm:activated");
      pincodeService.callOffQuestion();
      if (!showPopup) {
        sessionState.callOffLogout();
        clearHome();
      }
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

  /** Wherever the user was about to go, now it is home. */
  viewAlarm(): void {
    sessionState.callOffLogout();
    pushHandler.callOffWay();
    popupManager.closeWork();
    // An alarm that is over ends no more, and nothing else would bring back what is put off.
    if (this.model !== codes.alarms.none) clearHome();
    this.closeAlarm();
    location.hash = "#dashboard";
  }
}

/** Nothing lies over the buttons that answer an alarm. Messages come after it; hints, another time. */
function clearHome(): void {
  popupManager.closePopup("dashboardTutorial");
  popupManager.closePopup("changeHub");
  popupManager.putOff();
}

export const alarmService = new AlarmService();
