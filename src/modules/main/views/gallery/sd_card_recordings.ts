/*
 * Lists the recordings that one camera made on one day and starts the one that is tapped. The list
 * itself stays in provisionAccountService and is read in every render, so the event from sdCards
 * needs only to ask for a redraw. The day, by contrast, is settled once when the view is made;
 * another day is chosen on the date picker's screen, reached through the address.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { emptyList, iconButton, list, sectionHeader } from "@/common/templates";
import { tellMissingRight } from "@/common/video_utils";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { getFormattedDateTimeByPattern, isSameDay } from "@/lib/util";
import type { SdCardRecording } from "@/platform/plugin_actions";
import { sdCards } from "@/services/cameras/sd_card";
import { codes } from "@/services/codes";
import type { Device } from "@/services/devices/device";
import { eventsVideoManager } from "@/services/events/events_video_manager";
import { provisionAccountService } from "@/services/external_party_accounts/provision_account_service";
import { reportAction } from "@/services/phone/analytics";
import { userManager } from "@/services/user_managment/user_manager";
import { clipRow } from "./clip_row";

const { dateOnly, timeWithSecondsOnly } = codes.dateTimePatternTypes;

interface Options extends ScreenOptions {
  model: Device;
}

/** A day of what an HD camera keeps on its SD card. The list was asked for before. */
export default class SdCardRecordings extends View<Options> {
  /**
   * Field initialisers run straight after super(), so the options are there when #findDay reads
   * them.
   */
  readonly #day = this.#findDay();

  constructor(options: Options) {
    super(options);
    // The header asks for this camera's recordings again.
    eventsVideoManager.setPkId(this.options.model.id);
    this.listenTo(sdCards, "provision:recordedVideosReceived", this.renderSoon);
  }

  #recordings(): SdCardRecording[] {
    // Before any recordings are held this gives an empty list, which the template shows as having
    // no videos.
    return provisionAccountService.getTempRecordedVideosData() ?? [];
  }

  /** The one of the address, else that of the first recording. */
  #findDay(): Date {
    const { date } = this.options.params ?? {};
    // The address carries milliseconds as text. Without Number, "86400000" would be parsed as a
    // written date; with it, the result is 2 January 1970 in UTC.
    if (date !== undefined) return new Date(Number(date));
    const [first] = this.#recordings();
    // With no recordings to go by, the day is today.
    return first ? provisionAccountService.getParsedRecordedVideo(first).date : new Date();
  }

  override template(): Markup {
    const rows = this.#recordings().flatMap((recording) => {
      const { date, type } = provisionAccountService.getParsedRecordedVideo(recording);
      // In flatMap an empty array adds no row, so filtering and drawing need just one pass and
      // each recording is parsed once per render.
      if (!isSameDay(date, this.#day)) return [];
      return clipRow({
        icon: type === "motion" ? "icon-motion_detection" : "icon-ic_rec_video",
        time: getFormattedDateTimeByPattern(date, timeWithSecondsOnly),
        play: () => this.#play(recording),
      });
    });
    const day = getFormattedDateTimeByPattern(this.#day, dateOnly);
    const choose = iconButton("week", texts.filtersDatepicker, { onTap: () => this.#chooseDay() });
    return html`${sectionHeader(day, choose)}
      ${rows.length ? list(rows, day) : emptyList({ icon: "video", title: texts.noVideos })}`;
  }

  #chooseDay(): void {
    // Hands over the present day as milliseconds, the same form that #findDay reads from an
    // address.
    location.hash = `#datepickerProvisionOneDay/${this.options.model.id}/${this.#day.getTime()}`;
  }

  #play(recording: SdCardRecording): void {
    // Asked at each tap rather than when drawing, so the list stays visible to users who may not
    // play it, and a right that has changed since counts at once.
    if (!userManager.canCurrentUserSeeComfortVideo()) {
      tellMissingRight("video-recorded");
      return;
    }
    provisionAccountService.startPlayback(this.options.model, recording);
    reportAction("video_playRecordedVideoProvision");
  }
}
