import { hasPlugin, nativePlugin } from "./shell";

/** The plugins that set up cameras and thermostats. */
export type DevicePlugin = "ProvisionPlugin" | "CameramanagerPlugin" | "NestPlugin";

export type Answer = (result: unknown) => void;

type Action = (
  options: { data: unknown },
  answer: (success: { result?: unknown } | null, failure?: { data?: unknown }) => void,
) => Promise<string>;

/**
 * Sends an action to one of them. It may answer more than once, as a player does with each change
 * of its state. Without the plugin nothing happens.
 */
export function callDevicePlugin(
  plugin: DevicePlugin,
  action: string,
  data?: unknown,
  ok?: Answer,
  fail?: Answer,
): void {
  if (!hasPlugin(plugin)) return;
  const call = nativePlugin<Record<string, Action>>(plugin)[action];
  call?.({ data }, (success, failure) => {
    if (failure) fail?.(failure.data ?? failure);
    else ok?.(success?.result);
  }).catch((error) => fail?.(error));
}
