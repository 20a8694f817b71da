/*
 * Lets the user pick which of two inputs or two outputs serves a function of the smoke cannon. The
 * function decides between inputs and outputs. The current endpoint is read from the edited copy,
 * and a new one goes into that copy's additional data unless rules use the module.
 */
import type { Choice } from "@/common/forms/choice_screen";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { type SmokeCannonEndpoints, ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import { DeviceChoice } from "./device_choice";
import type { DeviceOptions } from "./device_page";
import { endpointName, firstOf, isKeptByRules, kindOfUse } from "./module_rows";

interface UseOptions extends DeviceOptions {
  use: keyof SmokeCannonEndpoints;
}

/** The choice of the module's input or output for one function of its smoke cannon. */
export default class MimoInputOutput extends DeviceChoice<number, UseOptions> {
  readonly #use = this.options.use;

  override choices(): Choice<number>[] {
    const kind = kindOfUse(this.#use);
    // The label counts within its kind, the value across the module: output #2 has the value 3 + 2
    // - 1 = 4.
    return [1, 2].map((number) => ({
      value: firstOf(kind) + number - 1,
      label: endpointName(kind, number),
    }));
  }

  override chosen(): number | undefined {
    return this.#module?.getSmokeCannonEndpointsConfigurations()[this.#use];
  }

  override choose(endpoint: number): Promise<false> | undefined {
    const module = this.#module;
    // The endpoint that is already chosen ends here, so tapping it brings no message about rules.
    if (!module || endpoint === this.chosen()) return undefined;
    if (isKeptByRules(module)) return Promise.resolve(false);
    const endpoints = module.getSmokeCannonEndpointsConfigurations();
    // Replaces one function's endpoint and keeps the other functions as they are.
    const smokeCannonEndpointsConfigurations = { ...endpoints, [this.#use]: endpoint };
    editedDevice.changeAdditionalData({ smokeCannonEndpointsConfigurations });
    return undefined;
  }

  get #module(): ZwaveMimo | undefined {
    const module = editedDevice.getCopy();
    return module instanceof ZwaveMimo ? module : undefined;
  }
}
