/*
 * Lists the result of findMissingDevices(), which is read anew at each render from the temporary
 * data that the update left and from the present devices. If none is found, just the explanation
 * remains.
 */
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { deviceFace } from "@/common/device_face";
import { list, listRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device } from "@/services/devices/device";
import { findMissingDevices } from "./zwave_network";

/** The devices that the last network update didn't find. */
export default class MissingDevices extends View<ScreenOptions> {
  override template(): Markup {
    const devices = findMissingDevices();
    return html`<div class="stack">
      <p class="muted">${texts.settings.zwaveNetworkUpdateFailedDevicesText}</p>
      ${devices.length ? list(devices.map(row)) : nothing}
    </div>`;
  }
}

/**
 * The row is for reading, so it gets no tap handler.
 */
function row(device: Device) {
  const { icon, name, kind } = deviceFace(device);
  return listRow({ picture: icon, title: name, subtitle: kind, still: true });
}
