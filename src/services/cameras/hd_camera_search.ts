import type { FoundCamera } from "@/platform/plugin_actions";
import { devicesManager } from "@/services/devices/devices_manager";
import { runCameraPlugin } from "./hd_camera_access";
import { tellCameraFailure } from "./hd_camera_messages";

const searchTime = 5000;
const patience = 10_000;

/** Whether the hub has this camera already. */
export const isHDCameraExistProvision = (uid: string) =>
  devicesManager.some((device) => Boolean(uid) && device.get("Uid") === uid);

/**
 * Returns the cameras on the phone's network that the hub doesn't have yet, or `undefined` after a
 * failure, for which a message was shown.
 */
export async function searchCameras(ended: AbortSignal): Promise<FoundCamera[] | undefined> {
  const action = "searchCameras";
  const outcome = await runCameraPlugin(
    action,
    { timeout: searchTime },
    { limit: patience, ended },
  );
  void runCameraPlugin("stopSearchCameras", undefined, { isQuiet: true });
  if (outcome.kind === "failed") tellCameraFailure(action, outcome.error);
  if (outcome.kind === "timeUp") return [];
  if (outcome.kind !== "done") return undefined;
  const cameras = new Map(outcome.result.map((camera) => [camera.cameraId, camera]));
  return [...cameras.values()].filter(({ cameraId }) => !isHDCameraExistProvision(cameraId));
}
