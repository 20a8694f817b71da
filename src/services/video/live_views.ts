import type { Device } from "@/services/devices/device";
import { post } from "@/services/requests/sync";
import { accountFields, currentHub } from "@/services/session/data_model";
import type { StartVideoBody } from "@/wire/events";

/** How long a camera needs between the end of one live view and the start of the next. */
const pause = 5000;

let stoppedAt = Number.NEGATIVE_INFINITY;

/** At most the pause itself, since the phone's clock may have been set back. */
export const timeUntilLiveView = () => Math.min(pause, Math.max(0, stoppedAt + pause - Date.now()));

/**
 * Returns the request for a live view. The view is stopped with the same account, even if another
 * user is logged in by then.
 */
export function describeLiveView(camera: Device): StartVideoBody {
  return {
    ...accountFields(),
    panelId: camera.get("PanelId") ?? currentHub(),
    cameraId: camera.get("Id") ?? 0,
  };
}

/**
 * Ends a live view. A refusal is reported only while the user is still there, a lost request never.
 */
export function stopLiveView(view: StartVideoBody, isUserThere: boolean): void {
  stoppedAt = Date.now();
  const { userName: email, password, panelId, cameraId } = view;
  void post(
    "Commands/invokeAPI",
    { email, password, methodToInvoke: "StopVideo", panelId, cameraId },
    isUserThere ? { doNotThrowErrorIn: [undefined] } : { doNotThrowError: true },
  );
}
