import { html, nothing } from "lit-html";
import { type Markup, View, type ViewOptions } from "@/base/view";
import { deviceFace } from "@/common/device_face";
import {
  type ButtonOptions,
  button,
  type Content,
  classes,
  fitted,
  icon,
  renewed,
  spinner,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubState } from "@/services/hub/panel_state";
import { allWishes, type Wish } from "@/services/hub/wish";
import { leaveWhenGone } from "./deletions";
import { isConnected, isUpToDate } from "./device_state";
import { type DeviceControl, deviceWish } from "./device_wish";

interface ControlOptions extends ViewOptions {
  model: Device;
}

interface ControlPicture {
  /** The heading above `state`. By default the device's name. */
  title?: string;
  /** What the device reports. It isn't shown while it may have changed since. */
  state: Content;
  picture: Content;
  /** Shown until the state is known, if the icon of the device's kind looks like one of its states. */
  unknown?: Content;
  /** The picture shows what the user chooses, not what the device reports. */
  isChoice?: boolean;
  /** Whether the device is on, locked or closed. */
  isActive?: boolean;
  isAlarming?: boolean;
  /** The state lasts until somebody deals with it, such as broken glass. So it is always shown. */
  isLasting?: boolean;
  /** Whether the device reports that it is moving. */
  isMoving?: boolean;
  /** The requested state that the device hasn't reported yet, in words. */
  awaited?: Content;
  note?: Content;
}

/** Controls one device: a picture of what it reports, and commands within the thumb's reach. */
export abstract class ControlScreen<
  Value = unknown,
  Kind extends Device = Device,
> extends View<ControlOptions> {
  readonly #id = this.options.model.id;

  constructor(options: ControlOptions) {
    super(options);
    this.listenTo(devicesManager, "change add reset", this.renderSoon);
    this.listenTo(hubState, "change", this.renderSoon);
    leaveWhenGone(this, this.#id);
    this.listenTo(allWishes, "change", this.render);
  }

  abstract content(): Content;

  /** How the device is controlled. Missing for devices that only report something. */
  protected control?(): DeviceControl<Value, Kind>;

  /** The device's present model, since polls may replace it by one of another kind. */
  get device(): Kind {
    return (devicesManager.getDeviceByPkId(this.#id) ?? this.options.model) as Kind;
  }

  get wish(): Wish<Value> {
    return deviceWish(this.device, this.control?.() as DeviceControl<Value, Kind>);
  }

  override template(): Markup {
    return html`<div class="control">${this.content()}</div>`;
  }

  /** Adds no listeners, since the constructor listens to all devices. */
  protected override followData(): void {
    if (this.control) this.wish.look();
  }

  /** Describes the requested state that the device hasn't reported yet, if there is one. */
  protected awaited(say: (value: Value) => Content): Content {
    const { pending } = this.wish;
    return pending === undefined ? undefined : say(pending);
  }

  /**
   * The start of a sentence that the state below completes, such as "Lamp is". A device without a
   * name is called by its kind.
   */
  protected get nameIs(): string {
    const { name, kind } = deviceFace(this.device);
    return `${name || kind} ${texts.is}`;
  }

  protected picture(options: ControlPicture): Content {
    const { device } = this;
    const isOnline = isConnected(device);
    const isCurrent = isUpToDate(device);
    const isStateShown = isCurrent || options.isLasting;
    const look = {
      "is-active": options.isActive && isCurrent,
      "is-alarming": options.isAlarming && isStateShown,
      "is-awaited": options.awaited !== undefined || (options.isMoving && isCurrent),
      "is-offline": !isOnline,
    };
    const { title = device.get("Name"), state, note, awaited } = options;
    const [unknown, sign] = isOnline
      ? [options.unknown ?? deviceFace(device).icon, spinner(getText("loading"))]
      : [icon("icon-ic_lost_connection"), getText("connectionLost")];
    return html`<div class=${classes("control-state", look)}>
      <div class="control-figure">${isStateShown || options.isChoice ? options.picture : unknown}</div>
      <div role="status">
        <h2>${fitted(isStateShown ? title : device.get("Name"))}</h2>
        <p class="control-word">${fitted(isStateShown ? state : sign)}</p>
        <p class="muted">
          ${isStateShown ? this.lostSign() : nothing}
          ${awaited === undefined ? renewed((isStateShown && note) || nothing) : html`${spinner(getText("loading"))}${renewed(awaited)}`}
        </p>
      </div>
    </div>`;
  }

  protected lostSign(): Content {
    if (isConnected(this.device)) return nothing;
    return html`<span class="lost-sign">
      ${icon("icon-ic_lost_connection")}${getText("connectionLost")}
    </span>`;
  }
}

/** The buttons at the lower end of a control screen. */
export const commands = (...content: Content[]): Content =>
  html`<div class="control-commands">${content}</div>`;

interface CommandOptions extends Pick<ButtonOptions, "disabled"> {
  onTap(): void;
  isQuiet?: boolean;
}

/** A large button for a command, which is easy to find in the dark. */
export const command = (label: string, { isQuiet, onTap, disabled }: CommandOptions): Content =>
  button(label, { kind: isQuiet ? "secondary" : "primary", wide: true, disabled, onTap });
