/*
 * Base for the set-up screens of an infrared extender. It draws again when the held devices
 * change, and subclasses get the extender through `findDevice`, so that they don't keep a replaced
 * model.
 */
import { View } from "@/base/view";
import type { ScreenOptions } from "@/lib/screen_router";
import { leaveWhenDevicesGo } from "@/modules/main/smart_home/deletions";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";

export interface ExtenderOptions extends ScreenOptions {
  model: Device;
}

/** A screen of an infrared extender's set-up. */
export abstract class ExtenderScreen extends View<ExtenderOptions> {
  readonly params = this.options.params ?? {};
  /**
   * Supplies the id for the lookup, and is itself the fallback once the extender is gone.
   */
  readonly #known = this.options.model;

  constructor(options: ExtenderOptions) {
    super(options);
    this.listenTo(devicesManager, "change reset", this.renderSoon);
    leaveWhenDevicesGo(this);
  }

  /** Returns the extender's present model, which polls may replace. */
  findDevice = (): Device => devicesManager.getDeviceByPkId(this.#known.id) ?? this.#known;

  protected override followData(): void {}
}
