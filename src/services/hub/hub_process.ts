import type { EventsMixin } from "backbone";

import { EventBase } from "@/base/vent";

import { codes } from "@/codes";
import { openPopup, type PopupWithOptions } from "@/lib/popups";
import { onPause } from "@/platform/app_life";
import { appState } from "@/services/navigation/app_state";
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
  /** The command's id, by which the hub's messages name it. */
  Value?: unknown;
}

type Refusal = Extract<Outcome<Answer>, { kind: "reply" }>["reply"];

export type HubOutcome<Found> =
  | { kind: "done"; found: Found }
  /** The cloud doesn't take the request. Codes that the error manager knows have been told. */
  | { kind: "refused"; code: number | undefined; reply: Refusal }
  /** The hub reports that it failed; the error manager tells all but "SecurityStateNotReady". */
  | { kind: "failed"; name: CommandFailure["name"]; failure: CommandFailure }
  /** No answer; the request layer has told it. */
  | { kind: "lost"; failure?: TransportFailure }
  | { kind: "timeUp" }
  | { kind: "cancelled" }
  /** The screen, the app, the hub or the session was left. Nothing more may be shown. */
  | { kind: "left" };

export interface HubProcess<Found> {
  send(): Promise<Outcome<Answer>>;
  /** Looks for the proof after each poll that changed devices, also before the reply is there. */
  find(): Found | undefined;
  /** Whose changes may be the proof, where it isn't a device. */
  source?: EventsMixin;
  /** Milliseconds from the request on. */
  patience: number;
  /** Milliseconds from the reply on, where it begins anew. */
  patienceAfterReply?: number;
  /** What is found counts only once the hub has taken the request. */
  needsReply?: boolean;
  /** Covers the wait from the reply on. Its button ends the process, or the popup alone. */
  popup?: PopupWithOptions & { isNotice?: boolean };
  /**
   * Tells the hub to stop, once, when the wait ends without a result; with `late` that is when the
   * screen ends. The session may have ended by then: take the account from here, and note the hub
   * beforehand.
   */
  abort?(account: Account): unknown;
  /** The screen's `removal`. */
  ended: AbortSignal;
  /** What is found after time was up, while the screen is still there. */
  late?(found: Found): void;
}

/** The hub may have taken a request whose answer was lost. */
const abandoned: readonly string[] = ["lost", "timeUp", "cancelled", "left"];

/** Asks the hub for something that shows only in later polls, and follows it to its one end. */
export function runOnHub<Found>(process: HubProcess<Found>): Promise<HubOutcome<Found>> {
  const {
    send,
    find,
    source,
    patience,
    patienceAfterReply,
    needsReply,
    popup,
    abort,
    ended,
    late,
  } = process;
  // Nobody would be there to end what the hub began.
  if (ended.aborted) return Promise.resolve({ kind: "left" });
  const account = accountFields();
  const listener = new EventBase();
  const failures: CommandFailure[] = [];
  let commandId: unknown;

  return new Promise((resolve) => {
    let isOver = false;
    let isTaken = false;
    let foundBefore: Found | undefined;
    let closePopup: (() => void) | undefined;

    const stopListening = () => {
      listener.stopListening();
      for (const { remove } of subscriptions) remove();
      ended.removeEventListener("abort", endAsLeft);
    };
    const end = (outcome: HubOutcome<Found>) => {
      if (isOver && outcome.kind !== "left") return;
      // After time was up only the screen's end is heard, and what comes late.
      const goesOn = !isOver && outcome.kind === "timeUp" && late !== undefined;
      isOver = true;
      clearTimeout(limit);
      closePopup?.();
      closePopup = undefined;
      if (!goesOn) {
        stopListening();
        // The hub gives up at the same time, and its message would say the same again.
        if (outcome.kind === "timeUp") errorManager.forgetCommand(commandId);
        if (abandoned.includes(outcome.kind)) abort?.(account);
      }
      resolve(outcome);
    };
    const endAsLeft = () => end({ kind: "left" });
    const look = () => {
      const found = find();
      if (found === undefined) return;
      if (isOver) {
        stopListening();
        late?.(found);
      } else if (needsReply && !isTaken) foundBefore ??= found;
      else end({ kind: "done", found });
    };
    const judge = () => {
      const failure = failures.find((one) => one.commandId === commandId);
      if (failure) end({ kind: "failed", name: failure.name, failure });
    };

    const waitFor = (time: number) => setTimeout(() => end({ kind: "timeUp" }), time);
    let limit = waitFor(patience);
    const subscriptions = [onPause(endAsLeft), beforeHubEnds(endAsLeft)];
    listener.listenTo(appState, "updatedDevices:completed", look);
    if (source) listener.listenTo(source, "change", look);
    listener.listenTo(errorManager, "command:failed", (failure: CommandFailure) => {
      failures.push(failure);
      if (commandId !== undefined) judge();
    });
    ended.addEventListener("abort", endAsLeft);

    void send().then((outcome) => {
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
      judge();
      if (foundBefore !== undefined) end({ kind: "done", found: foundBefore });
      if (isOver) return;
      if (patienceAfterReply !== undefined) {
        clearTimeout(limit);
        limit = waitFor(patienceAfterReply);
      }
      if (!popup) return;
      const cancel = popup.isNotice ? undefined : () => end({ kind: "cancelled" });
      // It may stand for minutes, and must not keep messages back.
      const options = { ...popup.options, showsProgress: true, leave: cancel };
      closePopup = openPopup(popup.name, undefined, cancel, options).close;
    });
  });
}
