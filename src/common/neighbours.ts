import { Collection } from "../base/collection";
import { Vent } from "../base/vent";
import type { Device } from "../services/devices/device";

/**
 * Services that are still to come, as far as header, side menu and footer use them. Each gives an
 * empty answer. Whoever brings one exports it from here in place of its stand-in.
 */

class InstallationToolService extends Vent {
  isPermittedForInstallationMode = () => false;
  isInInstallationMode = () => false;
  isInSignalStregnthTest = () => false;
  getInstalledDevices = (): unknown[] => [];
  /** Raises "openInstallationToolDashboard" once the hub has begun. */
  startInstallationMode(): void {}
  sendInstallationReport(_to: "ServiceCenter"): void {}
}
export const installationToolService = new InstallationToolService();

export const provisionAccountService = {
  isAddingCamera: false,
  isFormattingCameraSDCard: false,
  isCameraPlaying: false,
  setTempWifiNetworksData(_networks?: unknown): void {},
  setTempWifiNetworkData(_network?: unknown): void {},
  setTempSDCardData(_settings?: unknown): void {},
  sdCardGetRecordedVideos(_camera: Device | undefined): void {},
  refreshSniffingCameras(): void {},
  refreshWiFiNetworks(): void {},
};

class EventsManager extends Collection {
  eventsReceived = true;
  recoverData(_options: { spinner: boolean }): void {}
}
export const eventsManager = new EventsManager();

export const eventsVideoManager = {
  getDates(): void {},
  /** Of the camera whose clips are shown; 0 for all cameras. */
  getPkId: () => 0,
  recoverData(_options: { spinner: boolean }): void {},
};

/** Sends the clip on show to the user. */
export const emailService = { sendRequest(): void {} };
