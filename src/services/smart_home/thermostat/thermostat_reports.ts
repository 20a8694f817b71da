import type { ThermostatData } from "./thermostat_actions";
import type { ThermostatControl } from "./thermostat_control";

/** How long a thermostat may take to report all that was requested, in milliseconds. */
const reportTime = 30_000;

/** Tells what somebody else has set on a thermostat from its answers to this phone's requests. */
export class ThermostatReports {
  #reported: ThermostatData;
  /** What was requested lately. The thermostat may report it value by value. */
  readonly #requests = new Set<ThermostatData>();
  #requestsEndAt = 0;
  /** Until when the next set point may be the one that belongs to a new mode. */
  #setPointDueUntil = 0;

  constructor(reported: ThermostatData) {
    this.#reported = reported;
  }

  /**
   * Takes what the thermostat reports now, and the request that is under way. Returns whether
   * somebody else has set the thermostat since the last call.
   */
  take(thermostat: ThermostatControl, pending: ThermostatData | undefined): boolean {
    const before = this.#reported;
    const reported = thermostat.data;
    const now = Date.now();
    this.#reported = reported;
    if (pending) {
      this.#requests.add(pending);
      this.#requestsEndAt = now + reportTime;
    }
    const answers = Array.from(this.#requests, (request) => thermostat.getAnswer(request));
    // Only now, since the answer may have come during a long pause.
    if (now > this.#requestsEndAt) this.#requests.clear();
    const isNew = (name: keyof ThermostatData) => reported[name] !== before[name];
    const isForeign = (name: "mode" | "fan" | "setPoint") =>
      isNew(name) && !answers.some((answer) => answer[name] === reported[name]);
    // A new mode may bring a set point of its own, in the same report or in the next one.
    const isOfNewMode = isNew("mode") || now < this.#setPointDueUntil;
    if (isNew("setPoint") || isNew("setPointType")) this.#setPointDueUntil = 0;
    if (isNew("mode") && !isNew("setPointType")) this.#setPointDueUntil = now + reportTime;
    return isForeign("mode") || isForeign("fan") || (!isOfNewMode && isForeign("setPoint"));
  }
}
