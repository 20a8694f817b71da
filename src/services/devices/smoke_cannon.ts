import { texts } from "@/i18n/manager";
import { runtimeService } from "@/services/phone/runtime_service";
import type { Outcome } from "@/services/requests/sync";
import { convertInputConfigurationValue, inputKeys } from "@/services/smart_home/zwave/mimo_inputs";
import type { Reply } from "@/wire/reply";
import { deviceRequestManager } from "./commands/device_request_manager";
import { devicesManager } from "./devices_manager";
import { type SmokeCannonEndpoints, ZwaveMimo } from "./kinds/zwave_mimo";
import { ZwaveMimoEndpoint } from "./kinds/zwave_mimo_endpoint";

export const hasSmokeCannon = () =>
  devicesManager.some((device) => device instanceof ZwaveMimo && device.isSmokeCannon());

export function getEndpoints(module: ZwaveMimo): ZwaveMimoEndpoint[] {
  return devicesManager
    .where({ ParentDeviceId: Number(module.id) })
    .filter((device) => device instanceof ZwaveMimoEndpoint);
}

/** Whether an output of the module is closed. */
export function hasCloseOutput(module: ZwaveMimo): boolean {
  return getEndpoints(module).some((endpoint) => !endpoint.isInput() && endpoint.isClosed());
}

/**
 * Has a module drive a smoke cannon: names its endpoints after their roles and sets its inputs. It
 * does so under any names, but not without the rest.
 */
export function setSmokeCannonConfigurations(module: ZwaveMimo): Promise<Outcome<Reply>[]> {
  const outcomes: Promise<Outcome<Reply>>[] = [];
  const roles = Object.entries(module.getSmokeCannonEndpointsConfigurations());
  for (const endpoint of getEndpoints(module)) {
    outcomes.push(endpoint.setControlEnabled(true));
    const [role] = roles.find(([, id]) => id === endpoint.get("Id")) ?? [];
    if (!role) continue;
    void deviceRequestManager.setDeviceName(
      endpoint,
      texts.smokeCannon[role as keyof SmokeCannonEndpoints],
    );
  }

  const defaults = runtimeService.get("smokeCannonDefaultConfigurations");
  for (const [index, values] of defaults?.length === 2 ? defaults.entries() : []) {
    const input = index === 0 ? 1 : 2;
    const parameters = inputKeys.map((key) =>
      convertInputConfigurationValue(input, key, values[key]),
    );
    outcomes.push(module.setMimoConfigurations(parameters));
  }
  return Promise.all(outcomes);
}
