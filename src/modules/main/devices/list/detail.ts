import { type Markup, View } from "@/base/view";
import { intro } from "@/common/templates";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device } from "@/services/devices/device";

declare module "@/services/devices/device" {
  interface DeviceFields {
    title?: string;
    description?: string;
  }
}

/** Shows the title and description of a record. Devices have neither, and no link leads here. */
export default class Detail extends View<ScreenOptions & { model: Device }> {
  override template(): Markup {
    const { title, description } = this.options.model.attributes;
    return intro(title, description, "account");
  }
}
