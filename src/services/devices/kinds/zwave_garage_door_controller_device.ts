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

/**
 * States of a door that `garageDoorControllerStates` lacks. For a pre-suspended door the user reads
 * "Please try again".
 */
export const garageDoorTroubles = { suspended: -1, preSuspended: -2 } as const;

export class ZwaveGarageDoorController extends ModifiableZwaveDevice {
  /**
   * Accepts "pre-suspended" only from the first of several records in a row that report it. In the
   * later ones it is changed to "False".
   */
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

  /**
   * Whether a pre-suspended door is already open or closed as asked. It must not get that command
   * again.
   */
  isSameAsCurrentStateClass(isOpen: boolean): boolean {
    return isPreSuspended(this) && this.#getReportedState() === (isOpen ? open : close);
  }

  /** Opens or closes the door. Resolves to `undefined` if no command was sent. */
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
