import type { Device } from "@/services/devices/device";
import { post } from "@/services/requests/sync";
import { accountFields, currentHub } from "@/services/session/data_model";
import type { StartVideoBody } from "@/wire/events";

/** A camera needs it between the end of one view and the start of the next. */
const pause = 5000;

let stoppedAt = Number.NEGATIVE_INFINITY;

/** Never more than the pause itself: the phone's clock may have been set back. */
export const timeUntilLiveView = () => Math.min(pause, Math.max(0, stoppedAt + pause - Date.now()));

/** Whose view of which camera it is: it is stopped under the same name, whoever is logged in by then. */
export function describeLiveView(camera: Device): StartVideoBody {
  return {
    ...accountFields(),
    panelId: camera.get("PanelId") ?? currentHub(),
    cameraId: camera.get("Id") ?? 0,
  };
}

/** Refusals are told while the user is still there; a lost request isn't worth a message. */
export function stopLiveView(view: StartVideoBody, isUserThere: boolean): void {
  stoppedAt = Date.now();
  const { userName: email, password, panelId, cameraId } = view;
  void post(
    "Commands/invokeAPI",
    { email, password, methodToInvoke: "StopVideo", panelId, cameraId },
    isUserThere ? { doNotThrowErrorIn: [undefined] } : { doNotThrowError: true },
  );
}
