import { Model } from "@/base/model";

/** Red, green and blue, 0 to 255 each. */
export type RgbColor = [red: number, green: number, blue: number];

/** What device and rule screens note for each other. An absent flag is false. */
export interface EditorScratch {
  /** The user wants the hub's Z-Wave controller to be primary once the page is saved. */
  primaryClicked: boolean;

  ledBulbRBGColors: RgbColor | undefined;
  warmColdWhite: [component: 0 | 1, value: number] | undefined;
  dimming: string | undefined;
  onOffLedBulb: boolean;
  ifDuration: boolean;
  duration: number | string | undefined;
  prevColor: RgbColor | undefined;
  prevDimming: string | undefined;

  /** Where the control page of a module leads back to. */
  fromPage: string | undefined;
  /** When the last garage-door command was sent: doors need time between two. */
  GDCCommandTimeStamp: number;
}

/** Nothing of it outlives the session or the hub. */
export const editorScratch = new Model<Partial<EditorScratch>>();

/** "#000fff" */
export function toHexColor(color: RgbColor): string {
  return `#${color.map((part) => part.toString(16).padStart(2, "0")).join("")}`;
}
