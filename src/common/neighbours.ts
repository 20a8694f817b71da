import { Collection } from "@/base/collection";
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
    isManualWifiSettings?: string;
  }
}

/** A recording on the SD card of an HD camera. */
export interface SdCardRecording {
  /** Begins with the local start time, "YYYYMMDDhhmmss". */
  filePath: string;
}

interface RecordingFacts {
  date: Date;
  type: "motion" | "gpio" | "rec";
}

/** HD cameras. Raises "provision:recordedVideosReceived" with the camera whose recordings have come. */
class ProvisionAccountService extends Vent {
  isAddingCamera = false;
  isFormattingCameraSDCard = false;
  isCameraPlaying = false;
  setTempWifiNetworksData(_networks?: unknown): void {}
  setTempWifiNetworkData(_network?: unknown): void {}
  setTempSDCardData(_settings?: unknown): void {}

  /** Undefined when the camera doesn't answer. */
  async getCurrentWiFiNetwork(_camera: Device): Promise<{ ssid?: string } | undefined> {
    return undefined;
  }

  /** The same. A quiet call tells the user nothing of it. */
  async sdCardGetSettings(
    _camera: Device,
    _isQuiet?: boolean,
  ): Promise<{ sdCardStatus: number } | undefined> {
    return undefined;
  }

  /** Not inserted, unreadable, or never formatted. */
  sdCardIsMissing = (status: number) => [0, 3, 5].includes(status);

  /** Says what came of it. */
  async setCameraTime(_camera: Device): Promise<void> {}

  /** Whether the card's recordings have come; if not, the user has been told. */
  async sdCardGetRecordedVideos(_camera: Device | undefined): Promise<boolean> {
    return false;
  }

  /** The recordings that came last. */
  getTempRecordedVideosData = (): SdCardRecording[] | undefined => undefined;

  /** When a recording begins, and what made the camera record. */
  getParsedRecordedVideo({ filePath }: SdCardRecording): RecordingFacts {
    const [year = 0, month = 1, ...rest] = (/^(....)(..)(..)(..)(..)(..)/.exec(filePath) ?? [])
      .slice(1)
      .map(Number);
    const [day, hours, minutes, seconds] = rest;
    const [, isByMotion, isByInput] = filePath.slice(-8);
    return {
      date: new Date(year, month - 1, day, hours, minutes, seconds),
      type: isByInput === "1" ? "gpio" : isByMotion === "1" ? "motion" : "rec",
    };
  }

  /** The live view of an HD camera, or a recording, in its own player. */
  startPlayback(_camera: Device, _recording?: SdCardRecording): void {}
  refreshSniffingCameras(): void {}
  refreshWiFiNetworks(): void {}
}
export const provisionAccountService = new ProvisionAccountService();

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

class Shortcuts extends Collection {
  /** Brings the home screen's shortcuts of these devices up to date, or removes them. */
  updateShortcuts(_devices: Device[], _isRemoval: boolean): void {}
  updateShortcutOfDevice(_before: Device, _after: Device): void {}
}
export const shortcuts = new Shortcuts();
