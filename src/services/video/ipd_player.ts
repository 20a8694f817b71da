import { PubSubService, type Subscription } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { onPause } from "@/platform/app_life";
import { devicesManager } from "@/services/devices/devices_manager";
import { runtimeService } from "@/services/phone/runtime_service";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { errorManager } from "@/services/requests/error_manager";
import { hubAccountFields } from "@/services/session/data_model";
import { beforeHubEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import type { StartVideoBody } from "@/wire/events";
import type { Id } from "@/wire/reply";
import { findClip } from "./clips";
import type { Picture } from "./image_sequence";
import { describeLiveView, stopLiveView, timeUntilLiveView } from "./live_views";
import { type StreamEnd, startVatroStream } from "./vatro_streamer";

/**
 * "loading": the player waits for the first picture, or for one that is late. "over": nothing is
 * playing, since the video has ended or hasn't been started yet.
 */
type PlayerPhase = "loading" | "playing" | "paused" | "over";

const { errors } = codes;
const defaultPatience = 30_000;
/** After this time without a new picture the player shows that it is loading again. */
const longestStall = 3000;
/** A live view that is further behind than this skips to the latest picture. */
const longestLag = 10_000;

const refusals: Partial<Record<number, () => string>> = {
  [errors.ClipInProgress]: () => texts.errors.ClipInProgress,
  [errors.StreamInProcess]: () => texts.errors.StreamInProcess,
  [errors.StreamStopedDueToClip]: () => texts.errors.ResponseStreamStopedDueToClip,
  [errors.StreamStopedDueToPriority]: () => texts.errors.ResponseStreamStopedDueToPriority,
  [errors.VideoDeleted]: () => texts.errors.VideoDeleted,
};

/**
 * Plays a recorded clip, or the live view of a camera of the hub. Triggers "change" with every
 * picture and phase. The screen has to close the player.
 */
export class IpdPlayer extends Vent {
  readonly isLive: boolean;
  readonly clip: ReturnType<typeof findClip>;
  readonly camera: ReturnType<typeof devicesManager.getDeviceByPkId>;
  phase: PlayerPhase = "over";
  /** Address of the picture on show. */
  picture = "";

  #pictures: Picture[] = [];
  /** The index of the next picture. */
  #next = 0;
  #isComplete = false;
  /** Aborted when the play ends. Anything that arrives afterwards is ignored. */
  #download = new AbortController();
  #view: StartVideoBody | undefined;
  #display: ReturnType<typeof setTimeout> | undefined;
  #patience: ReturnType<typeof setTimeout> | undefined;
  #stallTimer: ReturnType<typeof setTimeout> | undefined;
  #isClosed = false;
  #subscriptions: Subscription[];

  constructor(kind: "camera" | "video", id: Id | undefined) {
    super();
    this.isLive = kind === "camera";
    if (this.isLive) {
      this.camera = devicesManager.getIPDDevices().find((device) => sameId(device.id, id));
    } else this.clip = findClip(id);
    for (const [code, text] of Object.entries(refusals)) {
      errorManager.registerHandler(Number(code), this, () => {
        this.#end(false);
        this.#leaveWith(texts.popupVideoErrorTitle, text?.() ?? "", texts.popupClose);
      });
    }
    errorManager.registerHandler(errors.PanelNotConnected, this, () => this.#leave());
    this.listenTo(pincodeService, "desktopPincodeTimeout", this.suspend);
    this.listenTo(sessionState, "shutOut", this.suspend);
    this.#subscriptions = [onPause(() => this.suspend()), beforeHubEnds(() => this.close())];
  }

  /**
   * Starts playing, resumes a paused clip, or shows a complete one again without another download.
   * While the app is locked, nobody could watch, so it waits for the PIN.
   */
  play(): void {
    if (this.#isClosed || this.phase === "loading" || this.phase === "playing") return;
    if (blockingLayerPopupManager.isLocked()) {
      this.listenToOnce(blockingLayerPopupManager, "pincodePopupClose", this.play);
      return;
    }
    if (!this.camera && !this.clip) {
      this.#tellUnknown();
      return;
    }
    const isKept = this.phase === "paused" || this.#isComplete;
    if (this.phase === "over") this.#next = 0;
    this.#change("loading");
    if (isKept) this.#showNext();
    else this.#start();
  }

  /** Pauses a clip. Its download continues. */
  pause(): void {
    if (this.isLive || this.phase === "over") return;
    this.#stopDisplay();
    this.#change("paused");
  }

  /** Ends a live view. */
  stop(): void {
    this.#end(true);
  }

  /** Called for a tap on the player's main button. */
  toggle(): void {
    if (this.phase === "paused" || this.phase === "over") this.play();
    else if (this.isLive) this.stop();
    else this.pause();
  }

  close(): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#end(false);
    URL.revokeObjectURL(this.picture);
    this.stopListening();
    for (const subscription of this.#subscriptions) subscription.remove();
  }

  /**
   * Called when the user leaves the screen or the app, when an idle browser locks itself, and when
   * the server ends the session. A clip that was downloaded completely is paused, anything else
   * ends.
   */
  suspend(): void {
    if (this.#isComplete) this.pause();
    else this.#end(false);
  }

  #start(): void {
    this.#download.abort();
    this.#download = new AbortController();
    const { signal } = this.#download;
    const wait = this.isLive ? timeUntilLiveView() : 0;
    const start = () => {
      if (!signal.aborted) void this.#stream(signal);
    };
    if (wait) setTimeout(start, wait);
    else start();
  }

  async #stream(signal: AbortSignal): Promise<void> {
    this.#waitForPicture();
    const show = (picture: Picture) => this.#take(picture);
    if (this.camera) this.#view = describeLiveView(this.camera);
    const end = this.#view
      ? await startVatroStream("Video/StartVideo", this.#view, show, signal)
      : await startVatroStream(
          "Video/GetVideo",
          { ...hubAccountFields(), videoId: this.clip?.get("ImageGroupId") ?? "" },
          show,
          signal,
        );
    if (!signal.aborted) this.#finish(end);
  }

  /**
   * Gives up if the next picture takes too long, since a view that stands still must not look live.
   */
  #waitForPicture(delay = 0): void {
    clearTimeout(this.#patience);
    const limit = runtimeService.get("ipdPlayTimeout") || defaultPatience;
    this.#patience = setTimeout(() => this.#giveUp(), limit + delay);
  }

  #take(picture: Picture): void {
    if (this.isLive && this.#lag() > longestLag) this.#pictures = [];
    this.#pictures.push(picture);
    if (picture.isLast) this.#complete();
    else this.#waitForPicture(picture.delay);
    if (this.phase !== "paused" && !this.#display) this.#showNext();
  }

  #lag = () => this.#pictures.reduce((lag, { delay }) => lag + delay, 0);

  /** Called when no more pictures will come. Only a clip is kept. */
  #complete(): void {
    clearTimeout(this.#patience);
    this.#isComplete = !this.isLive;
  }

  #showNext(): void {
    this.#stopDisplay();
    const picture = this.#pictures[this.#next];
    if (!picture) {
      if (this.#isComplete) this.#change("over");
      else this.#stallTimer = setTimeout(() => this.#change("loading"), longestStall);
      return;
    }
    // A live view is never shown again, so its pictures needn't be kept.
    if (this.isLive) this.#pictures.shift();
    else this.#next += 1;
    const before = this.picture;
    this.picture = URL.createObjectURL(picture.image);
    this.#change(picture.isLast ? "over" : "playing");
    URL.revokeObjectURL(before);
    if (!picture.isLast) this.#display = setTimeout(() => this.#showNext(), picture.delay);
  }

  #finish(end: StreamEnd): void {
    this.#view = undefined;
    if (end.kind === "finished" && !this.isLive) {
      this.#complete();
      if (this.phase !== "paused" && !this.#display) this.#showNext();
      return;
    }
    // The last picture of a live view must not look like the present one.
    this.#end(true);
    if (end.kind === "refused") this.#refuse(end.code);
    else if (end.kind === "empty") this.#tellFailure();
    else if (end.kind === "lost") {
      this.#leaveWith(texts.errors.httpError, texts.popupHttpError, texts.popupOk);
    }
  }

  #refuse(code: number): void {
    const isTold = errorManager.isHandled(code);
    errorManager.triggerError(code);
    if (code === errors.ActionInvalidByServicePackage) {
      displayFeaturesLimitationsMessage({ routeBack: true });
    } else if (!isTold) this.#tellFailure();
  }

  #giveUp(): void {
    this.#end(true);
    this.#leaveWith(texts.popupErrorTitle, texts.errors.ipdTimeout, texts.popupOk);
  }

  #tellFailure(): void {
    const { ipdCameraConnectionFailed } = texts.errors;
    this.#leaveWith(texts.popupErrorTitle, ipdCameraConnectionFailed, texts.popupClose);
  }

  #tellUnknown(): void {
    if (this.isLive) this.#tellFailure();
    else this.#leaveWith(texts.popupVideoErrorTitle, texts.errors.VideoDeleted, texts.popupClose);
  }

  /** Ends the download and the play. A complete clip is kept, so that it can be shown again. */
  #end(isUserThere: boolean): void {
    this.#download.abort();
    clearTimeout(this.#patience);
    this.#stopDisplay();
    if (this.#view) stopLiveView(this.#view, isUserThere);
    this.#view = undefined;
    if (!this.#isComplete) this.#pictures = [];
    this.#change("over");
  }

  #stopDisplay(): void {
    clearTimeout(this.#stallTimer);
    clearTimeout(this.#display);
    this.#display = undefined;
  }

  #change(phase: PlayerPhase): void {
    this.phase = phase;
    this.trigger("change");
  }

  #leaveWith(title: string, message: string, button: string): void {
    if (!this.#isClosed) showMessage({ title, message, button }, () => this.#leave());
  }

  /**
   * Closes the player and leads back to the previous screen, unless the player is closed already.
   */
  #leave(): void {
    if (this.#isClosed) return;
    this.close();
    PubSubService.publish("routeBack");
  }
}
