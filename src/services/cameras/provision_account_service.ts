import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { onPause } from "@/platform/app_life";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { isAccepted } from "@/services/requests/sync";
import { forHub } from "@/services/session/lifetime";
import { mustStayWhile } from "./camera_work";
import {
  askCamera,
  builtAs,
  connections,
  disconnectCameras,
  runCameraPlugin,
} from "./hd_camera_access";
import { isAddingCamera } from "./hd_camera_adding";
import { isCameraPlaying, leavePlayer } from "./hd_camera_player";
import { wifiChoices } from "./hd_camera_wifi";
import { sdCards } from "./sd_card";

const { ProvisionCamera } = codes.deviceTypes;

/** HD cameras, which the phone reaches by itself. */
class ProvisionAccountService {
  #hasTexts = false;
  #isReady = false;

  start(): void {
    this.initConfig();
    PubSubService.subscribe("provision:initService", () => this.#prepare());
    // The first poll has been there before us.
    if (devicesManager.some((device) => device.get("Type") === ProvisionCamera)) this.#prepare();
    mustStayWhile(
      () => isAddingCamera() || sdCards.held.isFormatting === true || isCameraPlaying(),
    );
    onPause(() => {
      if (connections.endOnPause) disconnectCameras();
    });
  }

  /** The next camera begins without what the last one said. */
  forgetCamera(): void {
    wifiChoices.held = {};
    sdCards.held.card = undefined;
  }

  /** The server forgets a camera, which then gets back the password that it was delivered with. */
  async externalPartyDisconnect(camera: Device) {
    const outcome = await externalPartyAccountsService.externalPartyDisconnect({
      ExternalPartyDisconnectType: "ProvisionCamera",
      DeviceId: camera.get("Id") ?? 0,
    });
    if (isAccepted(outcome)) {
      const cameraNewPassword = runtimeService.get("provisionCameraDefaultPassword") ?? "";
      void askCamera(
        camera,
        "deleteCamera",
        { ...builtAs(), cameraNewPassword },
        { isQuiet: true },
      );
    }
    return outcome;
  }

  /** The texts of the plugin's own messages. */
  initConfig(): void {
    if (this.#hasTexts) return;
    this.#hasTexts = true;
    const { popups, ...section } = texts.ipCameraManagerSection;
    void runCameraPlugin(
      "initConfig",
      {
        messageStoragePermissionError:
          popups.cameraStreamingPopupMessageErrorTakingSnapshotPermissionsGeneric,
        messageVideoStoragePermissionError:
          popups.cameraStreamingPopupMessageErrorSavingVideoPermissionsGeneric,
        messageMicrophonePermissionError: texts.recordAudioErrorPermissions,
        messageVideoParamsResetToDefault: popups.cameraStreamingVideoParamsResetToDefault,
        messageDownloadVideoSuccess: popups.cameraStreamingPopupMessageSuccessDownloadVideo,
        messageTakingSnapshotSuccess: popups.cameraStreamingPopupMessageSuccessTakingSnapshot,
        messageTakingSnapshotError: popups.cameraStreamingPopupMessageErrorTakingSnapshot,
        messagePTZMoveRight: section.ptzRight,
        messagePTZMoveLeft: section.ptzLeft,
        messagePTZMoveUp: section.ptzUp,
        messagePTZMoveDown: section.ptzDown,
        messageIRTurnedOn: section.IRTurnedOn,
        messageIRTurnedOff: section.IRTurnedOff,
      },
      { isQuiet: true },
    );
  }

  #prepare(): void {
    if (this.#isReady) return;
    this.#isReady = true;
    void runCameraPlugin("initService", undefined, { isQuiet: true });
  }

  /** Logout and hub switch: what was under way has ended by itself. */
  clearData(): void {
    leavePlayer();
    this.forgetCamera();
    connections.endOnPause = true;
    this.#hasTexts = false;
    disconnectCameras();
  }
}

export const provisionAccountService = forHub(new ProvisionAccountService());
