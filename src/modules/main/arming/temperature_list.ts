/*
 * Shows the reading of the home's chosen device on top and below it a row for each device with a
 * thermometer. Devices, hub state, settings and service package all feed the same template, so a
 * change in one of them draws the whole screen again. A tap on a row saves the choice and goes
 * back.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { emptyList, icon, listRow, recordList, renewed, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { isUpToDate } from "@/modules/main/smart_home/device_state";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { generalService } from "@/services/settings/general_service";
import { isDefault } from "./temperature_button";

/**
 * Lists what all devices with a thermometer measure. A tap chooses the device whose temperature the
 * home screen shows.
 */
export default class TemperatureList extends View<ScreenOptions> {
  constructor(options: ScreenOptions) {
    super(options);
    for (const source of [devicesManager, hubState, panelSettings, panelServicePackage]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  override template(): Markup {
    // Until the devices are known, an empty list would wrongly say that there are none.
    if (!devicesManager.isKnown()) return waiting();
    const devices = devicesManager.getTemperatureDevices();
    const chosen = devices.find(isDefault);
    return html`<div class="temperature-head">
        ${
          chosen
            ? html`<p>${renewed(reading(chosen))}</p>
              <p class="muted">${renewed(chosen.get("Name"))}</p>`
            : icon("icon-ic_default_temperature3")
        }
      </div>
      ${
        devices.length
          ? this.#list(devices)
          : emptyList({ icon: "devices", title: texts.devicesSection.noDevicesFound })
      }`;
  }

  #list(devices: Device[]): Markup {
    // Choosing needs the hub's settings to be loaded and the plan to allow it. Otherwise the rows
    // only show readings.
    const canChoose =
      panelSettings.has("Value") &&
      panelServicePackage.isActionAllowed("ManageTemperatureSettings");
    return recordList(
      devices,
      ({ id }) => id,
      (device) =>
        listRow({
          picture: html`<span class="temperature-reading">${renewed(reading(device))}</span>`,
          title: device.get("Name"),
          current: isDefault(device),
          still: !canChoose,
          onTap: () => choose(device),
        }),
      texts.temperature,
    );
  }
}

/**
 * Gives "--" with the unit for a device that isn't up to date, and the unit alone if an up-to-date
 * device has no level. `??` keeps a level of 0, which `||` would drop.
 */
function reading(device: Device): string {
  const isCelsius = panelSettings.isCelsiusFormat();
  const level = isUpToDate(device) ? device.getTemperatureLevel(isCelsius) : "--";
  return `${level ?? ""}${panelSettings.getScaleString()}`;
}

function choose(device: Device): void {
  const { Id = 0, Name = "", Type = 0, PkId = 0 } = device.attributes;
  void generalService.setPanelDataTemperature({ device: { Id, Name, Type, PkId } });
  // Goes back without waiting for the save to finish.
  PubSubService.publish("routeBack");
}
