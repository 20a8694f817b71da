import { Vent } from "@/base/vent";
import type { Device } from "@/services/devices/device";

/**
 * Services that are still to come, as far as the frame and its screens use them. Each gives an empty
 * answer. Whoever brings one exports it from here in place of its stand-in.
 */

export { installationToolService } from "@/services/installation/installation_tool_service";

declare module "@/services/devices/device" {
  /** What the main screens note on a device for the screen that they show. */
  interface DeviceFields {
    title?: string;
    description?: string;
  }
}

export { provisionAccountService } from "@/services/external_party_accounts/provision_account_service";

/**
 * Plays cloud cameras through the phone's plugin, which serves the pictures on a port of the phone.
 * Raises "cameramanager:streamStart", "…streamStop", "…streamError" with a code and whether it leads
 * back, "…onRecordedVideoTimestamp", "…snapshotSuccess", "…snapshotError" and "…onPause".
 */
class CameramanagerPlayback extends Vent {
  readonly imagesServerPort = 55555;
  isCameraPlaying = () => false;
  startPlaybackLive(_camera: Device, _isHd: boolean, _isMuted: boolean, _goesBack: boolean): void {}

  /** The day as "DD-MM-YYYY" and the time as "hh:mm:ss", by the hub's clock. */
  startPlaybackRecorded(
    _camera: Device,
    _isHd: boolean,
    _isMuted: boolean,
    _date: string,
    _time: string,
    _goesBack: boolean,
  ): void {}

  /** Whether the stream can't go on later. */
  stopPlayback(_isForGood: boolean): void {}
  muteAudio(_isMuted: boolean): void {}
  takeSnapshot(): void {}
  handlePlayerError(_code: number | undefined, _goesBack: boolean): void {}
}
export const cameramanagerPlayback = new CameramanagerPlayback();

export { cameramanagerAccountService } from "@/services/external_party_accounts/cameramanager/cameramanager_account_service";
