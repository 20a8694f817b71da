/*
 * Plays an installation report as a slide show, in which `start` opens a popup for the first
 * device at once and a timer replaces it every four seconds, until the list is empty or the user
 * leaves the report's page.
 */
import { openPopup, type PopupHandle } from "@/lib/popups";
import { devicesManager } from "@/services/devices/devices_manager";
import type { InstallationReport } from "@/wire/installer";

const page = "#settings/installationReport";
const stepTime = 4000;

/** Shows the devices of a report one after the other, over the report itself, until the user ends it. */
export class ReportReplay {
  #timer: ReturnType<typeof setInterval> | undefined;
  #popup: PopupHandle | undefined;

  start(devices: InstallationReport["devices"]): void {
    this.stop();
    // The steps take devices off this copy, so the report keeps its own list.
    const left = [...devices];
    const step = () => {
      this.#popup?.close();
      const installedDevice = left.shift();
      if (!installedDevice || location.hash !== page) {
        this.stop();
        return;
      }
      const device = devicesManager.getDeviceByPkId(installedDevice.devicePkId);
      if (!device) return;
      this.#popup = openPopup("signalStrengthTestPopup", undefined, () => this.stop(), {
        showReport: true,
        device,
        installedDevice,
      });
    };
    // Must come before the first step, which ends the replay on any other page.
    location.hash = page;
    step();
    this.#timer = setInterval(step, stepTime);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#popup?.close();
    this.#popup = undefined;
  }
}
