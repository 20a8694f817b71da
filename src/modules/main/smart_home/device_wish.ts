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
  /**
   * Whether the device may leave this state by itself before a poll returns it. Then any report
   * shows that it has reacted. `wasAway` is true if there were no polls, as when the phone sleeps.
   */
  isBrief?(value: Value, wasAway: boolean): boolean;
  send(device: Kind, value: Value, instead?: Value): ReturnType<WishOptions<Value>["send"]>;
  /** Milliseconds. If it returns nothing, the device gets the usual time. */
  patience?(device: Kind): number | undefined;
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
  const { news, isReached, isBrief, patience } = control;
  return wishFor(thingOf(device), {
    report: () => control.report(held()),
    news: news && ((asked) => news(held(), asked)),
    isReached: isReached && ((value) => isReached(held(), value)),
    reportedAt: () => held().get("updateTime"),
    source: devicesManager,
    send: (value, instead) => control.send(held(), value, instead),
    patience: patience?.(held()) ?? (runtimeService.get("doorLockToggleTimeout") || usualPatience),
    tellOfSilence(value, hasReported, wasAway) {
      // The device may have been removed meanwhile.
      const present = devicesManager.getDeviceByPkId(device.id);
      if (!present) return;
      // A lost connection is reported by the hub, not by the device.
      const hasReacted = hasReported && !present.hasSupervisionFault();
      if (!(hasReacted && isBrief?.(value, wasAway))) tellOfSilence(present);
    },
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
