/*
 * Builds the row of a camera with one button for recordings and one for the live view. Whether a
 * button is dimmed depends on the user's right to see video and on the plan, but taps are passed
 * on in either case. The callers' functions therefore have to check the rights themselves before
 * they play anything.
 */
import { html } from "lit-html";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import { type Content, classes, iconButton, listRow } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { isViewingRecordedVideoAllowed } from "@/services/cameras/stored_video";
import type { Device } from "@/services/devices/device";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";

const { CameramanagerCamera, PhotoPir, ProvisionCamera } = codes.deviceTypes;

interface Actions {
  play(camera: Device): void;
  showRecorded(camera: Device): void;
}

/** The row of a camera, with buttons for its recordings and its live view. */
export function cameraRow(camera: Device, { play, showRecorded }: Actions): Content {
  const { icon: picture, name, kind } = deviceFace(camera);
  const isSdCard = camera.get("Type") === ProvisionCamera;
  // A dimmed button can be tapped, too: a message then says why it is dimmed.
  const look = (isAllowed: boolean) => classes("play-button", { disabled_new: !isAllowed });
  // Shared by the row and its play button, so both open the live view.
  const onTap = () => play(camera);
  return listRow({
    still: true,
    buttonTap: onTap,
    picture,
    title: name,
    subtitle: kind,
    after: html`${iconButton(
      isSdCard ? "icon-sd_card_play" : "icon-ic_cloud_video",
      `${texts.videoplayer}: ${name}`,
      { class: look(canSeeRecorded(camera)), onTap: () => showRecorded(camera) },
    )}${iconButton("icon-ic_play", `${getText("play")}: ${name}`, {
      class: look(canSeeLive(camera)),
      onTap,
    })}`,
  });
}

/**
 * Compared with true, so that a right that isn't known yet counts as missing.
 */
const canSeeVideo = () => userManager.canCurrentUserSeeComfortVideo() === true;

function canSeeLive(camera: Device): boolean {
  // PhotoPir cameras need a different feature of the plan than the other kinds.
  const isOfHub = camera.get("Type") === PhotoPir;
  const needed = isOfHub ? "ComfortVideo" : "ControlHdCameraDevices";
  return canSeeVideo() && panelServicePackage.isActionAllowed(needed);
}

/**
 * Checks rights for CameramanagerCamera alone; for the other kinds the button is not dimmed. A
 * camera of that kind needs the user's right, permission for recorded video and the plan's
 * feature, all three at once.
 */
function canSeeRecorded(camera: Device): boolean {
  return (
    camera.get("Type") !== CameramanagerCamera ||
    (canSeeVideo() &&
      isViewingRecordedVideoAllowed() &&
      panelServicePackage.isActionAllowed("ControlHdCameraDevices"))
  );
}
