/*
 * Lets the user enter a day and a time for a cloud camera's stored video and opens the player
 * there. The two fields start at the noted date, or else a little before now. On acceptance the
 * entry is parsed and the recording service is asked about that moment. If video is found, the
 * route takes the entered day and time to the player; otherwise `tell` picks the message.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { DatetimeView } from "@/common/forms/datetime_view";
import { button, field, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { getSetting } from "@/lib/app_properties";
import { showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { d2, dateFromString, getDateInput } from "@/lib/util";
import {
  checkRecordingServiceAndExistance,
  getDateWithCameraTimezone,
  getTempCloudDate,
  type StoredVideo,
  setTempCloudDate,
} from "@/services/cameras/stored_video";
import type { Device } from "@/services/devices/device";
import { displayFeaturesLimitationsMessageHDCamera } from "@/services/plan/limitation_popups";

interface Options extends ScreenOptions {
  model: Device;
}

const day = "cloud_date";
const time = "cloud_time";

/**
 * Asks from which moment on the user wants to see a cloud camera's stored video, in the hub's time.
 */
export default class CloudDate extends DatetimeView<Options> {
  /**
   * Worked out once, so drawing the form again proposes the same moment although time goes on.
   */
  readonly #start = getTempCloudDate() ?? getLatest();

  constructor(options: Options) {
    super({ ...options, noBinding: true });
  }

  override template(): Markup {
    const { ipCameraManagerSection: words, cancel } = texts;
    // A time field accepts two digits for each part only, so five past nine has to be "09:05".
    const clock = `${d2(this.#start.getHours())}:${d2(this.#start.getMinutes())}`;
    return html`<div class="stack">
      <h2 class="date-heading">${icon("icon-ic_cloud_video")}${words.IpCamerasManagerCloudInstructions}</h2>
      ${field({
        name: day,
        type: "date",
        label: words.IpCamerasManagerCloudDay,
        value: getDateInput(this.#start),
      })}
      ${field({ name: time, type: "time", label: words.IpCamerasManagerCloudTime, value: clock })}
      <div class="btn-container-bottom">
        ${button(cancel, {
          kind: "secondary",
          onTap: () => PubSubService.publish("routeBack"),
        })}
        ${button(words.IpCamerasManagerOk, { onTap: () => void this.#accept() })}
      </div>
    </div>`;
  }

  async #accept(): Promise<void> {
    const [date = "", clock = ""] = [day, time].map(
      (id) => this.find<HTMLInputElement>(`#${id}`)?.value,
    );
    const chosen = dateFromString(date, clock);
    // An entry that gives no valid date ends here without a message, before the noted date is
    // given up.
    if (Number.isNaN(chosen.getTime())) return;
    // The player prefers a noted date to the one in its route, so an old one would win over the
    // user's new choice.
    setTempCloudDate(undefined);
    const { Id = 0, PkId } = this.options.model.attributes;
    // Taken before the request, so that an answer that arrives after the user has left this screen
    // neither navigates nor shows a message.
    const { goTo, isHere } = fromHere();
    const found = await checkRecordingServiceAndExistance(Id, chosen);
    if (!isHere()) return;
    if (found === "found") goTo(`#ipCameraManagerCloud/${PkId}/${date}/${clock}`);
    else tell(found);
  }
}

/** The latest moment for which stored video can be expected. */
function getLatest(): Date {
  // A setting that is missing or 0 counts as one minute. With 5, a form opened at 14:30 proposes
  // 14:25, converted to the camera's time zone.
  const minutes = getSetting("cameramanagerCloudTimeInitialEarlierMinutesBeforeNow") || 1;
  return getDateWithCameraTimezone(new Date(Date.now() - minutes * 60_000));
}

function tell(found: Exclude<StoredVideo, "found">): void {
  // A failed check ends without a message from this screen.
  if (found === "failed") return;
  if (found === "none") {
    const { IpCamerasManagerCloudVideoTitle: title, popups } = texts.ipCameraManagerSection;
    const message = popups.cameraStreamingPopupMessageErrorNoCloudVideoInDate;
    showMessage({ title, message, button: texts.popupClose });
    return;
  }
  const featureName =
    found === "notInPlan"
      ? getText("featureLimitIpCameraCloudVideo")
      : getText("featureLimitIpCameraCloudVideoDate", { days: found.daysInPlan });
  displayFeaturesLimitationsMessageHDCamera({ featureName });
}
