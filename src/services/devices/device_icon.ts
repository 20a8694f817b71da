import { codes } from "@/codes";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { fontIcons } from "@/i18n/nls/fontIcons";

const { ZWave: zwaveIcons, ...icons } = fontIcons.DevicesFonts;
const icon = (table: Readonly<Record<string, string>>, name = "") => table[name];

/** Returns the icon of a kind of device, or an empty text for a kind without one. */
export function getDeviceIcon(type: number | undefined, subTypeName?: string): string {
  if (type !== codes.deviceTypes.ZWave) {
    return icon(icons, getDeviceTypeString(type as never)) ?? "";
  }
  return icon(zwaveIcons, subTypeName) ?? zwaveIcons.ZWaveUnknown;
}
