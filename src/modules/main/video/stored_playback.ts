import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { getText, texts } from "@/i18n/manager";
import { getSetting } from "@/lib/app_properties";
import { getPlatform } from "@/platform/shell";
import { cameramanagerPlayback as playback } from "@/services/cameras/cloud_playback";
import {
  checkRecordingServiceAndExistance,
  getDateWithCameraTimezone,
  getRecordings,
  type StoredVideo,
  setTempCloudDate,
} from "@/services/cameras/stored_video";
import { displayFeaturesLimitationsMessageHDCamera } from "@/services/plan/limitation_popups";
import type { CloudPlayer } from "./cloud_player";
import {
  describeWindow,
  follow,
  fromBarValue,
  getHourWindow,
  type HourWindow,
  moveByHours,
  toBarValue,
} from "./hour_window";

/** Hours that the previous and next buttons move by. */
const getStep = () => getSetting("cameramanagerCloudTimeForwardRewindHoursInterval") || 1;

/** How long to wait before playing, since more taps may follow. */
const moveDelay = 1000;
/** The bar's last seconds can't be chosen. */
const barEnd = 10;

/** Stored video of a cloud camera, played hour by hour. All dates are by the hub's clock. */
export class StoredPlayback extends Vent {
  /** Where the video starts, or how far it has played. */
  date: Date;
  window: HourWindow;
  barValue: number;
  readonly barLength = 3600 * getStep();

  readonly #player: CloudPlayer;
  /** Set while the user moves the bar: where it was before. */
  #before: Pick<StoredPlayback, "date" | "barValue"> | undefined;
  /** The user has chosen another moment, and the pictures are still from the one before. */
  #isMoved = false;
  #restart: ReturnType<typeof setTimeout> | undefined;
  /** Counts the requests for recordings, since only the answer to the last one is used. */
  #question = 0;

  constructor(player: CloudPlayer, date: Date) {
    super();
    this.date = date;
    this.window = getHourWindow(date);
    this.barValue = toBarValue(date);
    this.#player = player;
    this.listenTo(playback, "cameramanager:onRecordedVideoTimestamp", this.#follow);
    this.listenTo(player, "refused", (code?: number) => void this.#explain(code));
  }

  /** Plays without asking the server for recordings, since the date was checked before. */
  start(): void {
    // From here on, an earlier stream reports nothing more.
    this.#isMoved = false;
    this.#before = undefined;
    this.#player.play(this.date);
  }

  /** Plays from the date, if there is stored video of it. */
  async resume(): Promise<void> {
    this.#cancel();
    const found = await this.#ask(() =>
      checkRecordingServiceAndExistance(this.#player.camera.get("Id") ?? 0, this.date),
    );
    if (found === "found") this.start();
    else if (found) this.#tell(found);
  }

  pause(): void {
    this.#cancel();
    this.#player.stop();
  }

  windowAfter = (direction: 1 | -1): HourWindow =>
    getHourWindow(moveByHours(this.date, direction * getStep()));

  moveByStep(direction: 1 | -1): void {
    this.date = moveByHours(this.date, direction * getStep());
    this.window = getHourWindow(this.date);
    this.barValue = 0;
    const { day, hours } = describeWindow(this.window);
    PubSubService.publish("openToast", { message: `${day} ${hours}`, duration: 1000 });
    this.#restartAfter(moveDelay);
  }

  /** Moves the bar with the finger. */
  slide(value: number): void {
    this.#before ??= { date: this.date, barValue: this.barValue };
    const last = this.barLength - barEnd;
    this.barValue = Math.min(value, last);
    if (value < last) this.date = fromBarValue(value, this.date, this.window);
    this.trigger("change");
  }

  /** Called when the finger has let go of the bar. */
  drop(): void {
    if (this.#before) this.#restartAfter(0);
    this.#before = undefined;
  }

  /** Called when the finger has scrolled the page instead. The video simply plays on. */
  cancelSlide(): void {
    Object.assign(this, this.#before);
    this.#before = undefined;
    this.trigger("change");
  }

  close(): void {
    this.#cancel();
    this.stopListening();
  }

  #restartAfter(milliseconds: number): void {
    this.#cancel();
    this.#isMoved = true;
    this.trigger("change");
    this.#restart = setTimeout(() => {
      this.#player.stop();
      void this.resume();
    }, milliseconds);
  }

  #cancel(): void {
    clearTimeout(this.#restart);
    this.#question += 1;
  }

  async #ask<Answer>(ask: () => Promise<Answer>): Promise<Answer | undefined> {
    this.#question += 1;
    const question = this.#question;
    const answer = await ask();
    return question === this.#question ? answer : undefined;
  }

  /**
   * Called with the time at which a picture was taken: in seconds on iOS, otherwise in
   * milliseconds.
   */
  #follow(timestamp: number): void {
    if (this.#before || this.#isMoved) return;
    const taken = new Date(getPlatform() === "ios" ? timestamp * 1000 : timestamp);
    const instant = getDateWithCameraTimezone(taken);
    this.barValue = toBarValue(instant);
    this.date = follow(instant);
    this.window = getHourWindow(this.date);
    setTempCloudDate(instant);
    this.trigger("change");
  }

  /**
   * Shows why the video ended. Asks the server first, since the error may only mean that nothing
   * was stored.
   */
  async #explain(code?: number): Promise<void> {
    const found = await this.#ask(() =>
      getRecordings(this.#player.camera.get("Id") ?? 0, this.date),
    );
    if (found === "found") this.#player.tellError(code);
    else if (found) this.#tell(found);
  }

  #tell(found: Exclude<StoredVideo, "found">): void {
    if (found === "notInPlan") {
      const featureName = getText("featureLimitIpCameraCloudVideo");
      displayFeaturesLimitationsMessageHDCamera({ featureName });
    } else if (found === "none") {
      this.#player.stop();
      const { cameraStreamingPopupMessageErrorNoCloudVideoInDate: message } =
        texts.ipCameraManagerSection.popups;
      PubSubService.publish("openToast", { message, duration: 5000 });
    } else if (typeof found === "object") {
      const featureName = getText("featureLimitIpCameraCloudVideoDate", { days: found.daysInPlan });
      const message = getText("serviceFeatureNameLimited", { featureName });
      PubSubService.publish("openToast", { message, duration: 5000 });
    }
  }
}
