import { PubSubService } from "@/base/bus";
import type { PlayerReport, SdCardRecording } from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import type { PluginAnswer } from "@/services/phone/plugin_call";
import { runtimeService } from "@/services/phone/runtime_service";
import { askCamera, builtAs, connections, runCameraPlugin } from "./hd_camera_access";
import { tellCameraFailure } from "./hd_camera_messages";

const patience = 30_000;

let isPlaying = false;
/** Whether the player was requested. It may still be opening. */
let isOpen = false;
/** Aborted when the user has to leave the player. */
let stay = new AbortController();

export const isCameraPlaying = () => isPlaying;

/** The player covers the app. Coming back from it needs no PIN. */
const expectReturn = () => PubSubService.publish("pincodePopup:setSkipOnResume");

/** Shows the live view of a camera, or a recording, in the plugin's own player. */
export async function startPlayback(camera: Device, recording?: SdCardRecording): Promise<void> {
  const action = recording ? "sdCardPlayRecordedVideo" : "playLiveVideo";
  const name = camera.get("Name") ?? "";
  const folder = runtimeService.get("applicationName") ?? "";
  isOpen = true;
  stay = new AbortController();
  connections.endOnPause = false;
  expectReturn();
  const outcome = await askCamera(
    camera,
    action,
    {
      ...builtAs(),
      cameraName: name,
      snapshotSaveFolderName: folder,
      snapshotSaveFileName: `${folder} ${toFileName(name)}`,
      recordedVideoData: recording,
    },
    {
      limit: patience,
      ended: stay.signal,
      spinner: true,
      isAwaited: ({ state }) => state === "started" || state === "stopped",
      later: (answer) => follow(action, answer),
      tooLate: ({ state }) => state === "started" && stopPlaybackAndHidePlayer(),
    },
  );
  if (outcome.kind === "done" || outcome.kind === "failed") follow(action, outcome);
  else if (outcome.kind === "timeUp") fail(action);
}

function follow(action: string, answer: PluginAnswer<PlayerReport>): void {
  if (answer.kind === "failed") {
    fail(action, answer.error);
    return;
  }
  const { state, isDownloadInProgress } = answer.result;
  if (state === "started") {
    isPlaying = true;
    isOpen = true;
    connections.endOnPause = false;
    expectReturn();
  } else if (state === "stopped") {
    end();
    const isCut = isDownloadInProgress && action === "sdCardPlayRecordedVideo";
    if (isCut) PubSubService.publish("openToast", "The download has been cancelled");
  }
}

function fail(action: string, error?: unknown): void {
  end();
  tellCameraFailure(action, error);
}

function end(): void {
  isPlaying = false;
  isOpen = false;
  connections.endOnPause = true;
}

/**
 * Called when the session ends, and at a hub switch. Closes the player, even one that is still
 * opening.
 */
export function leavePlayer(): void {
  stay.abort();
  if (isOpen) stopPlaybackAndHidePlayer();
}

function stopPlaybackAndHidePlayer(): void {
  end();
  void runCameraPlugin("stopLiveVideo", undefined, { isQuiet: true });
}

/**
 * Replaces characters such as "/": users choose the camera's name, which must not lead to another
 * folder.
 */
const toFileName = (name: string) => name.replace(/[/\\:*?"<>|\p{Cc}]/gu, "_").replace(/^\.+/, "_");
