import type { ActionOf, DevicePlugin, GivenBy, TakenBy } from "./plugin_actions";
import { hasPlugin, isNative, nativePlugin } from "./shell";

export type Answer = (result: unknown) => void;

/** Plays the makers' plugins where there is no phone. */
export type PluginStandIn = (
  plugin: DevicePlugin,
  action: string,
  data: unknown,
  ok: Answer,
  fail: Answer,
) => void;

let standIn: PluginStandIn | undefined;

export function playDevicePlugins(player: PluginStandIn | undefined): void {
  standIn = player;
}

/**
 * Whether the makers' cameras and thermostats can be reached, which takes a phone with their
 * plugins.
 */
export const reachesDevices = (): boolean => isNative() || standIn !== undefined;

export const hasDevicePlugin = (plugin: DevicePlugin): boolean =>
  hasPlugin(plugin) || (!isNative() && standIn !== undefined);

/** The address at which the cloud cameras' plugin serves a camera's latest picture. */
export const getPictureAddress = (port: number, name: string): string =>
  isNative() || !standIn ? `http://127.0.0.1:${port}/${name}` : `/simulated-camera/${name}`;

type NativeAction = (
  options: { data: unknown },
  answer: (success: { result?: unknown } | null, failure?: { data?: unknown }) => void,
) => Promise<string>;

/**
 * Sends an action to a maker's plugin. It may answer more than once: a player reports each change
 * of its state. Without the plugin nothing happens.
 */
export function callDevicePlugin<P extends DevicePlugin, A extends ActionOf<P>>(
  plugin: P,
  action: A,
  data: TakenBy<P, A>,
  ok?: (result: GivenBy<P, A>) => void,
  fail?: Answer,
): void {
  const succeed = (result: unknown) => ok?.(result as GivenBy<P, A>);
  if (!hasDevicePlugin(plugin)) return;
  if (!isNative()) {
    standIn?.(plugin, action, data, succeed, (error) => fail?.(error));
    return;
  }
  const call = nativePlugin<Record<string, NativeAction>>(plugin)[action];
  call?.({ data }, (success, failure) => {
    if (failure) fail?.(failure.data ?? failure);
    else succeed(success?.result);
  }).catch((error) => fail?.(error));
}
