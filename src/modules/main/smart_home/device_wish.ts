import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { isUnderWay, type Wish, type WishOptions, wishFor } from "@/services/hub/wish";
import { runtimeService } from "@/services/phone/runtime_service";

const usualPatience = 20_000;

/** How a kind of device is told to do something, and how it shows that it did. */
export interface DeviceControl<Value, Kind extends Device = Device> {
  report(device: Kind): Value | undefined;
  /** Where more than the reported value tells that the device has heard. */
  news?(device: Kind): unknown;
  send(device: Kind, value: Value, instead?: Value): ReturnType<WishOptions<Value>["send"]>;
  /** Milliseconds. */
  patience?(): number;
}

const thingOf = (device: Device) => `device ${device.id}`;

/** What is wanted of a device. Every screen that shows it has the same wish. */
export function deviceWish<Value, Kind extends Device>(
  device: Kind,
  control: DeviceControl<Value, Kind>,
): Wish<Value> {
  const held = () => (devicesManager.getDeviceByPkId(device.id) ?? device) as Kind;
  const { news, patience } = control;
  return wishFor(thingOf(device), {
    report: () => control.report(held()),
    news: news && (() => news(held())),
    source: devicesManager,
    send: (value, instead) => control.send(held(), value, instead),
    patience: patience?.() ?? (runtimeService.get("doorLockToggleTimeout") || usualPatience),
    tellOfSilence: () => tellOfSilence(held()),
  });
}

/** Elsewhere than on its own screen, nobody would know which device is meant. */
function tellOfSilence(device: Device): void {
  const { Id, Name, ParentDeviceId } = device.attributes;
  const own = [`#zwaves/${device.id}`, `#zwaves/${ParentDeviceId}/${Id}`];
  const { Timeout } = texts.errors;
  const isNamed = Name && !own.includes(location.hash);
  PubSubService.publish("openToast", isNamed ? `${Name}: ${Timeout}` : Timeout);
}

/** Whether a device was told to do something that it hasn't reported yet. */
export const isAwaited = (device: Device) => isUnderWay(thingOf(device));
