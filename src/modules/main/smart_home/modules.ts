import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import type { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import { getEndpoints } from "@/services/devices/smoke_cannon";
import { hubState } from "@/services/hub/panel_state";
import { userManager } from "@/services/users/user_manager";

export function moduleOf(endpoint: ZwaveMimoEndpoint): ZwaveMimo | undefined {
  const root = devicesManager.getDeviceByPkId(endpoint.get("ParentDeviceId"));
  return root instanceof ZwaveMimo ? root : undefined;
}

/** A small module has one input and one output. It never serves a smoke cannon. */
export const isSmall = (module: ZwaveMimo) => getEndpoints(module).length === 2;

export const hasCannon = (module: ZwaveMimo) => module.isSmokeCannon() && !isSmall(module);

/**
 * Whether the user may start the smoke: only during an alarm, with the cannon armed, and with the
 * right to do so.
 */
export function mayFire(module: ZwaveMimo): boolean {
  const { arm } = module.getSmokeCannonEndpointsConfigurations();
  const isArmed = getEndpoints(module).some(
    (endpoint) => endpoint.get("Id") === arm && endpoint.isClosed(),
  );
  return isArmed && hubState.isAlarmActive() && userManager.canAccessSmokeCannon() === true;
}

/** The smoke can be stopped at any time, also when the alarm is over. */
export const mayStop = (fire: ZwaveMimoEndpoint): boolean =>
  fire.isClosed() && userManager.canAccessSmokeCannon() === true;

export function tellWhenToFire(): void {
  showMessage(texts.zwaves.popups.ZWaveMimoSmokeCannonFireDisableInfo);
}
