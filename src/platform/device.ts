import type { DevicePlugin } from "@capacitor/device";
import { getPlatform, hasPlugin, nativePlugin } from "./shell";

export interface DeviceDetails {
  platform: "android" | "ios";
  /** Version of the operating system, such as "17.2.1". */
  version: string;
  /** Model identifier, such as "iPhone13,4". */
  model: string;
  uuid: string;
}

let details: DeviceDetails | undefined;

/** Reads the phone's details once at the start. After that `getDevice` returns them. */
export async function readDevice(): Promise<void> {
  details = undefined;
  if (!hasPlugin("Device")) return;
  const plugin = nativePlugin<DevicePlugin>("Device");
  const [info, id] = await Promise.all([plugin.getInfo(), plugin.getId()]);
  details = {
    platform: getPlatform() as DeviceDetails["platform"],
    version: info.osVersion,
    model: info.model,
    uuid: id.identifier,
  };
}

/** The phone that the app runs on, or `undefined` in a browser. */
export function getDevice(): DeviceDetails | undefined {
  return details;
}
