import { isEqual } from "underscore";
import { acceptButtons, classIcon } from "@/common/templates";
import { thermostatPanel } from "@/common/thermostat_panel";
import { texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Wish } from "@/services/hub/wish";
import { navigationState } from "@/services/navigation/navigation_state";
import { reportAction } from "@/services/phone/analytics";
import { updateAgent } from "@/services/polling/update_agent";
import { withSpinner } from "@/services/requests/waits";
import { isThermostatDataValid } from "@/services/smart_home/thermostat/infrared_extender";
import type { ThermostatData } from "@/services/smart_home/thermostat/thermostat_actions";
import { ThermostatControl } from "@/services/smart_home/thermostat/thermostat_control";
import { ThermostatReports } from "@/services/smart_home/thermostat/thermostat_reports";
import { ControlScreen } from "./control_screen";
import { leaveWhenDevicesGo } from "./deletions";
import { heating } from "./device_controls";
import { isUpToDate } from "./device_state";

/** How old an "Apply" may be when it is sent, in milliseconds. */
const longestWait = 60_000;

/**
 * The page whose "Apply" waits for the first poll after a pause, by the thermostat's wish. The user
 * may leave the page meanwhile.
 */
const applying = new WeakMap<Wish<ThermostatData>, HeatingControl>();

/**
 * Sets a thermostat or an air conditioner. The switch works at once, everything else with "Apply".
 */
export default class HeatingControl extends ControlScreen<ThermostatData> {
  override control = () => heating;
  readonly #choice = new ThermostatControl(this.device);
  readonly #reports = new ThermostatReports(this.#choice.data);
  /** Whether the user has made a choice. Polls replace it only if somebody else has set the device. */
  #isEdited = false;

  override onShow(): void {
    leaveWhenDevicesGo(this);
    navigationState.guardScreen(this, {
      isNeeded: () => this.#isChanged && applying.get(this.wish) !== this,
    });
  }

  /** Whether there is something to apply. */
  get #isChanged(): boolean {
    return this.#isEdited && !isEqual(this.#choice.data, this.wish.shown);
  }

  override content() {
    const { device } = this;
    const choice = this.#choice;
    const reported = new ThermostatControl(device);
    const { pending } = this.wish;
    this.#follow(reported);
    const isOwnChoice = this.#isEdited;
    return [
      this.picture({
        state: reported.isOff ? texts.off : reported.sensorText || reported.modeText,
        picture: classIcon(reported.modeIconClass),
        isActive: !reported.isOff,
        awaited: this.awaited((data) => this.#tellChanges(reported, data)),
        note: reported.isOff || !reported.sensorText ? undefined : reported.modeText,
      }),
      thermostatPanel(choice, {
        isOutdated: !isUpToDate(device),
        isSwitching: pending !== undefined && choice.isOff !== reported.isOff,
        changed: () => {
          this.#isEdited = true;
          this.render();
        },
        switched: () => {
          const { seen, shown } = this.wish;
          if (isOwnChoice || seen?.mode === shown?.mode) {
            this.#apply();
            reportAction("smartHome_toggleThermostat");
          } else {
            // The tap may be meant for what the switch showed before, so the switch goes back.
            this.#isEdited = false;
            this.render();
          }
        },
      }),
      acceptButtons(texts.apply, {
        cancel: () => {
          location.hash = "#zwaves";
        },
        accept: () => void this.#accept(),
        isDisabled: choice.isOff,
        isQuiet: !this.#isChanged,
      }),
    ];
  }

  /** Describes the requested changes that the device hasn't reported yet. */
  #tellChanges(reported: ThermostatControl, data: ThermostatData): string {
    const wanted = new ThermostatControl(this.device);
    wanted.fill(this.device, data);
    if (wanted.isOff) return texts.turnOff;
    const { fan, fanText, modeText, setPoint } = wanted;
    return [
      modeText !== reported.modeText && modeText,
      fan !== reported.fan && fanText,
      setPoint !== undefined && setPoint !== reported.setPoint && `${texts.setTo} ${setPoint}°`,
    ]
      .filter(Boolean)
      .join(" · ");
  }

  /** Drops the user's choices if somebody else has set the thermostat. */
  #follow(reported: ThermostatControl): void {
    const { pending } = this.wish;
    if (this.#reports.take(reported, pending)) this.#isEdited = false;
    if (!this.#isEdited) this.#choice.fill(this.device, pending);
  }

  async #accept(): Promise<void> {
    const { wish } = this;
    const { id } = this.device;
    const wasEdited = this.#isEdited;
    const tappedAt = Date.now();
    // After a pause, only the next poll shows whether somebody else has set the thermostat.
    if (updateAgent.isBehind()) {
      applying.set(wish, this);
      const isReady = await withSpinner(() => updateAgent.catchUp());
      // The user may have left, come back and set the thermostat anew.
      if (applying.get(wish) !== this) return;
      applying.delete(wish);
      // If the phone was put away meanwhile, hours may have passed.
      const isTooLate = Date.now() - tappedAt > longestWait;
      if (!isReady || isTooLate || !devicesManager.getDeviceByPkId(id)) return;
    }
    this.#follow(new ThermostatControl(this.device));
    if (this.#isEdited === wasEdited) this.#apply();
  }

  #apply(): void {
    const { data } = this.#choice;
    // A command that the device hasn't learned stays chosen, so that "Mode" leads on from it to one
    // that it has.
    if (!isThermostatDataValid(this.device, data)) return;
    this.#isEdited = false;
    applying.delete(this.wish);
    void this.wish.ask(data);
  }
}
