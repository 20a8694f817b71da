/*
 * Shows a hub camera's live view or a recorded clip in the same frame, depending on `isLive`. The
 * `IpdPlayer` holds the state: its "change" events lead to `#follow`, which redraws from the
 * player's present phase and picture. The control only calls the player's `toggle`, and the new
 * look comes back through the next "change". The player starts when the screen is shown, is
 * suspended when the route changes, and is closed when the view is removed.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { badge, type Content, classes, iconButton } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { dataModel } from "@/services/session/data_model";
import { emailService } from "@/services/video/email_service";
import { isSecurityClip } from "@/services/video/gallery_clips";
import { IpdPlayer } from "@/services/video/ipd_player";
import { PlayerFrame } from "./player_frame";

interface Options extends ScreenOptions {
  isLive: boolean;
}

/** The live view of a camera of the hub, or a clip that one has recorded. */
export default class IpdPlayerScreen extends View<Options> {
  /**
   * The route's `id` names the camera or the clip, depending on the first argument.
   */
  readonly #player = new IpdPlayer(
    this.options.isLive ? "camera" : "video",
    this.options.params?.id,
  );
  readonly #frame = new PlayerFrame(this, 4000);
  /**
   * The phase at the last "change", so that `#follow` can tell a new phase from a new picture.
   */
  #phase = this.#player.phase;

  constructor(options: Options) {
    super(options);
    this.listenTo(this.#player, "change", this.#follow);
    this.listenTo(emailService, "doToast", () => {
      const { shortEmailConfirmationMessage } = texts;
      const address = dataModel.session.get("username");
      PubSubService.publish("openToast", `${shortEmailConfirmationMessage}${address}`);
    });
    // The next screen may take long to load. This one stays on show until then, but stops playing.
    const leave = () => this.#player.suspend();
    window.addEventListener("hashchange", leave, { signal: this.removal });
    // Closing waits for the removal, because the screen may still be visible after the route has
    // changed and is drawn from this player.
    this.whenRemoved(() => this.#player.close());
  }

  override onShow(): void {
    this.#player.play();
  }

  /**
   * Every change redraws the screen, but only a new phase calls `keepBars`. Otherwise each new
   * picture of a running stream would do so too.
   */
  #follow(): void {
    this.render();
    const { phase } = this.#player;
    if (phase !== this.#phase) this.#frame.keepBars();
    this.#phase = phase;
  }

  override template(): Markup {
    const { picture, phase } = this.#player;
    // Any phase besides these two counts as halted, for the control as well as for the recording
    // mark.
    const isRunning = phase === "loading" || phase === "playing";
    const title = this.options.isLive ? texts.livevideo : texts.videoplayer;
    // The picture is an address for an image element here, not an element as in the cloud camera's
    // screen. Only a live view that is over counts as past; a clip at its end doesn't.
    return this.#frame.draw({
      picture: picture ? html`<img class="player-picture" src=${picture} alt=${title} />` : nothing,
      ratio: 4 / 3,
      isLoading: phase === "loading",
      isPast: this.options.isLive && phase === "over",
      top: this.options.isLive ? this.#describeCamera(isRunning) : this.#describeClip(),
      bottom: this.#control(isRunning),
    });
  }

  #describeCamera(isRunning: boolean): Content {
    // The name stays empty if the player has no camera.
    return html`<div class="player-text">
        <b>${this.#player.camera?.get("Name")}</b>
        <span>${texts.livevideo}</span>
      </div>
      <span class=${classes("rec", { "rec-on": isRunning })}>${texts.rec}</span>`;
  }

  #describeClip(): Content {
    const { clip } = this.#player;
    // Without a clip the upper bar has no text; a "change" after the clip has come fills it in.
    if (!clip) return nothing;
    return html`<div class="player-text">
        <b>${clip.get("Header")?.DeviceLabel}</b>
        <span>${texts.videoplayer}</span>
        ${isSecurityClip(clip) ? badge(texts.securitysystem, "alarm") : nothing}
      </div>
      <div class="player-text is-end">
        <b>${clip.get("timeOnly")}</b>
        <span>${clip.get("dateOnly")}</span>
      </div>`;
  }

  #control(isRunning: boolean): Content {
    // A clip shows a pause icon while it runs, the live view a stop icon.
    const halt = this.options.isLive ? "icon-ic_stop" : "icon-ic_pause";
    return iconButton(isRunning ? halt : "icon-ic_play", getText("play"), {
      class: "player-control",
      isPressed: isRunning,
      onTap: () => this.#player.toggle(),
    });
  }
}
