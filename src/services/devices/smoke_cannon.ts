import { texts } from "@/i18n/manager";
import { sameText } from "@/lib/ids";
import { runtimeService } from "@/services/phone/runtime_service";
import type { Outcome } from "@/services/requests/sync";
import { untilSessionEnds } from "@/services/session/lifetime";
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

export const getClosedOutputs = (module: ZwaveMimo): ZwaveMimoEndpoint[] =>
  getEndpoints(module).filter((endpoint) => !endpoint.isInput() && endpoint.isClosed());

/** Whether an output of the module is closed. */
export const hasCloseOutput = (module: ZwaveMimo): boolean => getClosedOutputs(module).length > 0;

/**
 * Sets a module up for a smoke cannon: names its endpoints after their roles and configures its
 * inputs. Returns the outcomes on which the set-up depends. A failed renaming is one of them only
 * if the endpoint still has another one's name.
 */
export async function setSmokeCannonConfigurations(module: ZwaveMimo): Promise<Outcome<Reply>[]> {
  const outcomes: Promise<Outcome<Reply>>[] = [];
  const names = new Map<ZwaveMimoEndpoint, string>();
  const roles = Object.entries(module.getSmokeCannonEndpointsConfigurations());
  for (const endpoint of getEndpoints(module)) {
    outcomes.push(endpoint.setControlEnabled(true));
    const [role] = roles.find(([, id]) => id === endpoint.get("Id")) ?? [];
    if (role) names.set(endpoint, texts.smokeCannon[role as keyof SmokeCannonEndpoints]);
  }
  const naming = nameEndpoints(names);

  const defaults = runtimeService.get("smokeCannonDefaultConfigurations");
  for (const [index, values] of defaults?.length === 2 ? defaults.entries() : []) {
    const input = index === 0 ? 1 : 2;
    const parameters = inputKeys.map((key) =>
      convertInputConfigurationValue(input, key, values[key]),
    );
    outcomes.push(module.setMimoConfigurations(parameters));
  }
  return Promise.all([...outcomes, ...(await naming)]);
}

/**
 * Names endpoints. The server refuses a name that another device has, so an endpoint whose name
 * another one is to get is first given a unique name, such as "Smoke 1234". Returns the outcomes of
 * those that still have another one's name: a tap on a wrongly named "Arm" could set the cannon
 * off.
 */
async function nameEndpoints(
  names: ReadonlyMap<ZwaveMimoEndpoint, string>,
): Promise<Outcome<Reply>[]> {
  const endpoints = [...names.keys()];
  const hasAnothersName = (endpoint: ZwaveMimoEndpoint) =>
    [...names].some(([other, name]) => other !== endpoint && sameText(name, endpoint.get("Name")));
  const rename = (endpoint: ZwaveMimoEndpoint, ending = "") =>
    deviceRequestManager.renameDevice(endpoint, `${names.get(endpoint)}${ending}`);
  const session = untilSessionEnds();
  await Promise.all(
    endpoints.filter(hasAnothersName).map((endpoint) => rename(endpoint, ` ${endpoint.id}`)),
  );
  if (session.aborted) return [];
  const renamed = await Promise.all(
    endpoints.map(async (endpoint) => ({ endpoint, outcome: await rename(endpoint) })),
  );
  return renamed.filter(({ endpoint }) => hasAnothersName(endpoint)).map(({ outcome }) => outcome);
}
