import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { type Ending, explain } from "@/services/requests/explanations";

/** A failure as the cameras' plugin reports it. Any of the fields may be missing. */
interface CameraError {
  action?: string;
  /** "connect" when the camera couldn't be reached at all. */
  state?: string;
  errorCode?: number;
}

const { PPPP_STATUS_CONNECT_ERROR, PPPP_STATUS_UNKNOWN } = codes.provisionConnectErrorCodes;
const { DeviceAllreadyExist, CameraUidNotAllowed } = codes.errors;

const tell = (message: string | string[], answer: Ending = {}) =>
  explain(answer, { title: texts.ipCameraManagerSection.IpCamerasManagerTitle, message });

/**
 * Shows a message about a failure. `action` is for errors in which the plugin doesn't name the
 * action.
 */
export function tellCameraFailure(action: string, error?: unknown, answer?: Ending): void {
  tell(describe({ action, ...(typeof error === "object" ? error : undefined) }), answer);
}

/** Shows why an action failed or took too long. Shows nothing if the user has left. */
export function tellEnd(action: string, outcome: { kind: string; error?: unknown }): void {
  if (outcome.kind === "failed" || outcome.kind === "timeUp") {
    tellCameraFailure(action, outcome.error);
  }
}

/**
 * Shows why a camera can't be added: its UID isn't allowed, the hub has it already, or the server
 * refuses it.
 */
export function tellAddingRefusal(code?: number, answer?: Ending): void {
  if (code === DeviceAllreadyExist) tell(texts.errors.DeviceAllreadyExist, answer);
  else if (code === CameraUidNotAllowed) tell(texts.errors.CameraUidNotAllowed, answer);
  else tellCameraFailure("addCamera", undefined, answer);
}

function describe({ action, state, errorCode }: CameraError): string | string[] {
  const { popups } = texts.ipCameraManagerSection;
  if (state === "connect" && action !== "addCamera") return describeConnection(errorCode);
  switch (action) {
    case "addCamera":
      return withCode(popups.cameraWizardPopupMessageErrorAdding, errorCode);
    case "deleteCamera":
      return popups.cameraWizardPopupMessageErrorDeleting;
    case "playLiveVideo":
    case "sdCardPlayRecordedVideo":
      return popups.cameraStreamingPopupMessageErrorPlayingLive;
    case "searchWifi":
      return popups.cameraWizardPopupMessageErrorStartingSniffer;
    case "setWifi":
      return popups.cameraWizardPopupMessageErrorSettingWifiSettings;
    default:
      return texts.ipCameraErrors.IpCameraConnectionFailed.message;
  }
}

function describeConnection(code: number = PPPP_STATUS_UNKNOWN): string | string[] {
  const { popups } = texts.ipCameraManagerSection;
  return code === PPPP_STATUS_CONNECT_ERROR
    ? popups.cameraWizardPopupMessageErrorCameraRequireResetNew
    : withCode(popups.IpCameraFailed.message, code || PPPP_STATUS_UNKNOWN);
}

/** Keeps the code apart from the text, which has markup in some languages. */
const withCode = (message: string, code?: number) => (code ? [message, ` (${code})`] : message);
