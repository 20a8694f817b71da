/*
 * Runs one cloud camera's stream and turns the plugin's events and the fetched pictures into three
 * phases. `play` asks the plugin for a stream and waits in "loading"; the plugin's start event
 * sets the frame loop going, and each picture that arrives moves the phase to "playing". Two
 * timers watch over this: one notices that pictures have stopped coming, the other gives up on a
 * stream that stays in "loading". Every way of ending goes through `#end`, and after `close` the
 * object can't be used again.
 */
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { cameramanagerPlayback as playback } from "@/services/cameras/cloud_playback";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";
import { sessionState } from "@/services/session/session_state";
import { FrameLoop } from "./frame_loop";

const { dateCameramanagerRecordedVideo, timeCameramanagerRecordedVideo } =
  codes.dateTimePatternTypes;
const { Private } = codes.cameramanagerZoneProfileModesCodes;

const patience = 30_000;
/** After this time without a new picture the player shows that it is loading again. */
const longestStall = 3000;
/** How long the camera needs between two streams. */
const qualityPause = 500;

/**
 * Plays a cloud camera through the phone's plugin. Triggers "change" with every picture and state,
 * and "refused" with the plugin's code when a stream of stored video ends in an error.
 */
export class CloudPlayer extends Vent {
  phase: "loading" | "playing" | "over" = "over";
  picture: HTMLImageElement | undefined;
  isHd = true;
  isMuted = false;

  readonly #loop = new FrameLoop(playback.imagesServerPort, (picture) => this.#take(picture));
  /** Where stored video starts, in the hub's time. Undefined for the live view. */
  #from: Date | undefined;
  /**
   * Runs while the phase is "loading" and ends in `#giveUp`.
   */
  #patience: ReturnType<typeof setTimeout> | undefined;
  /**
   * Runs while the phase is "playing" and starts anew with each picture.
   */
  #stallTimer: ReturnType<typeof setTimeout> | undefined;
  #restart: ReturnType<typeof setTimeout> | undefined;
  #isClosed = false;
  readonly #camera: Device;

  constructor(camera: Device) {
    super();
    this.#camera = camera;
    // The plugin may report the start of a stream after the player was stopped. Fetching pictures
    // then would bring the phase back to "playing".
    this.listenTo(playback, "cameramanager:streamStart", () => {
      if (this.phase !== "over") this.#loop.start();
    });
    // The phase stays as it is. If the player was playing and no picture follows, the stall timer
    // turns it to "loading", and `#giveUp` ends it later.
    this.listenTo(playback, "cameramanager:streamStop", () => this.#loop.stop());
    this.listenTo(playback, "cameramanager:streamError", this.#fail);
    this.listenTo(playback, "cameramanager:onPause cameramanager:notLoggedIn", () => this.stop());
    this.listenTo(sessionState, "shutOut", this.stop);
    this.listenTo(appState, "phone:offline", () => {
      this.stop();
      playback.handlePlayerError(undefined, true);
    });
    this.listenTo(devicesManager, "change add remove reset", this.#checkPrivacy);
  }

  /** The camera's present model, since full polls replace the models. */
  get camera(): Device {
    return devicesManager.getDeviceByPkId(this.#camera.id) ?? this.#camera;
  }

  play(from?: Date): void {
    if (this.#isClosed) return;
    // Ends the running stream and its timers first, since `#wait` sets a new timer without
    // clearing an old one.
    if (this.phase !== "over") this.stop();
    this.#from = from;
    this.#wait();
    if (from) {
      const day = getFormattedDateTimeByPattern(from, dateCameramanagerRecordedVideo);
      const time = getFormattedDateTimeByPattern(from, timeCameramanagerRecordedVideo);
      playback.startPlaybackRecorded(this.camera, this.isHd, this.isMuted, day, time, false);
    } else playback.startPlaybackLive(this.camera, this.isHd, this.isMuted, false);
  }

  stop(): void {
    // Comes before the check of the phase: during the pause of a quality change the phase is
    // already "over", and a stop in that time must still cancel the restart.
    clearTimeout(this.#restart);
    if (this.phase === "over") return;
    this.#end();
    playback.stopPlayback(false);
  }

  /** `at` is the moment from which stored video continues. */
  toggleQuality(at?: Date): void {
    this.isHd = !this.isHd;
    if (this.phase !== "over") {
      this.stop();
      this.#restart = setTimeout(() => this.play(at), qualityPause);
    }
    this.trigger("change");
  }

  toggleSound(): void {
    this.isMuted = !this.isMuted;
    playback.muteAudio(this.isMuted);
    this.trigger("change");
  }

  /**
   * Unlike `stop`, this reaches the plugin even if the phase is already "over". A second call does
   * nothing, so several events may each lead here.
   */
  close(): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    clearTimeout(this.#restart);
    this.stopListening();
    this.#end();
    playback.stopPlayback(true);
  }

  tellError(code?: number): void {
    const { popups } = texts.ipCameraManagerSection;
    const played = this.#from
      ? popups.cameraStreamingPopupMessageErrorPlayingRecorded
      : popups.cameraStreamingPopupMessageErrorPlayingLive;
    // Only an explicit false counts as offline. An unknown value keeps the message about the live
    // or stored stream.
    const isOffline = this.camera.get("ExternalAvailable") === false;
    const message = isOffline ? popups.cameraPopupMessageErrorPossibleThatCameraIsOffline : played;
    showMessage({
      title: getText("CameramanagerCamera"),
      message: code === undefined ? message : `${message} (${code})`,
      button: texts.popupClose,
    });
  }

  #take(picture: HTMLImageElement): void {
    clearTimeout(this.#patience);
    clearTimeout(this.#stallTimer);
    this.picture = picture;
    this.phase = "playing";
    // With a last picture at 0 s, the phase turns to "loading" at 3 s, and `#giveUp` runs at 33 s
    // unless another picture comes. The old picture stays in `picture` all that time.
    this.#stallTimer = setTimeout(() => this.#wait(), longestStall);
    this.trigger("change");
  }

  #wait(): void {
    this.phase = "loading";
    this.#patience = setTimeout(() => this.#giveUp(), patience);
    this.trigger("change");
  }

  /**
   * Leaves `picture` alone, so the last one can still be shown and used after the end.
   */
  #end(): void {
    clearTimeout(this.#patience);
    clearTimeout(this.#stallTimer);
    this.#loop.stop();
    this.phase = "over";
    this.trigger("change");
  }

  #fail(code?: number, goesBack = false): void {
    this.stop();
    // `stop` doesn't clear `#from`, so it still tells here which kind of stream has failed. For
    // stored video the listener of "refused" decides what happens next, unless `goesBack` asks for
    // the message.
    if (this.#from && !goesBack) this.trigger("refused", code);
    else this.tellError(code);
  }

  #giveUp(): void {
    this.stop();
    const { cameraPopupMessageErrorPossibleThatCameraIsOffline } =
      texts.ipCameraManagerSection.popups;
    const isThere = this.camera.get("ExternalAvailable") === true;
    showMessage({
      title: getText(isThere ? "popupErrorTitle" : "CameramanagerCamera"),
      message: isThere
        ? texts.errors.ipdTimeout
        : cameraPopupMessageErrorPossibleThatCameraIsOffline,
      button: texts.popupClose,
    });
  }

  /** Closes the player when somebody has turned on the camera's privacy mode. */
  #checkPrivacy(): void {
    if (this.camera.get("ZoneProfile") !== Private) return;
    this.close();
    PubSubService.publish("routeBack");
    const { cameraStreamingPopupMessageErrorPlayingPrivacyMode: message } =
      texts.ipCameraManagerSection.popups;
    showMessage({ title: texts.popupVideoErrorTitle, message, button: texts.popupClose });
  }
}
