/*
 * Shows recorded clips as a list and opens the one that is tapped. The clips belong to
 * eventsVideoManager: the constructor tells it which camera is meant and has it load them, and its
 * "sync" and "reset" events redraw the screen. Because a clip opens elsewhere, the list remembers
 * its place, which onShow restores and each redraw preserves.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { eventListState } from "@/common/events/event_list_state";
import {
  type ClipListOptions,
  openClip,
  redrawInPlace,
  returnToPlace,
} from "@/common/events/kept_place";
import { sectionHeader } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { HistoryEvent } from "@/services/history/history_event";
import { reportAction } from "@/services/phone/analytics";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import { eventsVideoManager } from "@/services/video/events_video_manager";
import { isSecurityClip, listClips } from "@/services/video/gallery_clips";
import { clipRow } from "./clip_row";
import { tellMissingRight } from "./video_utils";

const { VideoClipMessageEnded, RuleVideoClipMessageEnded } = codes.historyEvents;

/** The clips of all cameras of the hub, or of one. */
export default class VideoEventsList extends View<ClipListOptions> {
  constructor(options: ClipListOptions) {
    super(options);
    this.listenTo(eventsVideoManager, "sync reset", this.renderSoon);
    for (const source of [panelServicePackage, userManager]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    // Without an id in the address this is 0, for all cameras; "7" becomes 7. It is set before the
    // loading below, so that the clips fit the choice.
    eventsVideoManager.setPkId(Number(this.options.params?.id ?? 0));
    // After a clip was watched, the list is kept, so that the user finds the same place in it.
    const isKept = options.isReturn && eventsVideoManager.state === "received";
    // Both conditions count: coming back while the clips aren't in state "received" loads them
    // again, as does any fresh visit.
    if (!isKept) void eventsVideoManager.recoverData();
  }

  override onShow(): void {
    returnToPlace(this, eventsVideoManager);
    eventsVideoManager.keepCurrent(this);
  }

  /**
   * Every redraw passes through here, including those from renderSoon. The drawing itself is
   * handed over as a function, so that the helper can act before and after it.
   */
  override render(): this {
    redrawInPlace(this, () => super.render());
    return this;
  }

  override template(): Markup {
    return html`${sectionHeader(texts.videos)}
      ${eventListState(eventsVideoManager, {
        events: listClips(),
        row: (event) => this.#row(event),
        label: texts.videos,
        notice: texts.noVideos,
        icon: "video",
      })}`;
  }

  #row(event: HistoryEvent) {
    const { Header, dateOnly, timeOnly, UserName } = event.attributes;
    return clipRow({
      icon: getIcon(event),
      name: Header?.DeviceLabel ?? "",
      day: dateOnly,
      time: timeOnly ?? "",
      user: UserName,
      play: () => this.#play(event),
    });
  }

  #play(event: HistoryEvent): void {
    // Security clips play for every user; only the others need the right to watch recorded video.
    // As the check is made at the tap, rows appear even for clips that the user may not play.
    if (!isSecurityClip(event) && !userManager.canCurrentUserSeeComfortVideo()) {
      tellMissingRight("video-recorded");
      return;
    }
    openClip(this, eventsVideoManager, event.get("ImageGroupId"));
    reportAction("video_playRecordedVideoIPD");
  }
}

/** Returns the icon for what made the camera record. */
function getIcon(event: HistoryEvent): string {
  // A partial video comes first, so its icon wins over the one for the event code. If the field is
  // missing, the result is undefined and the code decides.
  const isPartial = event.get("familyStatusFont")?.includes("icon-ic_partial_video");
  if (isPartial) return "icon-ic_partial_video red_icon";
  const code = event.get("EventCodeId");
  if (code === RuleVideoClipMessageEnded) return "icon-ic_smart_rules";
  // Both kinds share one icon, and only VideoClipMessageEnded makes it red. Any unknown code gets
  // the plain one.
  return code === VideoClipMessageEnded ? "icon-ic_rec_video red_icon" : "icon-ic_rec_video";
}
