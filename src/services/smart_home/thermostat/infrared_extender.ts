import { codes } from "@/codes";
import { getIRZXT120StorageLocationParametersInfoByTemperature } from "@/codes/lookups/thermostats";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { type DeviceLike, readAdditionalData } from "@/lib/zwave_util";
import { isLearningExtender } from "./modes";
import type { ThermostatData } from "./thermostat_actions";

// Which commands an infrared extender has learned from the air conditioner's own remote control.

const { irRZXT120StorageLocationParametersInfo, irZXT120ModeLearningStatusCodes } = codes;
const { Cool, DryAir, Heat, Off, On } = codes.thermostatModeMap;
const { LearnedComplete, LearnedNone, LearnedPartial } = irZXT120ModeLearningStatusCodes;

const ownLocations = new Map<number, number>([
  [On, irRZXT120StorageLocationParametersInfo.On.storageLocation],
  [Off, irRZXT120StorageLocationParametersInfo.Off.storageLocation],
  [DryAir, irRZXT120StorageLocationParametersInfo.DryAir.storageLocation],
]);

const temperatureRows = Object.values(irRZXT120StorageLocationParametersInfo).filter(
  (row) => "storageLocationCool" in row,
);

/**
 * The storage locations that hold a learned command, as the device reports them: a number of 32
 * bits, which may be negative.
 */
type LearnedMask = string | number | undefined;

/**
 * Whether a storage location holds a learned command. The locations are counted from the lowest bit
 * of each byte, beginning with the highest byte.
 */
export function isZXT120ParameterLearned(
  mask: LearnedMask,
  storageLocation: number | undefined,
): boolean {
  if (storageLocation === undefined) return false;
  const bit = 24 - 8 * Math.floor(storageLocation / 8) + (storageLocation % 8);
  return ((Number(mask) >>> bit) & 1) === 1;
}

/** Returns how far the extender has learned a mode: a code of `irZXT120ModeLearningStatusCodes`. */
export function getZXT120ModeLearningStatus(modeCode: number, mask: LearnedMask): number {
  const location = ownLocations.get(modeCode);
  if (location !== undefined) {
    return isZXT120ParameterLearned(mask, location) ? LearnedComplete : LearnedNone;
  }
  if (modeCode !== Cool && modeCode !== Heat) return LearnedNone;
  const learned = temperatureRows.filter((row) =>
    isZXT120ParameterLearned(
      mask,
      modeCode === Cool ? row.storageLocationCool : row.storageLocationHeat,
    ),
  );
  if (learned.length === temperatureRows.length) return LearnedComplete;
  return learned.length ? LearnedPartial : LearnedNone;
}

/** Whether the extender has learned enough to be used: on, off, and at least one mode in part. */
export function isZXT120MinimumLearningCompleted(mask: LearnedMask): boolean {
  const isLearned = (mode: number) => getZXT120ModeLearningStatus(mode, mask) !== LearnedNone;
  return isLearned(On) && isLearned(Off) && [Cool, Heat, DryAir].some(isLearned);
}

/**
 * Whether the device can carry out this command. Shows a message if the extender hasn't learned it.
 */
export function isThermostatDataValid(device: DeviceLike, data: ThermostatData): boolean {
  if (!isLearningExtender(device)) return true;
  if (isZXT120ParameterLearned(readAdditionalData(device).value, findLocation(data))) return true;
  showMessage({
    title: texts.thermostatZXT120,
    message: texts.thermostatZXT120ModeNotConfigured,
    button: texts.popupClose,
  });
  return false;
}

function findLocation({ mode, setPoint, scale }: ThermostatData): number | undefined {
  if (mode !== Cool && mode !== Heat) return ownLocations.get(mode);
  if (setPoint === undefined) return undefined;
  const row = getIRZXT120StorageLocationParametersInfoByTemperature(setPoint, scale);
  return mode === Cool ? row?.storageLocationCool : row?.storageLocationHeat;
}
