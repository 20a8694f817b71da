import { codes } from "@/codes";
import { texts } from "@/i18n/manager";

type Name = keyof typeof codes.universalTransmitterDeviceType;

/** Returns the kinds of detectors that can be wired to a universal transmitter. */
export function listTransmitterKinds(): { value: number; label: string }[] {
  const labels = texts.devicesSection.universalTransmitterDevices;
  return Object.entries(codes.universalTransmitterDeviceType).map(([name, value]) => ({
    value,
    label: labels[name as Name],
  }));
}
