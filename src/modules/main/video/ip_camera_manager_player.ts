/*
 * Draws the screen of a cloud camera and passes the user's taps on to the player. If the route
 * names a day and a time, a `StoredPlayback` steers the shared `CloudPlayer`; otherwise the screen
 * drives that player itself as a live view. The player's "change" events lead to `#follow`, which
 * redraws and keeps the state for snapshots. Leaving the route or removing the view closes
 * everything.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { type Content, iconButton, renewed, slider } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { dateFromString, getFormattedDateTimeByPattern } from "@/lib/util";
import { cameramanagerPlayback as playback } from "@/services/cameras/cloud_playback";
import { getTempCloudDate, isViewingRecordedVideoAllowed } from "@/services/cameras/stored_video";
import type { Device } from "@/services/devices/device";
import { navigationState } from "@/services/navigation/navigation_state";
import { displayFeaturesLimitationsMessageHDCamera } from "@/services/plan/limitation_popups";
import { CloudPlayer } from "./cloud_player";
import { describeWindow } from "./hour_window";
import { PlayerFrame } from "./player_frame";
import { StoredPlayback } from "./stored_playback";

const { timeWithSecondsOnly } = codes.dateTimePatternTypes;

interface Options extends ScreenOptions {
  model: Device;
}

/** The live view of a cloud camera, or what its service has stored. */
export default class CloudCameraPlayer extends View<Options> {
  /**
   * Must stay the first field, since `#openStored` and the first value of `#phase` read it while
   * the fields are being set.
   */
  readonly #player = new CloudPlayer(this.options.model);
  readonly #frame = new PlayerFrame(this, 5000);
  readonly #stored = this.#openStored();
  /**
   * Stays true once a picture has come, also after the stream has ended.
   */
  #hadPicture = false;
  /**
   * The phase at the last "change", to tell a new phase from a mere new picture.
   */
  #phase = this.#player.phase;
  #isSnapshotBlocked = false;

  constructor(options: Options) {
    super({ ...options, noBinding: true });
    this.listenTo(this.#player, "change", this.#follow);
    if (this.#stored) this.listenTo(this.#stored, "change", this.renderSoon);
    const { popups } = texts.ipCameraManagerSection;
    const answers = {
      "cameramanager:snapshotSuccess": popups.cameraStreamingPopupMessageSuccessTakingSnapshot,
      "cameramanager:snapshotError":
        popups.cameraStreamingPopupMessageErrorTakingSnapshotPermissionsGeneric,
    };
    for (const [answer, text] of Object.entries(answers)) {
      this.listenTo(playback, answer, () => this.#tellOfSnapshot(text));
    }
    const leave = () => this.#close();
    // Closes as soon as the route changes, even if the view is removed later. Both may happen for
    // one screen, which `CloudPlayer.close` allows for by ignoring a second call.
    window.addEventListener("hashchange", leave, { signal: this.removal });
    this.whenRemoved(leave);
  }

  #openStored(): StoredPlayback | undefined {
    const { recordedDate, recordedTime } = this.options.params ?? {};
    // Either value alone isn't enough for a moment, so the screen then shows the live view.
    if (!recordedDate || !recordedTime) return undefined;
    // A noted date goes before the route's. `CloudDate` clears the note when the user accepts a
    // new choice, so that the route counts.
    const date = getTempCloudDate() ?? dateFromString(recordedDate, recordedTime);
    return new StoredPlayback(this.#player, date);
  }

  override onShow(): void {
    // Starts nothing if the plugin is already playing a camera.
    if (playback.isCameraPlaying()) return;
    if (this.#stored) this.#stored.start();
    else this.#player.play();
  }

  #close(): void {
    this.#stored?.close();
    this.#player.close();
  }

  /**
   * Runs with each picture as well as each phase, so what follows the first lines must be limited
   * to real changes.
   */
  #follow(): void {
    this.renderSoon();
    const { picture, phase } = this.#player;
    // Otherwise a snapshot whose answer got lost would block the next one.
    if (phase !== this.#phase) this.#isSnapshotBlocked = false;
    this.#phase = phase;
    // The first picture is drawn at once instead of by `renderSoon`, and the call to `keepBars`
    // comes after that. This happens once for each screen, not once for each stream.
    if (!picture || this.#hadPicture) return;
    this.#hadPicture = true;
    this.render();
    this.#frame.keepBars();
  }

  override template(): Markup {
    const { picture, phase } = this.#player;
    // The picture is an element that the frame loop has made, not part of a template, so its class
    // has to be added here. Adding it again changes nothing.
    picture?.classList.add("player-picture");
    return this.#frame.draw({
      picture: picture ?? nothing,
      ratio: getRatio(this.#player.camera),
      isLoading: phase === "loading",
      isPast: !this.#stored && phase === "over",
      top: this.#top(),
      bottom: this.#bottom(),
    });
  }

  #top(): Content {
    const { isHd } = this.#player;
    const { IpCamerasManagerCloudVideo } = texts.ipCameraManagerSection;
    // Undefined for the live view, which also selects the heading and leaves out the line with day
    // and hours.
    const shown = this.#stored && describeWindow(this.#stored.window);
    return html`<div class="player-text">
        <b>${shown ? IpCamerasManagerCloudVideo : texts.livevideo}</b>
        ${shown ? html`<span>${renewed(`${shown.day}, ${shown.hours}`)}</span>` : nothing}
      </div>
      <div class="player-buttons">
        ${iconButton("icon-ic_hd_video", texts.hd, {
          isPressed: isHd,
          onTap: () => this.#player.toggleQuality(this.#stored?.date),
        })}
        ${iconButton("icon-ic_cloud_video", IpCamerasManagerCloudVideo, {
          onTap: () => this.#navigateToCloudDate(),
        })}
      </div>`;
  }

  /**
   * Stored video gets the bar, the two hour buttons and a pause icon. The live view can't be
   * continued where it was, so its control shows a stop icon.
   */
  #bottom(): Content {
    const { phase, isMuted } = this.#player;
    const stored = this.#stored;
    const isRunning = phase !== "over";
    const halt = stored ? "icon-ic_pause" : "icon-ic_stop";
    return html`${stored ? bar(stored) : nothing}
      <div class="player-buttons">
        ${iconButton(isMuted ? "icon-ic_mute" : "icon-ic_unmute", "Sound", {
          isPressed: !isMuted,
          onTap: () => this.#player.toggleSound(),
        })}
        ${stored ? stepButton(stored, -1) : nothing}
        ${iconButton(isRunning ? halt : "icon-ic_play", getText("play"), {
          class: "player-control",
          isPressed: isRunning,
          onTap: () => this.#toggle(isRunning),
        })}
        ${stored ? stepButton(stored, 1) : nothing}
        ${iconButton("icon-ic_snapshot", texts.snapshot, { onTap: () => this.#takeSnapshot() })}
      </div>`;
  }

  /**
   * Stored video goes through `StoredPlayback` rather than straight to the player, since that
   * object holds the date at which to resume.
   */
  #toggle(isRunning: boolean): void {
    if (this.#stored) {
      if (isRunning) this.#stored.pause();
      else void this.#stored.resume();
    } else if (isRunning) this.#player.stop();
    else this.#player.play();
  }

  /**
   * Needs a picture at some time, not a running stream, so a stopped view still allows it. The
   * block ends in one of two ways: 2 seconds after an answer, or with the next change of phase in
   * `#follow`.
   */
  #takeSnapshot(): void {
    if (!this.#hadPicture || this.#isSnapshotBlocked) return;
    this.#isSnapshotBlocked = true;
    playback.takeSnapshot();
  }

  /**
   * Shows whether a snapshot worked. The next one can be taken when this message has disappeared.
   */
  #tellOfSnapshot(message: string): void {
    const duration = 2000;
    PubSubService.publish("openToast", { message, duration });
    this.after(duration, () => {
      this.#isSnapshotBlocked = false;
    });
  }

  #navigateToCloudDate(): void {
    if (!isViewingRecordedVideoAllowed()) {
      const featureName = getText("featureLimitIpCameraCloudVideo");
      displayFeaturesLimitationsMessageHDCamera({ featureName });
      return;
    }
    const { id } = this.options.model;
    if (this.#stored) navigationState.popRoute(`ipCameraManager/${id}`);
    // This also fires the "hashchange" listener from the constructor, so the stream ends before
    // the date screen is used.
    location.hash = `#ipCameraManagerCloudDate/${id}`;
  }
}

/**
 * A finger that has moved the slider can cause both "pointerup" and a change, so `drop` may be
 * called twice for one gesture. A touch that the browser takes over, for instance to scroll, ends
 * in `cancelSlide` instead.
 */
function bar(stored: StoredPlayback): Content {
  const time = getFormattedDateTimeByPattern(stored.date, timeWithSecondsOnly);
  // The slider reports no change if the finger has moved it away and back.
  return html`<div class="player-time" @pointerup=${() => stored.drop()}>
    <span>${renewed(time)}</span>
    ${slider({
      label: texts.ipCameraManagerSection.IpCamerasManagerCloudTime,
      value: stored.barValue,
      max: stored.barLength,
      valueText: time,
      onSlide: (value) => stored.slide(value),
      onChange: () => stored.drop(),
      onCancel: () => stored.cancelSlide(),
    })}
  </div>`;
}

/** A button to an earlier or later hour. Its label is that hour. */
function stepButton(stored: StoredPlayback, direction: 1 | -1): Content {
  const name = direction > 0 ? "icon-ic_next_video" : "icon-ic_previous_video";
  // The label comes from the same window that a tap leads to. While 00:20 is shown, the button
  // forward names the hour from 1 to 2.
  const { hours } = describeWindow(stored.windowAfter(direction));
  return iconButton(name, hours, { key: name, onTap: () => stored.moveByStep(direction) });
}

/** Returns the pictures' width divided by their height, from a resolution such as "1280x720". */
function getRatio(camera: Device): number {
  // "640x480" gives 1.33. A text without two numbers, or with a 0 in it, gives NaN, undefined or 0
  // for a part and falls back to 16:9.
  const [width, height] = (camera.get("RecResolution") || "1280x720")
    .toLowerCase()
    .split("x")
    .map(Number);
  return width && height ? width / height : 16 / 9;
}
