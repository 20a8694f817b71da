import { Collection } from "@/base/collection";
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
    isManualWifiSettings?: string;
    learningMode?: string;
    storageLocation?: string;
    live?: boolean;
    recordedDate?: string;
    recordedTime?: string;
  }
  interface Device {
    /** The day that the clip gallery shows. */
    oneDayDate?: string;
  }
}

export const provisionAccountService = {
  isAddingCamera: false,
  isFormattingCameraSDCard: false,
  isCameraPlaying: false,
  setTempWifiNetworksData(_networks?: unknown): void {},
  setTempWifiNetworkData(_network?: unknown): void {},
  setTempSDCardData(_settings?: unknown): void {},
  /** Undefined when the camera doesn't answer. */
  getCurrentWiFiNetwork: async (_camera: Device): Promise<{ ssid?: string } | undefined> =>
    undefined,
  /** The same. A quiet call tells the user nothing of it. */
  sdCardGetSettings: async (
    _camera: Device,
    _isQuiet?: boolean,
  ): Promise<{ sdCardStatus: number } | undefined> => undefined,
  /** Says what came of it. */
  setCameraTime: async (_camera: Device): Promise<void> => {},
  sdCardGetRecordedVideos(_camera: Device | undefined): void {},
  /** The live view of an HD camera, in its own player. */
  startPlayback(_camera: Device): void {},
  refreshSniffingCameras(): void {},
  refreshWiFiNetworks(): void {},
};

export { cameramanagerAccountService } from "@/services/external_party_accounts/cameramanager/cameramanager_account_service";

class Shortcuts extends Collection {
  /** Brings the home screen's shortcuts of these devices up to date, or removes them. */
  updateShortcuts(_devices: Device[], _isRemoval: boolean): void {}
  updateShortcutOfDevice(_before: Device, _after: Device): void {}
}
export const shortcuts = new Shortcuts();

export const servicePackagePayment = {
  use3rdPartyBillingProcess: () => false,
  get3rdPartyBillingToken(): void {},
};
