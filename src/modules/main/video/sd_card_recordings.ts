/*
 * Shows one day's recordings from an SD card and starts the one that is tapped. The recordings
 * live in `sdCards`, not in the screen, and are read anew for each drawing. If there is no list
 * yet, onShow asks the camera for it, with a waiting sign until the answer. Another day is chosen
 * by changing the address, which comes back as the `date` parameter.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { emptyList, iconButton, list, sectionHeader, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { getFormattedDateTimeByPattern, isSameDay } from "@/lib/util";
import { unreachable } from "@/modules/main/cameras/unreachable";
import type { SdCardRecording } from "@/platform/plugin_actions";
import { startPlayback } from "@/services/cameras/hd_camera_player";
import { getParsedRecordedVideo, sdCards } from "@/services/cameras/sd_card";
import type { Device } from "@/services/devices/device";
import { reportAction } from "@/services/phone/analytics";
import { userManager } from "@/services/users/user_manager";
import { eventsVideoManager } from "@/services/video/events_video_manager";
import { clipRow } from "./clip_row";
import { tellMissingRight } from "./video_utils";

const { dateOnly, timeWithSecondsOnly } = codes.dateTimePatternTypes;

interface Options extends ScreenOptions {
  model: Device;
}

/** The recordings of one day on an HD camera's SD card. */
export default class SdCardRecordings extends View<Options> {
  readonly #camera = this.options.model;
  /**
   * While this is set, the template shows only the waiting sign, whatever is already loaded.
   */
  #isAsking = false;

  constructor(options: Options) {
    super(options);
    // The refresh button in the header reloads the recordings of the camera that is set here.
    eventsVideoManager.setPkId(this.#camera.id);
    this.listenTo(sdCards, "provision:recordedVideosReceived", this.renderSoon);
  }

  override onShow(): void {
    // The list of cameras has loaded the recordings, unless the user came another way.
    if (!this.#recordings) void this.#ask();
  }

  /**
   * Also serves as the retry of the "unreachable" notice. The flag is set before the first render
   * so that the waiting sign replaces the notice, and cleared before the second so that the result
   * shows.
   */
  async #ask(): Promise<void> {
    this.#isAsking = true;
    this.render();
    await sdCards.list(this.#camera);
    this.#isAsking = false;
    // The user may have left during the wait, and a removed screen must not be drawn again.
    if (!this.isRemoved) this.render();
  }

  /**
   * Undefined means that no list has been received, which leads to the "unreachable" notice. An
   * empty list is a valid answer and leads to "no videos".
   */
  get #recordings(): SdCardRecording[] | undefined {
    return sdCards.recordingsOf(this.#camera);
  }

  /** The day in the address, or else the day of the first recording. */
  get #day(): Date {
    const { date } = this.options.params ?? {};
    // The address holds milliseconds as text; without Number, Date would try to read them as a
    // written date.
    if (date !== undefined) return new Date(Number(date));
    const [first] = this.#recordings ?? [];
    // With no recordings at all, today is shown as an empty day.
    return first ? getParsedRecordedVideo(first).date : new Date();
  }

  override template(): Markup {
    if (this.#isAsking) return html`${waiting()}`;
    const recordings = this.#recordings;
    if (!recordings) return html`${unreachable("video", () => this.#ask())}`;
    // Worked out once per drawing, so the heading, the rows and the date picker agree on the day.
    const shown = this.#day;
    const rows = recordings.flatMap((recording) => {
      const { date, type } = getParsedRecordedVideo(recording);
      // flatMap drops an empty array and keeps a row. With recordings of 1, 1 and 3 May and 1 May
      // shown, two rows remain.
      if (!isSameDay(date, shown)) return [];
      return clipRow({
        icon: type === "motion" ? "icon-motion_detection" : "icon-ic_rec_video",
        time: getFormattedDateTimeByPattern(date, timeWithSecondsOnly),
        play: () => this.#play(recording),
      });
    });
    const day = getFormattedDateTimeByPattern(shown, dateOnly);
    const choose = iconButton("week", texts.filtersDatepicker, {
      onTap: () => this.#chooseDay(shown),
    });
    return html`${sectionHeader(day, choose)}
      ${rows.length ? list(rows, day) : emptyList({ icon: "video", title: texts.noVideos })}`;
  }

  #chooseDay(shown: Date): void {
    location.hash = `#datepickerProvisionOneDay/${this.#camera.id}/${shown.getTime()}`;
  }

  #play(recording: SdCardRecording): void {
    // The right is checked at the tap, not while drawing, so a change of rights counts at once.
    if (!userManager.canCurrentUserSeeComfortVideo()) {
      tellMissingRight("video-recorded");
      return;
    }
    void startPlayback(this.#camera, recording);
    reportAction("video_playRecordedVideoProvision");
  }
}
