/*
 * Tracks the hub's alarm state and keeps at most one alarm popup open. `handleAlarm` records the
 * state and replaces the popup; `closeAlarm` takes it away, whether the user closes it, goes to
 * the dashboard or changes hubs. "alarmPopup:open" and "alarmPopup:close" tell listeners about it.
 */
import { PubSubService } from "../base/bus";
import { Vent } from "../base/vent";
import type { SystemState } from "../wire/hubs";
import { codes } from "./codes";
import { type OpenPopup, popupManager } from "./popup_manager";

export type Alarm = Partial<Pick<SystemState, "AlarmState" | "AlarmStateTime" | "DeviceName">>;

/** Shows an alarm to users who aren't on the dashboard, which has it anyway. */
class AlarmService extends Vent {
  /** The alarm state that was handled last. */
  model: number | undefined;
  #popup: OpenPopup | undefined;

  start(): void {
    PubSubService.subscribe("PanelsSynchronizationService:UpdateAlarm", ({ systemState }) =>
      this.handleAlarm(systemState, codes.alarms.none, false),
    );
    // The next hub's alarm is another one, however alike.
    PubSubService.subscribe("resetModelData", () => {
      this.model = undefined;
      this.closeAlarm();
    });
  }

  handleAlarm(state: Alarm, alarmState: number, showPopup: boolean): void {
    // Recorded before the early return, so the state is up to date even when no popup is touched.
    this.model = state.AlarmState;
    // The installation tool hides the dashboard.
    if (!showPopup && !popupManager.isPopupOpen("installationToolDashboard")) return;
    // Closes the old popup without `closeAlarm`, so replacing it doesn't trigger
    // "alarmPopup:close".
    this.#popup?.close();
    this.#popup = undefined;
    // A code that isn't listed in `codes.alarms` opens nothing, though the old popup is closed by
    // then.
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
    // Makes a second call harmless: the event is triggered once for each popup.
    if (!this.#popup) return;
    this.#popup.close();
    this.#popup = undefined;
    this.trigger("alarmPopup:close");
  }

  viewAlarm(): void {
    popupManager.closePopup("installationToolDashboard");
    this.closeAlarm();
    location.hash = "#dashboard";
  }
}

export const alarmService = new AlarmService();
