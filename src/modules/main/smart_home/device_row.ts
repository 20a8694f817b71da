import { html, nothing } from "lit-html";
import { deviceFace } from "@/common/device_face";
import { swatch } from "@/common/swatch";
import { badge, type Content, controlRow, icon, listRow, spinner } from "@/common/templates";
import { findText, getText, texts } from "@/i18n/manager";
import { isFeatureSupported } from "@/lib/zwave_util";
import { batterySign } from "@/modules/main/devices/list/signs";
import type { Device } from "@/services/devices/device";
import { ZwaveLedBulb } from "@/services/devices/kinds/zwave_led_bulb";
import { isDark, readLight, warmWhite } from "./bulb_light";
import { onOff } from "./device_controls";
import { isConnected, isUpToDate, parentOf } from "./device_state";
import { deviceWish, isAwaited } from "./device_wish";
import { controlOf, getDeviceState, isSwitchedOn } from "./kinds";
import { mayControl, openDevice } from "./opening";

/** A device's row in the list of all devices, or in the list of one device and its channels. */
export function deviceRow(device: Device, isInMainList: boolean): Content {
  const face = deviceFace(device);
  const opensNothing = !controlOf(device);
  return listRow({
    key: device.id,
    picture: picture(device),
    class: look(device),
    title: face.name,
    subtitle: tagLine(device),
    value: state(device),
    still: opensNothing,
    chevron: !opensNothing,
    onTap: () => openDevice(device, isInMainList),
  });
}

/** The row of a power strip's outlet, or of the strip itself, which switches all outlets. */
export function outletRow(device: Device, redraw: () => void): Content {
  const wish = deviceWish(device, onOff);
  const strip = parentOf(device);
  const pending = wish.pending ?? (strip && deviceWish(strip, onOff).pending);
  const isPending = pending !== undefined;
  return controlRow({
    key: device.id,
    picture: picture(device),
    class: look(device),
    title: strip ? device.get("Name") : texts.ZWavePowerStrip,
    subtitle: tagLine(device),
    value: html`<span class="row-signs">
      ${supply(device)}${isPending ? spinner(getText("loading")) : nothing}
    </span>`,
    control: "switch",
    checked: pending ?? wish.shown,
    pending: isPending,
    onChange(isOn) {
      if (mayControl(device)) void wish.ask(isOn);
      else redraw();
    },
  });
}

const look = (device: Device) => (isUpToDate(device) ? "" : "is-outdated");

function picture(device: Device): Content {
  const { icon: kind } = deviceFace(device);
  if (device.isMultiChannelEndpoint()) {
    const isOn = isUpToDate(device) && isSwitchedOn(device);
    return html`<span class=${isOn ? "endpoint is-on" : "endpoint"}>${icon("endpoint")}${kind}</span>`;
  }
  return device.get("glassBreakBrokenState") ? html`<span class="red_icon">${kind}</span>` : kind;
}

/**
 * The name of the device's kind. For a device with several channels `deviceFace` would only say
 * that it has them.
 */
const tagLine = (device: Device) =>
  device.get("subType") ? findText(device.getSubTypeName()) : deviceFace(device).kind;

/** What the device reports, with a spinner while a requested state hasn't been reported yet. */
function state(device: Device): Content {
  const isOnline = isConnected(device);
  const { text, tone } = (isOnline && getDeviceState(device)) || {};
  return html`<span class="row-signs">
    ${supply(device)}${isAwaited(device) ? spinner(getText("loading")) : nothing}
    ${isOnline && device instanceof ZwaveLedBulb ? glow(device) : nothing}
    ${text ? badge(text, tone) : nothing}
  </span>`;
}

/**
 * The colour of a bulb that is on. A bulb that doesn't report its colour is shown as warm white.
 */
function glow(bulb: ZwaveLedBulb): Content {
  const { color, level } = readLight(bulb);
  if (!level) return nothing;
  return swatch(isDark(color) ? warmWhite : color);
}

function supply(device: Device): Content {
  const { batteryLevel, glassBreakBrokenState } = device.attributes;
  const { brokenGlassDetected } = texts.devicesSection.brokenGlassDetector;
  const hasBattery = isFeatureSupported(device, "COMMAND_CLASS_BATTERY");
  const connection = isConnected(device)
    ? hasBattery && batterySign(batteryLevel, device.hasLowBattery())
    : icon("icon-ic_lost_connection", getText("connectionLost"), "red_icon");
  return html`${connection || nothing}
    ${glassBreakBrokenState ? icon("icon-glass_broken", brokenGlassDetected, "red_icon") : nothing}`;
}
