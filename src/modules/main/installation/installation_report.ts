/*
 * Lists the devices of the last installation in two sections, the new ones and those that existed
 * before, with signal and battery. Devices and end date are read from the installation tool
 * service at every render, and the view itself remembers only whether it is fetching. If the
 * service has no devices when the screen is shown, they are fetched first. A report that arrives
 * later is drawn through the service's event.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import {
  type Content,
  classIcon,
  emptyList,
  list,
  listRow,
  sectionHeader,
  waiting,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { installationToolService } from "@/services/installation/installation_tool_service";
import type { InstallationReport } from "@/wire/installer";
import { signalLook } from "./signal_look";

type InstalledDevice = InstallationReport["devices"][number];

const { NestThermostat, CameramanagerCamera, ProvisionCamera } = codes.deviceTypes;
const { dateOnly, timeOnly } = codes.dateTimePatternTypes;
/**
 * Devices of these types get no battery icon, whatever level the report gives.
 */
const withoutBattery: readonly number[] = [NestThermostat, CameramanagerCamera, ProvisionCamera];

/** What an installer added and tested in the last installation. */
export default class InstallationReportScreen extends View<ScreenOptions> {
  /**
   * While this is true, the waiting sign replaces the message that there are no devices, which
   * would be premature.
   */
  #isFetching = false;

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(installationToolService, "installationReportReceived", this.renderSoon);
    this.listenTo(installationToolService, "installationReportEmailSent", () =>
      PubSubService.publish("openToast", texts.installationTool.toasts.emailWasSent),
    );
  }

  /** Loads the report if the app doesn't have it, such as after a restart. */
  override async onShow(): Promise<void> {
    if (installationToolService.getInstalledDevices().length) return;
    this.#isFetching = true;
    this.render();
    await installationToolService.getInstallationReport(false);
    this.#isFetching = false;
    // The user may have left during the request, and a removed view must not be drawn.
    if (!this.isRemoved) this.render();
  }

  override template(): Markup {
    if (this.#isFetching) return html`${waiting()}`;
    if (!installationToolService.getInstalledDevices().length) {
      return html`${emptyList({ icon: "devices", title: texts.devicesSection.noDevicesFound })}`;
    }
    const { newlyAdded, existingDevices } = texts.installationTool;
    const endDate = installationToolService.getInstallationEndDate();
    // Joins date and time with a comma. Without an end date, both parts are filtered out and an
    // empty string remains.
    const time = [dateOnly, timeOnly]
      .map((pattern) => endDate && getFormattedDateTimeByPattern(endDate, pattern))
      .filter(Boolean)
      .join(", ");
    return html`${this.#section(newlyAdded, false, time)}${this.#section(existingDevices, true, time)}`;
  }

  #section(title: string, isExisting: boolean, time: string): Content {
    // A device without the `isExisting` flag counts as newly added.
    const devices = installationToolService
      .getInstalledDevices()
      .filter((device) => (device.isExisting ?? false) === isExisting);
    if (!devices.length) return nothing;
    return html`${sectionHeader(title)}${list(
      devices.map((device) => row(device, time)),
      title,
    )}`;
  }
}

/**
 * The time is the end of the whole installation, so it is the same in every row.
 */
function row(device: InstalledDevice, time: string): Content {
  const { icon, name, kind } = deviceFace({ Type: device.deviceType, Name: device.Name });
  return listRow({
    still: true,
    picture: icon ?? nothing,
    title: name,
    subtitle: html`${kind}<br />${time}`,
    signs: html`<span class="row-signs">${signalLook(device.rfLevel)}${battery(device)}</span>`,
  });
}

function battery({ deviceType, batteryLevel: level }: InstalledDevice): Content {
  // Checks the type rather than truthiness: a level of 0 still gets the empty icon, while a
  // missing level gets none.
  if (withoutBattery.includes(deviceType) || typeof level !== "number") return nothing;
  return classIcon(batteryLook(level), `${getText("batteryLevel")} ${level}%`);
}

/**
 * The limits rise, so the order of the checks matters. For example, 4 is empty, 5 and 25 are red,
 * 26 and 49 orange, 50 and 74 green, and 75 is full.
 */
function batteryLook(level: number): string {
  if (level <= 4) return "icon-ic_empty light_grey_icon";
  if (level <= 25) return "icon-ic_25 red_icon";
  if (level < 50) return "icon-ic_50 orange_icon";
  if (level < 75) return "icon-ic_75 green_icon";
  // 101 stands for a device without a battery level.
  return level === 101 ? "icon-ic_empty" : "icon-ic_full green_icon";
}
