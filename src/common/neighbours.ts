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
  sdCardGetRecordedVideos(_camera: Device | undefined): void {},
  /** The live view of an HD camera, in its own player. */
  startPlayback(_camera: Device): void {},
  refreshSniffingCameras(): void {},
  refreshWiFiNetworks(): void {},
};

export const cameramanagerAccountService = { isAddingCamera: false };

export const shortcuts = new Collection();

class EmergencyContacts extends Collection {
  getEmergencyContactList(): void {}
  getHeaderTitle = () => "";
}
export const emergencyContacts = new EmergencyContacts();

export const servicePackagePayment = {
  use3rdPartyBillingProcess: () => false,
  get3rdPartyBillingToken(): void {},
};
