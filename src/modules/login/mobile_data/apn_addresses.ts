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

/** The screens about mobile data lead to one another in either form. */
export const addressesOf = ({ isRepeaterView }: ApnOptions) =>
  isRepeaterView ? ofRepeater : ofHub;
