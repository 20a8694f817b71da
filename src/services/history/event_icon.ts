import { codes } from "@/codes";
import { recognizedTypes } from "@/codes/devices";
import { getSubDeviceTypeString } from "@/codes/lookups/devices";
import { getDeviceIcon } from "@/services/devices/device_icon";
import type { EventRecord } from "@/wire/events";

const { subdeviceTypes, zwaveManufacturerSpecificDevicesInfo: models } = codes;

/**
 * The kinds of Z-Wave devices, by the type that the server has recognized. They are used in place
 * of the sub-type, except for lock sensors.
 */
const recognized = new Map(
  Array.from(recognizedTypes, ([type, name]) => [type.toLowerCase(), name] as const).filter(
    ([, name]) => name !== "ZWaveLockSensor",
  ),
);

/** The icon of the device that an event is about. */
export function getEventIcon({ Header, AdditionalData }: EventRecord): string {
  return `${getDeviceIcon(Header.DeviceType, findSubType(Header, AdditionalData ?? ""))} light_grey_icon`;
}

function findSubType({ SubDeviceType, IsZwaveDongleDevice }: EventRecord["Header"], data: string) {
  const code = Number(SubDeviceType);
  const isOther = code === subdeviceTypes.ZWaveController && IsZwaveDongleDevice === false;
  if (isOther) return "ZWaveSecondaryController";
  const name = getSubDeviceTypeString(code as never);
  if (name === "ZWaveDimmer" && isColored(data)) return "ZWaveLEDBulb";
  const [, kind] = /RecognizedDeviceType:([^,]*)/.exec(data) ?? [];
  return recognized.get(kind?.trim().toLowerCase() ?? "") ?? name;
}

/**
 * Whether a dimmer is an LED bulb with colours. One model of dimmer lists the commands for colours,
 * but has none.
 */
function isColored(data: string): boolean {
  const { manufacturerID, productID } = models.AEOTEC_SmartDimmer6;
  const isThatDimmer =
    data.includes(`MANUFACTURER_SPECIFIC_ManufacturerID:${manufacturerID}`) &&
    data.includes(`MANUFACTURER_SPECIFIC_ProductID:${productID}`);
  return data.includes("COMMAND_CLASS_SWITCH_COLOR") && !isThatDimmer;
}
