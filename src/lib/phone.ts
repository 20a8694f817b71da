import { type DeviceDetails, getDevice } from "@/platform/device";
import { getSetting } from "./app_properties";

function readVersion(version: string | number): [major: number, minor: number] {
  const [major = "", minor = ""] = String(version).split(".");
  return [Number.parseInt(major, 10) || 0, Number.parseInt(minor, 10) || 0];
}

/**
 * Whether the phone runs this operating system in this version or a later one ("11.10" is above
 * "11.9").
 */
export function isOSGreaterOrEqual(
  platform: DeviceDetails["platform"],
  version: string | number,
): boolean {
  const device = getDevice();
  if (device?.platform !== platform || !device.version) return false;
  const [major, minor] = readVersion(device.version);
  const [wantedMajor, wantedMinor] = readVersion(version);
  return major === wantedMajor ? minor >= wantedMinor : major > wantedMajor;
}

export function isMajorOSEqual(platform: DeviceDetails["platform"], major: number): boolean {
  const device = getDevice();
  return device?.platform === platform && readVersion(device.version)[0] === major;
}

/** Whether the phone's screen has a notch. */
export function isPhoneWithEdges(): boolean {
  const model = getDevice()?.model;
  return model !== undefined && (getSetting("isPhoneWithScreenNotch") ?? []).includes(model);
}

/** A query parameter of the address that the page was opened with. */
export function getParameterByName(name: string): string | undefined {
  return new URLSearchParams(window.location.search).get(name) ?? undefined;
}
