import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { askPermission } from "@/lib/plugins_util";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { onLeave } from "@/platform/app_life";
import type { ActionOf, GivenBy, StreamHandle } from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import { listenToDevice, runPlugin } from "@/services/phone/plugin_call";
import { runtimeService } from "@/services/phone/runtime_service";
import { forHub } from "@/services/session/lifetime";
import { cloudSession, tellNotLoggedIn } from "./cloud_session";

const plugin = "CameraManagerVideoStreamingPlugin";
const { UNSUCCESSFUL_GET_SNAPSHOT_TASK } = codes.cameraManagerStreamerActionCodes;

type StreamAction = Exclude<ActionOf<typeof plugin>, "initWithVideoServerIp">;

interface Playback {
  /**
   * Whether an error leads back to the previous screen. It no longer does once the stream is
   * running.
   */
  goesBack: boolean;
  isMuted: boolean;
  stream?: StreamHandle;
  isStopped?: boolean;
}

interface Moment {
  recordedDate: string;
  recordedTime: string;
}

/**
 * Plays cloud cameras through the phone's plugin, which serves the pictures on a port of the phone.
 * Triggers "cameramanager:streamStart", "…streamStop", "…streamError" with a code and whether it
 * leads back, "…onRecordedVideoTimestamp", "…snapshotSuccess", "…snapshotError", "…notLoggedIn" and
 * "…onPause".
 */
class CameramanagerPlayback extends Vent {
  readonly imagesServerPort = 55555;
  /** The latest playback, until its stream is released. */
  #playback: Playback | undefined;

  start(): void {
    onLeave(() => this.trigger("cameramanager:onPause"));
  }

  isCameraPlaying = () => this.#playback !== undefined && !this.#playback.isStopped;

  startPlaybackLive(camera: Device, isHd: boolean, isMuted: boolean, goesBack: boolean): void {
    void this.#play(camera, isHd, isMuted, goesBack);
  }

  /** `recordedDate` is "DD-MM-YYYY" and `recordedTime` "hh:mm:ss", in the hub's time. */
  startPlaybackRecorded(
    camera: Device,
    isHd: boolean,
    isMuted: boolean,
    recordedDate: string,
    recordedTime: string,
    goesBack: boolean,
  ): void {
    void this.#play(camera, isHd, isMuted, goesBack, { recordedDate, recordedTime });
  }

  async #play(
    camera: Device,
    highBandwidth: boolean,
    isMuted: boolean,
    goesBack: boolean,
    moment?: Moment,
  ): Promise<void> {
    this.#release();
    const playback: Playback = { goesBack, isMuted };
    this.#playback = playback;
    // Waits for a login that is under way, or tries again after one that failed.
    if (!cloudSession.login) await cloudSession.open();
    if (playback.isStopped) return;
    const { login } = cloudSession;
    if (!login) {
      this.#release();
      tellNotLoggedIn();
      this.trigger("cameramanager:notLoggedIn");
      if (goesBack) PubSubService.publish("routeBack");
      return;
    }
    const outcome = await runPlugin(
      plugin,
      "initWithVideoServerIp",
      {
        serverIp: login.ServerIp,
        serverPort: login.HttpPort,
        userId: login.UserId,
        sessionId: login.SessionId,
        cameraId: camera.get("CameraId") ?? "",
        streamAudio: true,
        highBandwidth,
        ...moment,
        imagesServerPort: this.imagesServerPort,
      },
      { tooLate: release, isQuiet: true },
    );
    if (outcome.kind === "done") {
      if (playback.isStopped) release(outcome.result);
      else this.#follow(playback, outcome.result);
    } else if (outcome.kind === "failed" && !playback.isStopped) {
      const { errorCode } = (outcome.error ?? {}) as { errorCode?: number };
      this.handlePlayerError(errorCode, playback.goesBack);
    }
  }

  #follow(playback: Playback, stream: StreamHandle): void {
    playback.stream = stream;
    const on = <A extends StreamAction>(
      action: A,
      handle: (result: GivenBy<typeof plugin, A>) => void,
    ) =>
      listenToDevice(plugin, action, stream as never, (result) => {
        if (this.#playback === playback) handle(result);
      });
    on("onDidStart", () => {
      playback.goesBack = false;
      this.trigger("cameramanager:streamStart");
    });
    on("onDidStop", () => this.trigger("cameramanager:streamStop"));
    on("onDidReceiveMjpgFrame", ({ timestamp }) =>
      this.trigger("cameramanager:onRecordedVideoTimestamp", timestamp),
    );
    on("onDidReceiveBadMjpgStream", (code) => this.handlePlayerError(code, playback.goesBack));
    on("onDidReceiveCameraSnapshotFromStream", () => this.trigger("cameramanager:snapshotSuccess"));
    void runPlugin(plugin, "startStreamer", stream);
    this.muteAudio(playback.isMuted);
  }

  /** Stops the stream. `isForGood` also releases it. */
  stopPlayback(isForGood: boolean): void {
    const playback = this.#playback;
    if (isForGood) this.#release();
    else if (playback && !playback.isStopped) {
      playback.isStopped = true;
      if (playback.stream) void runPlugin(plugin, "stopStreamer", playback.stream);
    }
  }

  #release(): void {
    const playback = this.#playback;
    if (!playback) return;
    this.#playback = undefined;
    playback.isStopped = true;
    if (playback.stream) release(playback.stream);
  }

  /** Before the stream has started, this sets how it starts. */
  muteAudio(isMuted: boolean): void {
    const playback = this.#findPlayback();
    if (!playback) return;
    playback.isMuted = isMuted;
    const { stream } = playback;
    if (stream) void runPlugin(plugin, "shouldMuteAudio", { ...stream, isMuted });
  }

  async takeSnapshot(): Promise<void> {
    const stream = this.#findPlayback()?.stream;
    if (!stream) return;
    const isAllowed = await askPermission("STORAGE");
    if (isAllowed === false) this.trigger("cameramanager:snapshotError");
    if (!isAllowed || this.#playback?.stream !== stream) return;
    const name = runtimeService.get("applicationName") ?? "";
    const time = getFormattedDateTimeByPattern(
      new Date(),
      codes.dateTimePatternTypes.dateAndTimeWithSecondsFileName,
    );
    void runPlugin(plugin, "fetchSnapshotFromStream", {
      ...stream,
      folder: `${name}/Snapshots`,
      fileName: `${name} snapshot_${time}.jpg`,
    });
  }

  /** A playback goes on without the login that it began with. */
  #findPlayback(): Playback | undefined {
    if (!this.#playback && !cloudSession.login) tellNotLoggedIn();
    return this.#playback;
  }

  handlePlayerError(code: number | undefined, goesBack: boolean): void {
    if (code === UNSUCCESSFUL_GET_SNAPSHOT_TASK) {
      this.trigger("cameramanager:snapshotError");
      return;
    }
    this.trigger("cameramanager:streamError", code, goesBack);
    this.stopPlayback(false);
    if (goesBack) PubSubService.publish("routeBack");
  }

  /** Called at a logout or hub switch. A stream that starts only afterwards is released as well. */
  clearData(): void {
    this.#release();
  }
}

function release(stream: StreamHandle): void {
  void runPlugin(plugin, "stopAndDeleteStreamer", stream, { isQuiet: true });
}

export const cameramanagerPlayback = forHub(new CameramanagerPlayback());
