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
  spinner,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubState } from "@/services/hub/panel_state";
import { allWishes, type Wish } from "@/services/hub/wish";
import { leaveWhenGone } from "./deletions";
import { isConnected } from "./device_state";
import { type DeviceControl, deviceWish } from "./device_wish";

interface ControlOptions extends ViewOptions {
  model: Device;
}

interface ControlPicture {
  /** The device's name with what leads over to its state. */
  title?: string;
  /** What the device reports. What it reported before it was lost may be otherwise by now. */
  state: Content;
  picture: Content;
  /** The picture shows what the user chooses, not what the device reports. */
  isChoice?: boolean;
  /** On, locked or closed: what can be left so. */
  isActive?: boolean;
  isAlarming?: boolean;
  /** Lasts until somebody sees to it, so that it is told of a device that can't be heard, too. */
  isLasting?: boolean;
  /** On its way, as it reports itself. */
  isMoving?: boolean;
  /** What it was asked for and hasn't reported yet, in words. */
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

  /** Where there is something to be asked for. */
  protected control?(): DeviceControl<Value, Kind>;

  /** As it is by now: a device may turn out to be of another kind. */
  get device(): Kind {
    return (devicesManager.getDeviceByPkId(this.#id) ?? this.options.model) as Kind;
  }

  get wish(): Wish<Value> {
    return deviceWish(this.device, this.control?.() as DeviceControl<Value, Kind>);
  }

  override template(): Markup {
    return html`<div class="control">${this.content()}</div>`;
  }

  /** All devices are listened to already. */
  protected override followData(): void {}

  /** Says what is under way, if anything. */
  protected awaited(say: (value: Value) => Content): Content {
    const { pending } = this.wish;
    return pending === undefined ? undefined : say(pending);
  }

  /** Leads over to the device's state. One without a name goes by its kind. */
  protected get nameIs(): string {
    const { name, kind } = deviceFace(this.device);
    return `${name || kind} ${texts.is}`;
  }

  protected picture(options: ControlPicture): Content {
    const { device } = this;
    const isOnline = isConnected(device);
    const isTold = isOnline || options.isLasting;
    const look = {
      "is-active": options.isActive && isOnline,
      "is-alarming": options.isAlarming && isTold,
      "is-awaited": options.awaited !== undefined || (options.isMoving && isOnline),
      "is-offline": !isOnline,
    };
    const { title = device.get("Name"), state, note, awaited } = options;
    const lostPicture = icon("icon-ic_lost_connection");
    return html`<div class=${classes("control-state", look)}>
      <div class="control-figure">${isTold || options.isChoice ? options.picture : lostPicture}</div>
      <div role="status">
        <h2>${fitted(isTold ? title : device.get("Name"))}</h2>
        <p class="control-word">${fitted(isTold ? state : getText("connectionLost"))}</p>
        <p class="muted">
          ${isTold ? this.lostSign() : nothing}
          ${awaited === undefined ? (isTold && note) || nothing : html`${spinner(getText("loading"))}${awaited}`}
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

/** The buttons of a control screen, at its end. */
export const commands = (...content: Content[]): Content =>
  html`<div class="control-commands">${content}</div>`;

interface CommandOptions extends Pick<ButtonOptions, "disabled"> {
  onTap(): void;
  isQuiet?: boolean;
}

/** A command that is found in the dark. */
export const command = (label: string, { isQuiet, onTap, disabled }: CommandOptions): Content =>
  button(label, { kind: isQuiet ? "secondary" : "primary", wide: true, disabled, onTap });
