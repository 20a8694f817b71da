/*
 * Edits one number, the seconds between a lock sensor's reports, starting from the value in the
 * edited copy. A number from 30 to 127 goes into the draft along with the sensor's other settings,
 * and the device's page opens again. Anything else brings a toast and marks the field.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { texts } from "@/i18n/manager";
import { type DeviceOptions, goToPage } from "./device_page";
import { editedLockSensor } from "./lock_sensor";

/** How often a lock sensor reports, in seconds. */
export default class LockSensorReportingInterval extends FormScreen<"interval", DeviceOptions> {
  override onShow(): void {
    this.options.model.editedBy(this, { isInside: true, hasOwnEdits: this.hasOwnEdits });
  }

  override fields(): FormField<"interval">[] {
    return [
      {
        name: "interval",
        label: texts.devicesSection.secondsBetweenPolling,
        value: String(editedLockSensor()?.getSettings().reportingInterval ?? ""),
        inputMode: "numeric",
        maxLength: 3,
        enterKey: "done",
        action: html`<span class="field-unit">${texts.sec}</span>`,
      },
    ];
  }

  override cancel(): void {
    goToPage(this.options.model);
  }

  override check({ interval }: Entries<"interval">): readonly "interval"[] {
    // Takes the leading digits, so "45.5" counts as 45. Empty text gives NaN, which fails both
    // comparisons and is refused like 29 or 128.
    const seconds = Number.parseInt(interval, 10);
    if (seconds >= 30 && seconds <= 127) return [];
    PubSubService.publish(
      "openToast",
      texts.devicesSection.toastMessages.reportingIntervalMustBeBetween,
    );
    return ["interval"];
  }

  override async save({ interval }: Entries<"interval">): Promise<undefined> {
    const settings = editedLockSensor()?.getSettings();
    // If the edited device isn't a lock sensor, nothing is changed and the page stays open.
    if (!settings) return;
    const reportingInterval = Number.parseInt(interval, 10);
    this.options.model.change({ modifyDeviceParameters: { ...settings, reportingInterval } });
    goToPage(this.options.model);
  }
}
