import type { EventsMixin } from "backbone";

import { EventBase } from "@/base/vent";

import { codes } from "@/codes";
import { openPopup, type PopupWithOptions } from "@/lib/popups";
import { onPause } from "@/platform/app_life";
import { keepScreenOn } from "@/platform/screen";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import {
  type CommandFailure,
  errorManager,
  type TransportFailure,
} from "@/services/requests/error_manager";
import type { Outcome } from "@/services/requests/sync";
import { type Account, accountFields } from "@/services/session/data_model";
import { beforeHubEnds } from "@/services/session/lifetime";

interface Answer {
  Response?: number;
  /** The command's id. Later messages of the hub refer to it. */
  Value?: unknown;
}

type Refusal = Extract<Outcome<Answer>, { kind: "reply" }>["reply"];

export type HubOutcome<Found> =
  | { kind: "done"; found: Found }
  /**
   * The server refused the request. If the error manager has a handler for the code, that has run
   * already.
   */
  | { kind: "refused"; code: number | undefined; reply: Refusal }
  /**
   * The hub reported that the command failed. The error manager has shown a message, which `explain`
   * replaces.
   */
  | { kind: "failed"; name: CommandFailure["name"]; failure: CommandFailure }
  /**
   * The request failed, and the request layer has shown a message. Or it wasn't sent, since it was
   * a duplicate.
   */
  | { kind: "lost"; failure?: TransportFailure }
  | { kind: "timeUp" }
  | { kind: "cancelled" }
  /**
   * The user has left the screen, the app or the hub, or has logged out. No message may be shown
   * any more. With `isPaused` it was the app, so the screen is still there when they come back.
   */
  | { kind: "left"; isPaused?: true };

export interface HubProcess<Found> {
  send(): Promise<Outcome<Answer>>;
  /**
   * Looks for the result in the polled data, such as a new device. It is called after each poll
   * that changed devices, even before the request has been answered.
   */
  find(): Found | undefined;
  /** A model whose changes may bring the result, too, if the result isn't about a device. */
  source?: EventsMixin;
  /** How long to wait after the request was sent, in milliseconds. */
  patience: number;
  /**
   * If set, the waiting time starts anew with this many milliseconds when the request is accepted.
   */
  patienceAfterReply?: number;
  /**
   * Whether the process goes on while the app is paused. The first poll after the return shows what
   * has happened. If the time is up by then and there is no result, the outcome is "left".
   */
  outlivesPause?: boolean;
  /** Whether a result that is found early counts only once the server has accepted the request. */
  needsReply?: boolean;
  /**
   * A popup that stays open from the reply to the end. Its button cancels the process, or only
   * closes the popup if `isNotice` is set.
   */
  popup?: PopupWithOptions & { isNotice?: boolean };
  /**
   * Called once, to tell the hub to stop, when the process ends without a result. With `late`, that
   * isn't when the time is up, but when the user leaves. The session may have ended by then, so use
   * the account that is passed, and read the hub's id before the process starts.
   */
  abort?(account: Account): unknown;
  /** The `removal` signal of the screen. */
  ended: AbortSignal;
  /** Called with a result that is found after the time was up, if the screen is still there. */
  late?(found: Found): void;
}

/**
 * The outcomes after which the hub is told to stop. "lost" is one of them: the hub may have
 * received the request although its answer got lost.
 */
const abandoned: readonly string[] = ["lost", "timeUp", "cancelled", "left"];

/**
 * Sends the hub a request whose result shows only in later polls, such as adding a device. Resolves
 * to exactly one outcome.
 */
export function runOnHub<Found>(process: HubProcess<Found>): Promise<HubOutcome<Found>> {
  const {
    send,
    find,
    source,
    patience,
    patienceAfterReply,
    outlivesPause,
    needsReply,
    popup,
    abort,
    ended,
    late,
  } = process;
  // The screen has been removed already, so nothing would stop what the hub starts.
  if (ended.aborted) return Promise.resolve({ kind: "left" });
  const account = accountFields();
  const listener = new EventBase();
  const failures: CommandFailure[] = [];
  let commandId: unknown;

  return new Promise((resolve) => {
    let isOver = false;
    let isTaken = false;
    let isGivenUp = false;
    let hasPaused = false;
    let foundBefore: Found | undefined;
    let closePopup: (() => void) | undefined;

    const stopListening = () => {
      listener.stopListening();
      for (const { remove } of subscriptions) remove();
      ended.removeEventListener("abort", endAsLeft);
    };
    const end = (outcome: HubOutcome<Found>) => {
      if (isOver && outcome.kind !== "left") return;
      // With `late`, the process goes on after the time is up, until a result comes or the screen
      // is left.
      const goesOn = !isOver && outcome.kind === "timeUp" && late !== undefined;
      isOver = true;
      clearTimeout(limit);
      closePopup?.();
      closePopup = undefined;
      if (!goesOn) {
        stopListening();
        isGivenUp = abandoned.includes(outcome.kind) && abort !== undefined;
        // The hub may still report a failure. Its message would say again that the time is up, or
        // tell of something that the user has given up.
        if (isGivenUp || outcome.kind === "timeUp") errorManager.forgetCommand(commandId);
        if (isGivenUp) abort?.(account);
      }
      resolve(outcome);
    };
    const endAsLeft = () => end({ kind: "left" });
    const checkForResult = () => {
      const found = find();
      if (found === undefined) {
        if (hasPaused) goOnAfterPause();
        return;
      }
      if (isOver) {
        stopListening();
        late?.(found);
      } else if (needsReply && !isTaken) foundBefore ??= found;
      else end({ kind: "done", found });
    };
    const checkForFailure = () => {
      const failure = failures.find((one) => one.commandId === commandId);
      if (failure) end({ kind: "failed", name: failure.name, failure });
    };

    const waitFor = (time: number) => setTimeout(() => end({ kind: "timeUp" }), time);
    let limit = waitFor(patience);
    // A timer may stand still while the phone sleeps, but the clock doesn't.
    const deadline = Date.now() + patience;
    const pause = () => {
      if (!outlivesPause) return end({ kind: "left", isPaused: true });
      hasPaused = true;
      clearTimeout(limit);
    };
    const goOnAfterPause = () => {
      hasPaused = false;
      const left = deadline - Date.now();
      if (left > 0) limit = waitFor(left);
      else endAsLeft();
    };
    const subscriptions = [onPause(pause), beforeHubEnds(endAsLeft)];
    // A process that outlives a pause can tell its result from what was there before.
    if (!outlivesPause) subscriptions.push(updateAgent.holdFullPolls(), { remove: keepScreenOn() });
    listener.listenTo(appState, "updatedDevices:completed", checkForResult);
    if (source) listener.listenTo(source, "change", checkForResult);
    listener.listenTo(errorManager, "command:failed", (failure: CommandFailure) => {
      failures.push(failure);
      if (commandId !== undefined) checkForFailure();
    });
    ended.addEventListener("abort", endAsLeft);

    void send().then((outcome) => {
      if (isGivenUp && outcome.kind === "reply") errorManager.forgetCommand(outcome.reply.Value);
      if (isOver) return;
      if (outcome.kind !== "reply") {
        if (outcome.kind === "outdated") endAsLeft();
        else if (outcome.kind === "failure") end({ kind: "lost", failure: outcome.failure });
        else end({ kind: "lost" });
        return;
      }
      const { Response, Value } = outcome.reply;
      if (Response !== codes.errors.OK) {
        end({ kind: "refused", code: Response, reply: outcome.reply });
        return;
      }
      isTaken = true;
      commandId = Value;
      checkForFailure();
      if (foundBefore !== undefined) end({ kind: "done", found: foundBefore });
      if (isOver) return;
      if (patienceAfterReply !== undefined) {
        clearTimeout(limit);
        limit = waitFor(patienceAfterReply);
      }
      if (!popup) return;
      const cancel = popup.isNotice ? undefined : () => end({ kind: "cancelled" });
      // The popup may stay open for minutes, so messages must not wait until it closes.
      const options = { ...popup.options, showsProgress: true, leave: cancel };
      closePopup = openPopup(popup.name, undefined, cancel, options).close;
    });
  });
}
