import { fontIcons } from "@/i18n/nls/fontIcons";
import { codes } from "@/services/codes";
import { getDeviceTypeString } from "@/services/codes/lookups/devices";

const { ZWave: zwaveIcons, ...icons } = fontIcons.DevicesFonts;
const icon = (table: Readonly<Record<string, string>>, name = "") => table[name];

/** The icon of a kind of device; the empty text for a kind that has none. */
export function getDeviceIcon(type: number | undefined, subTypeName?: string): string {
  if (type !== codes.deviceTypes.ZWave) {
    return icon(icons, getDeviceTypeString(type as never)) ?? "";
  }
  return icon(zwaveIcons, subTypeName) ?? zwaveIcons.ZWaveUnknown;
}
