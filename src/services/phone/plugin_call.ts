import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { callDevicePlugin, hasDevicePlugin } from "@/platform/device_plugins";
import type { ActionOf, DevicePlugin, GivenBy, TakenBy } from "@/platform/plugin_actions";
import { withSpinner } from "@/services/requests/waits";
import { untilSessionEnds, whileSessionLasts } from "@/services/session/lifetime";

export type PluginAnswer<Result> =
  { kind: "done"; result: Result } | { kind: "failed"; error: unknown };

export type PluginOutcome<Result> =
  | PluginAnswer<Result>
  | { kind: "timeUp" }
  /** The session or the screen has ended, or there is no plugin. Nothing more may be shown. */
  | { kind: "left" };

export interface PluginCallOptions<Result> {
  /** Milliseconds until the outcome is "timeUp". */
  limit?: number;
  /**
   * A signal that ends the call, such as a screen's `removal` if only that screen needs the answer.
   */
  ended?: AbortSignal;
  /** Shows the spinner, and keeps the user on this screen until the plugin has answered. */
  spinner?: boolean;
  /** Shows no message if there is no plugin. */
  isQuiet?: boolean;
  /** Whether an answer is the expected one. By default the first answer is. */
  isAwaited?(result: Result): boolean;
  /** Called with answers that arrive after the expected one, or after the time limit. */
  later?(answer: PluginAnswer<Result>): void;
  /**
   * Called with a result that arrives after the session or the screen has ended, to stop what the
   * plugin has begun.
   */
  tooLate?(result: Result): void;
}

/**
 * Runs an action of a device maker's plugin. Resolves to a single outcome, which is "left" if the
 * session ends first.
 */
export async function runPlugin<P extends DevicePlugin, A extends ActionOf<P>>(
  plugin: P,
  action: A,
  data: TakenBy<P, A>,
  options: PluginCallOptions<GivenBy<P, A>> = {},
): Promise<PluginOutcome<GivenBy<P, A>>> {
  if (!hasDevicePlugin(plugin)) {
    if (!options.isQuiet) PubSubService.publish("openToast", texts.toastUseMobile);
    return { kind: "left" };
  }
  const run = () => follow(plugin, action, data, options);
  return options.spinner ? withSpinner(run, { mustStay: true }) : run();
}

function follow<P extends DevicePlugin, A extends ActionOf<P>>(
  plugin: P,
  action: A,
  data: TakenBy<P, A>,
  options: PluginCallOptions<GivenBy<P, A>>,
): Promise<PluginOutcome<GivenBy<P, A>>> {
  const { limit, ended, isAwaited = () => true, later, tooLate } = options;
  const ends = [untilSessionEnds(), ...(ended ? [ended] : [])];
  const hasEnded = () => ends.some(({ aborted }) => aborted);

  return new Promise((resolve) => {
    let isOver = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = (outcome: PluginOutcome<GivenBy<P, A>>) => {
      isOver = true;
      clearTimeout(timer);
      for (const signal of ends) signal.removeEventListener("abort", leave);
      resolve(outcome);
    };
    const leave = () => end({ kind: "left" });
    const takeAnswer = (answer: PluginAnswer<GivenBy<P, A>>) => {
      if (hasEnded()) {
        if (answer.kind === "done") tooLate?.(answer.result);
      } else if (isOver) later?.(answer);
      else if (answer.kind === "failed" || isAwaited(answer.result)) end(answer);
    };
    if (hasEnded()) return leave();
    for (const signal of ends) signal.addEventListener("abort", leave);
    if (limit) timer = setTimeout(() => end({ kind: "timeUp" }), limit);
    callDevicePlugin(
      plugin,
      action,
      data,
      (result) => takeAnswer({ kind: "done", result }),
      (error) => takeAnswer({ kind: "failed", error }),
    );
  });
}

/** Calls `listener` with everything that a plugin reports, until the session ends. */
export function listenToDevice<P extends DevicePlugin, A extends ActionOf<P>>(
  plugin: P,
  action: A,
  data: TakenBy<P, A>,
  listener: (result: GivenBy<P, A>) => void,
): void {
  callDevicePlugin(plugin, action, data, whileSessionLasts(listener));
}
