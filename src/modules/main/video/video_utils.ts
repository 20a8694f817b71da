/*
 * Decides whether a camera's live video can start and in which player, and otherwise tells the
 * user why not. startVideoPlayer is one chain of checks in which the first match wins, so the
 * order of the branches decides which reason is given when several apply. The wording for a
 * missing user right sits in tellMissingRight, which is exported because it also serves recorded
 * video.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { reachesDevices } from "@/platform/device_plugins";
import { startPlayback } from "@/services/cameras/hd_camera_player";
import type { Device } from "@/services/devices/device";
import { isOffline, tellOffline } from "@/services/hub/offline_message";
import { reportAction } from "@/services/phone/analytics";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";

const { cameramanagerZoneProfileModesCodes, deviceTypes } = codes;
const { PhotoPir, CameramanagerCamera, ProvisionCamera } = deviceTypes;

/** Opens the player that fits a camera, or says why its live video can't start. */
export function startVideoPlayer(camera: Device): void {
  const { Type: type, PanelId = "" } = camera.attributes;
  // These two types need another plan feature than the rest, and they are the only ones that need
  // the device plugins.
  const isHdCamera = type === CameramanagerCamera || type === ProvisionCamera;
  const needed = isHdCamera ? "ControlHdCameraDevices" : "ComfortVideo";
  if ((isHdCamera || type === PhotoPir) && !panelServicePackage.isActionAllowed(needed)) {
    displayFeaturesLimitationsMessage();
  } else if (!userManager.canCurrentUserSeeComfortVideo()) {
    tellMissingRight("video-live");
  } else if (!isHdCamera && isOffline(PanelId)) {
    // An HD camera never gets here: its video may start although the hub is offline.
    tellOffline(PanelId);
  } else if (camera.get("ZoneProfile") === cameramanagerZoneProfileModesCodes.Private) {
    const { cameraStreamingPopupMessageErrorPlayingPrivacyMode: message } =
      texts.ipCameraManagerSection.popups;
    showMessage({ title: texts.popupVideoErrorTitle, message, button: texts.popupClose });
  } else if (isHdCamera && !reachesDevices()) {
    PubSubService.publish("openToast", texts.toastUseMobile);
  } else if (type === CameramanagerCamera) {
    location.hash = `#ipCameraManager/${camera.id}`;
    reportAction("video_playLiveVideoCameraManager");
  } else if (type === ProvisionCamera) {
    // The promise isn't awaited, so the action is reported without waiting for the player.
    void startPlayback(camera);
    reportAction("video_playLiveVideoProvision");
  } else {
    location.hash = `#camera/${camera.id}`;
    reportAction("video_playLiveVideoIPD");
  }
}

/** Says that the user may not watch this kind of video. */
export function tellMissingRight(kind: "video-live" | "video-recorded"): void {
  // The kind doubles as the key of the text that fills in the message's type.
  showMessage({
    title: texts.popupVideoErrorTitle,
    message: getText(["errors", "VideoPermissionsError"], { type: texts[kind] }),
    button: texts.popupClose,
  });
}
