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
  /** Milliseconds. */
  limit?: number;
  /** A screen's `removal`, where nobody else wants the answer. */
  ended?: AbortSignal;
  /** Nobody leaves while a camera works. */
  spinner?: boolean;
  /** Says nothing when there is no plugin. */
  isQuiet?: boolean;
  /** Whether an answer is the one that was waited for. The first, where this isn't given. */
  isAwaited?(result: Result): boolean;
  /** Hears what the plugin answers after that one, or after time was up. */
  later?(answer: PluginAnswer<Result>): void;
  /** Ends what begins only after the end of the session. */
  tooLate?(result: Result): void;
}

/** Lets a maker's plugin do something. Gives one outcome, and none after the end of the session. */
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
    const hear = (answer: PluginAnswer<GivenBy<P, A>>) => {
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
      (result) => hear({ kind: "done", result }),
      (error) => hear({ kind: "failed", error }),
    );
  });
}

/** Hears whatever a plugin reports of something, until the session ends. */
export function listenToDevice<P extends DevicePlugin, A extends ActionOf<P>>(
  plugin: P,
  action: A,
  data: TakenBy<P, A>,
  hear: (result: GivenBy<P, A>) => void,
): void {
  callDevicePlugin(plugin, action, data, whileSessionLasts(hear));
}
