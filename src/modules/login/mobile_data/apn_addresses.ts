import type { ScreenOptions } from "@/lib/screen_router";

export interface ApnOptions extends ScreenOptions {
  isRepeaterView?: boolean;
}

const ofHub = {
  settings: "#ftrApnSettings",
  countries: "#ftrApnCountries",
  operators: "#ftrApnOperators",
  serial: "#ftrStepOne",
};

const ofRepeater: typeof ofHub = {
  settings: "#repeaterApnSettings",
  countries: "#repeaterFtrApnCountries",
  operators: "#repeaterFtrApnOperators",
  serial: "#registerRepeater",
};

/** Returns the addresses of the screens about mobile data. A repeater's differ from a hub's. */
export const addressesOf = ({ isRepeaterView }: ApnOptions) =>
  isRepeaterView ? ofRepeater : ofHub;
