import { html } from "lit-html";
import { icon, renewed } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { isOffline } from "@/services/hub/offline_message";
import { panelSettings } from "@/services/hub/panel_settings";
import { runtimeService } from "@/services/phone/runtime_service";

/** Whether this is the device that was chosen for the home. */
export function isDefault({ id }: Device): boolean {
  return sameId(id, panelSettings.get("Value")?.DefaultTemperatureDevice?.PkId);
}

/**
 * Returns the style class for a temperature. The thresholds are in Celsius, whatever unit is shown.
 */
function rate(celsius: number): string {
  const { cold, hot } = runtimeService.get("temperatureThreshold") ?? { cold: 15, hot: 25 };
  if (celsius < cold) return "status-temp-cold";
  return celsius > hot ? "status-temp-hot" : "status-temp-ok";
}

/**
 * Shows the temperature of the device that was chosen for the home. A tap opens the list of all
 * devices that report a temperature.
 */
export function temperatureButton() {
  const device = devicesManager.getTemperatureDevices().find(isDefault);
  const celsius = device?.getTemperatureLevel() ?? undefined;
  const label = html`<span class="visually-hidden">${getText("temperature")}</span>`;
  // An offline extender no longer reports what its devices measure.
  if (!device || celsius === undefined || isOffline(device.get("PanelId") ?? "")) {
    return html`<a class="temperature" href="#temperature">
      ${label}${icon("icon-ic_default_temperature3")}
    </a>`;
  }
  const reading = device.getTemperatureLevel(panelSettings.isCelsiusFormat());
  // Screen readers announce changes in this part of the page, but a new temperature isn't worth it.
  return html`<a class="temperature ${rate(celsius)}" href="#temperature" aria-live="off"
    >${label}<span>${renewed(reading)}<sup>${panelSettings.getScaleString()}</sup></span></a
  >`;
}
