/*
 * Shows the latest system state, panel state and repeater states in one table, and has a button
 * that pauses polling. Each update of the system state renders the screen, and rendering first
 * brings the remembered repeaters up to date from `dataHandler`. The columns aren't fixed: they
 * follow from the fields that the rows happen to have. A pause lasts at most as long as the
 * screen, since removing it resumes polling.
 */
import { html } from "lit-html";
import { View, type ViewOptions } from "@/base/view";
import { codes } from "@/codes";
import { button } from "@/common/templates";
import { appState } from "@/services/navigation/app_state";
import { dataHandler } from "@/services/polling/data_handler";
import { pollingRecord } from "@/services/polling/polling_record";
import { forHub } from "@/services/session/lifetime";
import { loginService } from "@/services/session/login_service";
import type { DeviceRecord } from "@/wire/devices";

type Row = Record<string, unknown>;

/**
 * Limits the rows shown; the map itself may hold more.
 */
const maxRepeaters = 2;

/** The repeaters by their `PkId`. They are kept here, since most replies don't contain them. */
const repeaters = forHub(new Map<string, DeviceRecord>());

/**
 * Deletions come first, so a repeater that is both deleted and reported in one reply stays.
 * Setting a known key keeps its place in the map, so rows don't change their order. The ids become
 * strings, so that 9 and "9" mean the same repeater.
 */
function followRepeaters(): void {
  for (const { PkId } of dataHandler.deleteDevices) repeaters.delete(String(PkId));
  for (const device of dataHandler.stateDevices) {
    if (device.Type === codes.deviceTypes.SmartRepeater) repeaters.set(String(device.PkId), device);
  }
}

/** For developers: shows what the last poll returned about the hub, and can pause polling. */
export default class DebugScreen extends View {
  /**
   * Whether this screen has paused polling, which also decides the button's text and icon.
   */
  #isPaused = false;

  constructor(options?: ViewOptions) {
    super(options);
    // `SystemState` is the one event listened to; the other rows are refreshed along with it.
    this.subscribe("DataHandler:pollingUpdated:SystemState", () => this.render());
  }

  override className(): string {
    return "stack";
  }

  /** Resumes polling, since every other screen needs it. */
  override onRemove(): void {
    // Does nothing if polling wasn't paused here, or if something else has started it again
    // meanwhile.
    if (this.#isPaused && !appState.isPollingActive()) this.#resumePolling();
  }

  #togglePolling(): void {
    this.#isPaused = !this.#isPaused;
    if (this.#isPaused) appState.stopPolling();
    else this.#resumePolling();
    this.render();
  }

  /** Starts polling with a new reply, since the last one is outdated after the pause. */
  #resumePolling(): void {
    void loginService.createFetchListener();
  }

  /**
   * `name` comes first in each row, because `template` takes the first column for the row headers
   * and skips it among the cells.
   */
  #rows(): Row[] {
    followRepeaters();
    return [
      { name: "system state", ...dataHandler.systemState },
      { name: "panel state", ...dataHandler.panelState },
      ...[...repeaters.values()]
        .slice(0, maxRepeaters)
        .map((device) => ({ name: device.Name, ...device.panelState })),
    ];
  }

  override template() {
    const rows = this.#rows();
    // A set keeps the order in which fields first appear: rows with the fields `name, DeviceName`
    // and `name, ArmType` give the columns `name`, `DeviceName`, `ArmType`.
    const columns = [...new Set(rows.flatMap(Object.keys))];
    return html`${button(this.#isPaused ? "Resume" : "Pause", {
      icon: this.#isPaused ? "play" : "pause",
      kind: "secondary",
      class: "stopPolling",
      onTap: () => this.#togglePolling(),
    })}
      <div class="muted">
        <p>Render time: ${new Date().toLocaleString()}</p>
        <p>Polling last update time: ${pollingRecord.getLastUpdateTime()}</p>
      </div>
      <div class="state-table" tabindex="0">
        <table>
          <thead>
            <tr>${columns.map((name) => html`<th scope="col">${name}</th>`)}</tr>
          </thead>
          <tbody>
            ${rows.map(
              ({ name, ...state }) => html`<tr>
                <th scope="row">${name}</th>
                ${columns.slice(1).map((field) => html`<td>${asText(state[field])}</td>`)}
              </tr>`,
            )}
          </tbody>
        </table>
      </div>`;
  }
}

/**
 * Missing values give an empty cell, but 0 and `false` are shown, as they are real states. Objects
 * become JSON, since `String` would give "[object Object]".
 */
function asText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}
