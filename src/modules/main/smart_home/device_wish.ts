import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { isUnderWay, type Wish, type WishOptions, wishFor } from "@/services/hub/wish";
import { runtimeService } from "@/services/phone/runtime_service";

const usualPatience = 20_000;

/** How a kind of device is controlled, and how it reports its state. */
export interface DeviceControl<Value, Kind extends Device = Device> {
  report(device: Kind): Value | undefined;
  /**
   * What changes when the device has reacted, for kinds where that isn't only the value of
   * `report`.
   */
  news?(device: Kind, asked: Value): unknown;
  /** Whether the device reports the requested value, for kinds that may not report all of it. */
  isReached?(device: Kind, value: Value): boolean;
  send(device: Kind, value: Value, instead?: Value): ReturnType<WishOptions<Value>["send"]>;
  /** Milliseconds. */
  patience?(): number;
}

const thingOf = (device: Device) => `device ${device.id}`;

/**
 * Returns the wish for a device: the state that the user has requested. All screens that show the
 * device share it.
 */
export function deviceWish<Value, Kind extends Device>(
  device: Kind,
  control: DeviceControl<Value, Kind>,
): Wish<Value> {
  const held = () => (devicesManager.getDeviceByPkId(device.id) ?? device) as Kind;
  const { news, isReached, patience } = control;
  return wishFor(thingOf(device), {
    report: () => control.report(held()),
    news: news && ((asked) => news(held(), asked)),
    isReached: isReached && ((value) => isReached(held(), value)),
    reportedAt: () => held().get("updateTime"),
    source: devicesManager,
    send: (value, instead) => control.send(held(), value, instead),
    patience: patience?.() ?? (runtimeService.get("doorLockToggleTimeout") || usualPatience),
    tellOfSilence: () => tellOfSilence(held()),
  });
}

/**
 * Says that a device didn't react. The message names the device, unless the device's own screen is
 * open.
 */
function tellOfSilence(device: Device): void {
  const { Id, Name, ParentDeviceId } = device.attributes;
  const own = [`#zwaves/${device.id}`, `#zwaves/${ParentDeviceId}/${Id}`];
  const { Timeout } = texts.errors;
  const isNamed = Name && !own.includes(location.hash);
  PubSubService.publish("openToast", isNamed ? `${Name}: ${Timeout}` : Timeout);
}

/** Whether a state was requested that the device hasn't reported yet. */
export const isAwaited = (device: Device) => isUnderWay(thingOf(device));
