import { texts } from "@/i18n/manager";
import { codes } from "@/services/codes";

/** What a universal transmitter can report as, by the codes of `universalTransmitterDeviceType`. */
export const transmitterKinds = Object.entries(codes.universalTransmitterDeviceType).map(
  ([name, code]) => ({
    code,
    label:
      texts.devicesSection.universalTransmitterDevices[
        name as keyof typeof codes.universalTransmitterDeviceType
      ],
  }),
);
