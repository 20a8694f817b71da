import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { DeviceRecord } from "@/wire/devices";

/** What requests say of a device's settings. Each has those that its kind saves. */
export interface SentSettings {
  securityMode: number;
  chime: boolean;
  bypass: 0;
  petImmune: boolean | null;
  partition: number;
  isOutdoorMode: boolean | null;
  doorBellEnabled: boolean | null;
  accessCode?: string;
}

type Write = (device: Partial<DeviceRecord>) => Partial<SentSettings>;

/** When a device guards the house: 2 by day, 4 by night, 6 both. */
const partition: Write = ({ dayPartition, nightPartition }) => ({
  partition: (dayPartition ? 2 : 0) + (nightPartition ? 4 : 0),
});

/** The fields that the server doesn't take as they stand. */
const forms: { readonly [Name in keyof DeviceRecord]?: Write } = {
  dayPartition: partition,
  nightPartition: partition,
  // No device is left out by the app, and the server wants to hear it.
  chime: ({ chime }) => ({ chime, bypass: 0 }),
  petImmune: ({ petImmune = null }) => ({
    petImmune: panelServicePackage.isActionRestricted("PetImmune") ? null : petImmune,
  }),
  isOutdoorMode: ({ isOutdoorMode = null }) => ({ isOutdoorMode }),
  doorBellEnabled: ({ doorBellEnabled = null }) => ({ doorBellEnabled }),
  accessCode: ({ accessCode }) => ({ accessCode: accessCode ?? undefined }),
};

/** Tells the server these fields of a device, in their order. */
export function writeSettings(
  device: Partial<DeviceRecord>,
  fields: readonly (keyof DeviceRecord)[],
): SentSettings {
  const parts = fields.map((name) => forms[name]?.(device) ?? { [name]: device[name] });
  return Object.assign({}, ...parts);
}
