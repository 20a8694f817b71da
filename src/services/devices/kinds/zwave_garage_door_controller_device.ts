import { codes } from "@/codes";
import { getAttributeValue, setAttributeValue } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import type { PostOptions } from "@/services/requests/sync";
import { packedAction } from "@/services/smart_home/zwave/actions";
import { readReport } from "@/services/smart_home/zwave/configuration_report";
import { commandTimeout, executeActions } from "@/services/smart_home/zwave/requests";
import type { Id } from "@/wire/reply";
import { ModifiableZwaveDevice } from "./modifiable_zwave_device";

const { open, close } = codes.garageDoorControllerStates;

/** What a door can be in besides its `garageDoorControllerStates`. */
export const garageDoorTroubles = { suspended: -1, preSuspended: -2 } as const;

export class ZwaveGarageDoorController extends ModifiableZwaveDevice {
  /** Only the first of the records on end that call the door pre-suspended is taken at its word. */
  override follow(previous: Device): void {
    const isPreSuspensionTold =
      isPreSuspended(this) &&
      (isPreSuspended(previous) || previous.get("isPreSuspensionTold") === true);
    this.set({ isPreSuspensionTold });
    if (isPreSuspensionTold) setAttributeValue(this, "IsPreSuspended", "False");
  }

  /** A code of `garageDoorControllerStates` or of `garageDoorTroubles`. */
  getDeviceStatus(): number {
    const isOutOfOrder = ["IsLowBattery", "IsTampered", "IsSuspended"].some((name) =>
      isTrue(this, name),
    );
    if (isOutOfOrder) return garageDoorTroubles.suspended;
    if (isPreSuspended(this)) return garageDoorTroubles.preSuspended;
    return this.#getReportedState() ?? garageDoorTroubles.suspended;
  }

  #getReportedState(): number | undefined {
    const name = "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT";
    const state = Number.parseInt(String(readReport<{ state: Id }>(this, name)[0]?.state), 10);
    return Number.isNaN(state) ? undefined : state;
  }

  /** A pre-suspended door that is there already must not be told again. */
  isSameAsCurrentStateClass(isOpen: boolean): boolean {
    return isPreSuspended(this) && this.#getReportedState() === (isOpen ? open : close);
  }

  /** Opens or closes the door. Gives nothing where nothing was sent. */
  async controlGarageDoor(isOpen: boolean, options?: PostOptions) {
    if (this.isSameAsCurrentStateClass(isOpen)) return undefined;
    const text = JSON.stringify({ targetValue: isOpen ? open : close });
    return executeActions(
      this,
      [packedAction("COMMAND_CLASS_BARRIER_OPERATOR", "BARRIER_OPERATOR_SET", text)],
      { timeout: commandTimeout, ...options },
    );
  }
}

const isPreSuspended = (device: Device) => isTrue(device, "IsPreSuspended");

function isTrue(device: Device, name: string): boolean {
  return getAttributeValue(device, name)?.toLowerCase() === "true";
}
