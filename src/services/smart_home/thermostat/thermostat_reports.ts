import type { ThermostatData } from "./thermostat_actions";

/** How long a thermostat may take to report all that was requested, in milliseconds. */
const reportTime = 30_000;

/** Tells what somebody else has set on a thermostat from its answers to this phone's requests. */
export class ThermostatReports {
  #reported: ThermostatData;
  /** What was requested lately. The thermostat may report it value by value. */
  readonly #requests = new Set<ThermostatData>();
  #requestsEndAt = 0;

  constructor(reported: ThermostatData) {
    this.#reported = reported;
  }

  /**
   * Takes what the thermostat reports now, and the request that is under way. Returns whether
   * somebody else has set the thermostat since the last call.
   */
  take(reported: ThermostatData, pending: ThermostatData | undefined): boolean {
    const before = this.#reported;
    this.#reported = reported;
    if (Date.now() > this.#requestsEndAt) this.#requests.clear();
    if (pending) {
      this.#requests.add(pending);
      this.#requestsEndAt = Date.now() + reportTime;
    }
    const isForeign = (name: "mode" | "fan" | "setPoint") =>
      reported[name] !== before[name] &&
      ![...this.#requests].some((request) => request[name] === reported[name]);
    // A new mode may bring a set point of its own.
    const hasNewMode = reported.mode !== before.mode;
    return isForeign("mode") || isForeign("fan") || (!hasNewMode && isForeign("setPoint"));
  }
}
