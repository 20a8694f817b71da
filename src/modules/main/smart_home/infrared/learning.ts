/*
 * Supplies the texts and storage places for teaching an extender commands. On, off and dry air
 * have one place each, while cooling and heating have one for every temperature, so most functions
 * first ask which sort a mode is. Modes and places arrive from the address as strings and are
 * turned into numbers before any lookup.
 */
import { codes } from "@/codes";
import { getIRZXT120StorageLocationParametersInfoByStorageLocation } from "@/codes/lookups/thermostats";
import type { StorageLocation } from "@/codes/thermostats";
import { findText, getText, texts } from "@/i18n/manager";
import type { Params } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";

const { Cool, DryAir, Heat, Off, On } = codes.thermostatModeMap;
const { irRZXT120StorageLocationParametersInfo: places } = codes;

/** What an extender can be taught, in the order of the list. */
export const learnableModes = [On, Off, Heat, Cool, DryAir] as const;

const modeTexts: Record<number, string> = {
  [On]: "on",
  [Off]: "off",
  [DryAir]: "thermostatModeDryAir",
  [Cool]: "thermostatModeCool",
  [Heat]: "thermostatModeHeat",
};

export const getModeText = (mode: number) => findText(modeTexts[mode] ?? "") ?? "";

export const hasTemperatures = (mode: number) => mode === Cool || mode === Heat;

const ownPlaces: Record<number, number> = {
  [On]: places.On.storageLocation,
  [Off]: places.Off.storageLocation,
  [DryAir]: places.DryAir.storageLocation,
};

/**
 * Returns undefined for cooling and heating, whose place depends on the temperature;
 * `getTemperatures` lists those.
 */
export const getPlace = (mode: number) => ownPlaces[mode];

/** "68/69°F" */
function getDegrees(place: StorageLocation): string {
  return panelSettings.isCelsiusFormat()
    ? `${place.temperatureCelsius}°C`
    : `${place.temperatureFahrenheit}°F`;
}

/** The temperatures of a mode, each with the place where its command is kept. */
export function getTemperatures(mode: number) {
  // Places without a temperature are left out. Any mode other than cooling gets the heating
  // locations, so this suits only modes for which `hasTemperatures` is true.
  return Object.values(places)
    .filter((place) => "temperatureCelsius" in place)
    .map((place) => ({
      location: mode === Cool ? place.storageLocationCool : place.storageLocationHeat,
      label: `${getModeText(mode)} ${getDegrees(place)}`,
    }));
}

/** "Configuring COOL 68/69°F" */
export function learningTitle({ mode, storage }: Params): string {
  const label = getModeText(Number(mode)).toUpperCase();
  const place =
    storage && hasTemperatures(Number(mode))
      ? getIRZXT120StorageLocationParametersInfoByStorageLocation(Number(storage))
      : undefined;
  // Without a known place the title names the mode alone.
  return getText("thermostatZXT120IRCodeLearningModeTitle", {
    mode: place ? `${label} ${getDegrees(place)}` : label,
  });
}

/**
 * Returns the steps for teaching the extender one command. Before the last step the app makes the
 * extender ready to learn.
 */
export function getSteps({ mode, storage }: Params): string[] {
  const code = Number(mode);
  const place = getIRZXT120StorageLocationParametersInfoByStorageLocation(Number(storage));
  const [off, on] = [texts.off.toUpperCase(), texts.on.toUpperCase()];
  const switchTo = (word: string) => `${texts.thermostatZXT120IRCodeLearningState0Text} ${word}`;
  const first =
    hasTemperatures(code) && place
      ? [
          switchTo(getModeText(code).toUpperCase()),
          getText("thermostatZXT120IRCodeLearningState1Text", { temperature: getDegrees(place) }),
        ]
      : [];
  // The device is first brought to the opposite state, so that the command to be learned is a real
  // change: for Off it is switched to ON and the last step names OFF. Cooling with a known place
  // gives six steps, On gives four.
  return [
    ...first,
    switchTo(code === Off ? on : off),
    texts.thermostatZXT120IRCodeLearningState2Text,
    texts.thermostatZXT120IRCodeLearningState3Text,
    getText("thermostatZXT120IRCodeLearningState4Text", { command: code === Off ? off : on }),
  ];
}
