import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { DeviceRecord } from "@/wire/devices";

/**
 * A device's settings as requests send them. Each request has those that the device's kind saves.
 */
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

/** Fields that the server expects in another form than the device's record has. */
const forms: { readonly [Name in keyof DeviceRecord]?: Write } = {
  dayPartition: partition,
  nightPartition: partition,
  // The app never bypasses a device, but the server requires the field.
  chime: ({ chime }) => ({ chime, bypass: 0 }),
  petImmune: ({ petImmune = null }) => ({
    petImmune: panelServicePackage.isActionRestricted("PetImmune") ? null : petImmune,
  }),
  isOutdoorMode: ({ isOutdoorMode = null }) => ({ isOutdoorMode }),
  doorBellEnabled: ({ doorBellEnabled = null }) => ({ doorBellEnabled }),
  accessCode: ({ accessCode }) => ({ accessCode: accessCode ?? undefined }),
};

/** Returns the settings to send for these fields of a device, in the same order. */
export function writeSettings(
  device: Partial<DeviceRecord>,
  fields: readonly (keyof DeviceRecord)[],
): SentSettings {
  const parts = fields.map((name) => forms[name]?.(device) ?? { [name]: device[name] });
  return Object.assign({}, ...parts);
}
