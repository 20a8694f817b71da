import { ChoiceScreen } from "@/common/forms/choice_screen";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";
import { navigationState } from "@/services/navigation/navigation_state";
import type { DeviceOptions } from "./device_page";

/** One of several things for a device. The choice waits in the draft until the device's page is saved. */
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

  /** After a reload the device's page isn't there to go back to, and only there the choice is saved. */
  override next(): string | undefined {
    const page = `controls/device/${this.draft.get("PkId")}`;
    return navigationState.getRouteHistoryStack().includes(page) ? undefined : `#${page}`;
  }
}
