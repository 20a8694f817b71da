import { deText, enText } from "@/lib/texts";
import { getTimezoneOffset } from "@/lib/util";
import type {
  ActionOf,
  CameraLogin,
  GivenBy,
  SdCardRecording,
  TakenBy,
} from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import {
  type PluginCallOptions,
  type PluginOutcome,
  runPlugin,
} from "@/services/phone/plugin_call";
import { runtimeService } from "@/services/phone/runtime_service";
import { dataModel } from "@/services/session/data_model";
import { untilSessionEnds } from "@/services/session/lifetime";

export type { SdCardRecording };

type CameraAction = ActionOf<"ProvisionPlugin">;
type CameraOptions<A extends CameraAction> = PluginCallOptions<GivenBy<"ProvisionPlugin", A>>;
type CameraOutcome<A extends CameraAction> = PluginOutcome<GivenBy<"ProvisionPlugin", A>>;

const plugin = "ProvisionPlugin";

export const runCameraPlugin = <A extends CameraAction>(
  action: A,
  data: TakenBy<typeof plugin, A>,
  options?: CameraOptions<A>,
): Promise<CameraOutcome<A>> => runPlugin(plugin, action, data, options);

/**
 * Returns the key for a camera's credentials. It is the same on all phones of the hub, so that each
 * can read what another one has stored.
 */
const getKey = (uid: string) =>
  `${uid}${dataModel.session.get("panelId")}${runtimeService.get("cameraCredentialKey")}`;

export async function encipherLogin({ cameraId, cameraUsername, cameraPassword }: CameraLogin) {
  const key = getKey(cameraId);
  return {
    CameraUserName: await enText(cameraUsername, key),
    CameraPassword: await enText(cameraPassword, key),
  };
}

async function readLogin(camera: Device): Promise<CameraLogin> {
  const { Uid: cameraId = "", Username = "", Password = "" } = camera.attributes;
  const key = getKey(cameraId);
  const [cameraUsername, cameraPassword] = await Promise.all([
    deText(Username, key),
    deText(Password, key),
  ]);
  return { cameraId, cameraUsername, cameraPassword };
}

/** The type of the cameras, for the plugin's actions that need it. */
export const builtAs = () => ({
  cameraType: runtimeService.get("provisionCameraCodecType") || 2,
});

export const clockOfPhone = () => ({
  timezone: getTimezoneOffset(new Date()) * 60,
  now: 0 as const,
});

/**
 * Makes the plugin run an action on one of the hub's cameras. The camera's password is decrypted
 * for this call only. If that fails, the outcome is the same as for a camera that can't be reached.
 */
export async function askCamera<A extends CameraAction>(
  camera: Device,
  action: A,
  details: Omit<TakenBy<typeof plugin, A> & object, keyof CameraLogin>,
  options?: CameraOptions<A>,
): Promise<CameraOutcome<A>> {
  const session = untilSessionEnds();
  const login = await readLogin(camera).catch(() => undefined);
  if (session.aborted) return { kind: "left" };
  if (!login) return { kind: "failed", error: { action, state: "connect" } };
  return runCameraPlugin(action, { ...login, ...details } as TakenBy<typeof plugin, A>, options);
}

/**
 * Whether the cameras are disconnected when the app is paused. They aren't while one is being added
 * or played.
 */
export const connections = { endOnPause: false };

export function disconnectCameras(): void {
  void runCameraPlugin("disconnectCamera", { cameraId: "all" }, { isQuiet: true });
}
