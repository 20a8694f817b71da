import { type PluginStandIn, playDevicePlugins } from "@/platform/device_plugins";
import type { ActionOf, DevicePlugin, GivenBy, TakenBy } from "@/platform/plugin_actions";
import { cloudCameras, streams } from "./cloud_cameras";
import { hdCameras } from "./hd_cameras";
import { thermostatAccount } from "./thermostat_account";

/** How an action is played: its return value is the answer, or it calls `answer` itself. */
export type Played<P extends DevicePlugin> = {
  [A in ActionOf<P>]: (
    data: TakenBy<P, A>,
    answer: (result: GivenBy<P, A>) => void,
  ) => GivenBy<P, A> | Promise<GivenBy<P, A>> | undefined;
};

const players: { [P in DevicePlugin]: Played<P> } = {
  ProvisionPlugin: hdCameras,
  CameramanagerPlugin: cloudCameras,
  CameraManagerVideoStreamingPlugin: streams,
  NestPlugin: thermostatAccount,
};

type AnyAction = (data: unknown, answer: (result: unknown) => void) => unknown;

const play: PluginStandIn = async (plugin, action, data, ok, fail) => {
  console.log(`${plugin}: ${action}`);
  const run = (players[plugin] as unknown as Record<string, AnyAction>)[action];
  try {
    const result = await run?.(data, ok);
    if (result !== undefined) ok(result);
  } catch (error) {
    fail(error);
  }
};

/**
 * Plays the makers' plugins on the development server, so that their screens can be tried without a
 * phone.
 */
export const startStandIn = (): void => playDevicePlugins(play);
