/*
 * Ties the HD cameras' plugin to the life of the app and the hub. `start` passes the plugin its
 * texts, starts its camera service once there is a reason to, and arranges what happens at a pause
 * or when the session ends. Removing a camera goes to the server first and to the camera second.
 * `clearData` closes the player and the connections between hubs, while the player, Wi-Fi and SD
 * card modules hold the state that it resets.
 */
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
import { sessionState } from "@/services/session/session_state";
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

/** HD cameras, which the phone connects to directly. */
class ProvisionAccountService {
  /**
   * Reset by `clearData`, so the texts are sent again for the next hub.
   */
  #hasTexts = false;
  /**
   * Stays set across hubs: the plugin's service is started once.
   */
  #isReady = false;

  start(): void {
    this.initConfig();
    PubSubService.subscribe("provision:initService", () => this.#prepare());
    // The first poll was received before this service started.
    if (devicesManager.some((device) => device.get("Type") === ProvisionCamera)) this.#prepare();
    mustStayWhile(
      () => isAddingCamera() || sdCards.held.isFormatting === true || isCameraPlaying(),
    );
    // `endOnPause` is false while the player is requested or open, because the player covers the
    // app and a disconnection would cut the video.
    onPause(() => {
      if (connections.endOnPause) disconnectCameras();
    });
    sessionState.on("shutOut", leavePlayer);
  }

  /** Forgets what the last camera reported, so that none of it shows for the next one. */
  forgetCamera(): void {
    wifiChoices.held = {};
    // `isFormatting` is left alone, since the app must still stay open for a card that is being
    // formatted.
    sdCards.held.card = undefined;
    sdCards.held.edits = undefined;
  }

  /** Removes a camera from the server, and sets the camera back to its default password. */
  async externalPartyDisconnect(camera: Device) {
    const outcome = await externalPartyAccountsService.externalPartyDisconnect({
      ExternalPartyDisconnectType: "ProvisionCamera",
      DeviceId: camera.get("Id") ?? 0,
    });
    // A camera that the server keeps must also keep its password, or the login stored for it would
    // stop working.
    if (isAccepted(outcome)) {
      const cameraNewPassword = runtimeService.get("provisionCameraDefaultPassword") ?? "";
      // Not awaited: the camera may be out of reach, and the caller's result depends on the server
      // alone.
      void askCamera(
        camera,
        "deleteCamera",
        { ...builtAs(), cameraNewPassword },
        { isQuiet: true },
      );
    }
    return outcome;
  }

  /** Passes the plugin the texts for its own messages. */
  initConfig(): void {
    if (this.#hasTexts) return;
    // Set before the call, so a second call in the meantime sends nothing.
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

  /**
   * Called at a logout or hub switch. The plugin's calls that were under way have ended by then.
   */
  clearData(): void {
    // Comes before the disconnection, so that the plugin is told to stop the video first.
    leavePlayer();
    this.forgetCamera();
    // `leavePlayer` restores this only if a player was open.
    connections.endOnPause = true;
    this.#hasTexts = false;
    disconnectCameras();
  }
}

export const provisionAccountService = forHub(new ProvisionAccountService());
