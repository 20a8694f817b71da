/*
 * Shows two independent switches, for the day and the night mode, over one draft. A tap changes
 * the draft at once, and the device's page saves it later, so this screen sends no request and
 * needs no button of its own.
 */
import { type Markup, View } from "@/base/view";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";
import type { DeviceOptions } from "./device_page";

/** The arm modes in which a sensor is active, besides "Away". */
export default class DeviceArmMode extends View<DeviceOptions> {
  readonly #draft: DeviceDraft = this.options.model;

  override onShow(): void {
    this.#draft.editedBy(this, { isInside: true });
  }

  override template(): Markup {
    const { dayMode, dayArmTypeSubtitle, nightMode, nightArmTypeSubtitle } = texts.devicesSection;
    // Builds both switches from a field's name, so reading and writing can't refer to different
    // fields. A missing field shows as off.
    const flag = (field: "dayPartition" | "nightPartition") => ({
      isOn: Boolean(this.#draft.get(field)),
      onChange: (isOn: boolean) => this.#draft.change({ [field]: isOn }),
    });
    return settingRows([
      { label: dayMode, note: dayArmTypeSubtitle, flag: flag("dayPartition") },
      { label: nightMode, note: nightArmTypeSubtitle, flag: flag("nightPartition") },
    ]);
  }
}
