import { codes } from "@/codes";
import { texts } from "@/i18n/manager";

type Name = keyof typeof codes.universalTransmitterDeviceType;

/** What a universal transmitter can report as, by the codes of `universalTransmitterDeviceType`. */
export function listTransmitterKinds(): { value: number; label: string }[] {
  const labels = texts.devicesSection.universalTransmitterDevices;
  return Object.entries(codes.universalTransmitterDeviceType).map(([name, value]) => ({
    value,
    label: labels[name as Name],
  }));
}
