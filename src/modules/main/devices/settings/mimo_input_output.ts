import type { Choice } from "@/common/forms/choice_screen";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { type SmokeCannonEndpoints, ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import { DeviceChoice } from "./device_choice";
import type { DeviceOptions } from "./device_page";
import { endpointName, firstOf, kindOfUse } from "./module_rows";

interface UseOptions extends DeviceOptions {
  use: keyof SmokeCannonEndpoints;
}

/** Which endpoint of a module serves one end of its smoke cannon. */
export default class MimoInputOutput extends DeviceChoice<number, UseOptions> {
  readonly #use = this.options.use;

  override choices(): Choice<number>[] {
    const kind = kindOfUse(this.#use);
    return [1, 2].map((number) => ({
      value: firstOf(kind) + number - 1,
      label: endpointName(kind, number),
    }));
  }

  override chosen(): number | undefined {
    return this.#endpoints?.[this.#use];
  }

  override choose(endpoint: number): void {
    if (!this.#endpoints) return;
    const smokeCannonEndpointsConfigurations = { ...this.#endpoints, [this.#use]: endpoint };
    editedDevice.changeAdditionalData({ smokeCannonEndpointsConfigurations });
  }

  get #endpoints(): SmokeCannonEndpoints | undefined {
    const module = editedDevice.getCopy();
    return module instanceof ZwaveMimo ? module.getSmokeCannonEndpointsConfigurations() : undefined;
  }
}
