import type { Device } from "@/services/devices/device";
import type { AnyDeviceTrigger } from "@/wire/rules";
import { glassBreakTrigger } from "./doors";
import { inputTrigger } from "./modules";
import { alertTrigger, motionTrigger } from "./security_devices";

/** Triggers with nothing to choose but their device, by code. All others have a screen. */
export const plainTriggers: Partial<
  Record<string, (device: Device) => AnyDeviceTrigger | undefined>
> = {
  b3: motionTrigger,
  b9: alertTrigger,
  b10: alertTrigger,
  b11: alertTrigger,
  b12: inputTrigger,
  b15: glassBreakTrigger,
};
