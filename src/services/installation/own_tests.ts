import { updateAgent } from "@/services/polling/update_agent";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import type { Id, Reply } from "@/wire/reply";
import type { Body } from "@/wire/requests";
import { type Asked, askFor, isTested, judge, longestLag, type Standing } from "./standing";

type EndOfTest = Body<"Panels/DeviceInstallationCompleted">;

interface TestRequest {
  asked: Asked;
  isLost: boolean;
  end: EndOfTest;
}

/**
 * The signal tests that this phone has started or ended. If an answer got lost, later polls show
 * whether the test is on. If so, it is ended, since the hub doesn't guard the house during a test.
 */
export class OwnTests {
  /** The last request about each device. */
  readonly #requests = new Map<string, TestRequest>();
  readonly #find: (panelId: Id) => Standing;
  /** When this phone last asked a hub to end a test. Still counts after a logout or a hub switch. */
  #endedAt = 0;

  constructor(find: (panelId: Id) => Standing) {
    this.#find = find;
  }

  begin(test: Body<"Panels/SignalStrengthTest">): Promise<Outcome<Reply>> {
    const send = () => post("Panels/SignalStrengthTest", test, { spinner: true });
    const end = { ...test, includeInReport: false };
    return this.#isTestedElsewhere(end) ? send() : this.#ask(true, end, send);
  }

  async end(end: EndOfTest, doNotThrowError = false): Promise<Outcome<Reply>> {
    this.#endedAt = Date.now();
    const send = () => post("Panels/DeviceInstallationCompleted", end, { doNotThrowError });
    const outcome = await this.#ask(false, end, send);
    // The app doesn't let the user arm the hub until a poll shows that the test is over.
    if (isAccepted(outcome)) void updateAgent.requestUpdate();
    return outcome;
  }

  async #ask(
    isOn: boolean,
    end: EndOfTest,
    send: () => Promise<Outcome<Reply>>,
  ): Promise<Outcome<Reply>> {
    const device = String(end.deviceId);
    const before = this.#requests.get(device);
    const request = { asked: askFor(isOn, Date.now()), isLost: false, end };
    this.#requests.set(device, request);
    const outcome = await send();
    if (this.#requests.get(device) !== request) return outcome;
    const isTaken = isAccepted(outcome);
    // A hub that refuses to end the test may still be in it.
    if (outcome.kind === "failure" || !(isOn || isTaken)) request.isLost = true;
    // The hub may have refused the new test because an earlier one, whose answer got lost, is still
    // on.
    else if (before && !isTaken) this.#requests.set(device, before);
    else if (isOn) this.#requests.delete(device);
    return outcome;
  }

  /** Whether this phone has ended a test so recently that polls may still be about it. */
  hasJustEnded = () => Date.now() - this.#endedAt < longestLag;

  /** Called with each poll. Ends the tests that are still on after a lost answer. */
  followPoll(): void {
    for (const [device, { asked, isLost, end }] of this.#requests) {
      // If a test was to end, a poll that shows none may be older than the test.
      const isDue = isLost && (asked.isOn || Date.now() >= asked.until);
      const isOnNow = isDue ? judge(asked, this.#isShown(end), Date.now()) : undefined;
      if (isOnNow !== undefined) this.#requests.delete(device);
      if (isOnNow) void this.end(end, true);
    }
  }

  /** Ends all tests that may still be on, since no screen will do so. */
  endAll(): void {
    for (const { asked, isLost, end } of this.#requests.values()) {
      if (asked.isOn || isLost) void this.end(end, true);
    }
  }

  forget(device: Id): void {
    this.#requests.delete(String(device));
  }

  clear(): void {
    this.#requests.clear();
  }

  #isShown({ panelId, deviceId }: EndOfTest): boolean {
    return isTested(this.#find(panelId), deviceId);
  }

  /**
   * Whether another phone is testing the device. Polls may still show a test that this phone has
   * just ended, so its own tests don't count.
   */
  #isTestedElsewhere(end: EndOfTest): boolean {
    return !this.isOwn(end.deviceId) && this.#isShown(end);
  }

  /**
   * Whether a test of the device that polls still show may be one that this phone has ended, or ends
   * once more after a lost answer.
   */
  isOwn(device: Id | undefined): boolean {
    const own = this.#requests.get(String(device));
    return own !== undefined && (own.isLost || Date.now() < own.asked.until);
  }
}
