import { ChoiceScreen } from "@/common/forms/choice_screen";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";
import { type DeviceOptions, goToPage } from "./device_page";

/**
 * The choice of one value for a device. It is kept in the draft until the device's page is saved.
 */
export abstract class DeviceChoice<
  Value,
  Options extends DeviceOptions = DeviceOptions,
> extends ChoiceScreen<Value, Options> {
  readonly draft: DeviceDraft;

  constructor(options: Options) {
    super(options);
    this.draft = options.model;
  }

  override async onShow(): Promise<void> {
    this.draft.editedBy(this, { isInside: true });
  }

  override leave(): void {
    goToPage(this.draft);
  }
}
