import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { explain } from "@/services/requests/explanations";
import type { DeviceRecord } from "@/wire/devices";
import { mustStayWhile } from "./camera_work";
import { cameramanagerPlayback } from "./cloud_playback";
import { cloudSession } from "./cloud_session";

type ZoneProfile = NonNullable<DeviceRecord["ZoneProfile"]>;

const {
  CameramanagerFirmwareVersionIsUpToDate: isUpToDate,
  CameramanagerFirmwareVersionInProgress: isUpgrading,
  OK,
} = codes.errors;

const upgrade = ["ipCameraManagerSection", "popups", "IpCameraUpgrade"] as const;

/** Requests about the hub's cloud cameras that go through the server. */
class CameramanagerAccountService {
  isAddingCamera = false;

  start(): void {
    cloudSession.start();
    cameramanagerPlayback.start();
    mustStayWhile(() => this.isAddingCamera);
  }

  getServicePackageFromPollingResponse = () =>
    externalPartyAccountsService.getExternalParties()?.Cameramanager?.ServicePackage;

  /**
   * Switches a camera's privacy mode. Resolves to whether the server accepted that, and shows a
   * message if not.
   */
  async changeCameraZoneProfileMode(
    DeviceId: number,
    Status: Extract<ZoneProfile, "Custom" | "Private">,
  ): Promise<boolean> {
    const outcome = await externalPartyAccountsService.externalPartyControl({
      ExternalPartyControlType: "Cameramanager",
      Command: { CommandType: "ZoneStatus", DeviceId, Status },
    });
    if (outcome.kind !== "reply") return false;
    if (outcome.reply.Response === OK) return true;
    const { popups } = texts.ipCameraManagerSection;
    explain(outcome, {
      title: getText("CameramanagerCamera"),
      message: popups.cameraStreamingPopupMessageErrorChangePrivacyMode,
    });
    return false;
  }

  /** Starts the update of a camera's software, and shows whether the server accepted that. */
  async upgradeCameraFirmware(DeviceId: number, currentVersion?: string): Promise<void> {
    const outcome = await externalPartyAccountsService.externalPartyUpgradeFirmware(
      { ExternalPartyUpgradeType: "Cameramanager", DeviceId },
      { spinner: true },
    );
    if (outcome.kind !== "reply") return;
    const { Response } = outcome.reply;
    const { title, messageUpdatingError } = texts.ipCameraManagerSection.popups.IpCameraUpgrade;
    const messages: Readonly<Record<number, unknown>> = {
      [OK]: markup([...upgrade, "messageStarting"]),
      [isUpToDate]: [describeVersion(currentVersion), markup([...upgrade, "messageUpToDate"])],
      [isUpgrading]: markup([...upgrade, "messageAlreadyUpdating"]),
    };
    explain(outcome, { title, message: messages[Response] ?? messageUpdatingError });
  }
}

/**
 * Returns the line about the present version, for the top of a message about a camera's software.
 */
export function describeVersion(currentVersion?: string) {
  return currentVersion
    ? markup([...upgrade, "messageUpToDateCurrentVersion"], { currentVersion })
    : "";
}

export const cameramanagerAccountService = new CameramanagerAccountService();
