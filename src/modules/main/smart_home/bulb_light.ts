/*
 * Converts between the texts that a bulb reports and a color with a level. The position in a color
 * is the colorComponentId.
 */
import type { ZwaveLedBulb } from "@/services/devices/kinds/zwave_led_bulb";
import type { BulbColor } from "@/services/rules/zwave_texts";

export interface BulbLight {
  color: BulbColor;
  /** 0 to 99. */
  level: number;
}

interface Component {
  colorComponentId: number;
  value: number;
}

const dark: BulbColor = [0, 0, 0, 0, 0];
export const warmWhite: BulbColor = [255, 0, 0, 0, 0];
export const unlit: BulbLight = { color: dark, level: 0 };

export function readLight(bulb: ZwaveLedBulb): BulbLight {
  // Text without a number gives 0, and "100" is capped to 99.
  const level = Number.parseInt(bulb.getDimmerValue() ?? "", 10) || 0;
  return { color: readColor(bulb.getColorValues()), level: Math.min(level, 99) };
}

function readColor(text = "[]"): BulbColor {
  try {
    const components: Component[] = JSON.parse(text);
    // Components that aren't reported stay 0: just id 0 with 255 gives [255, 0, 0, 0, 0].
    // Unreadable JSON gives the dark color.
    return dark.map(
      (none, id) => components.find((each) => each.colorComponentId === id)?.value ?? none,
    ) as unknown as BulbColor;
  } catch {
    return dark;
  }
}

export const writeColor = (color: BulbColor) =>
  JSON.stringify(color.map((value, colorComponentId) => ({ colorComponentId, value })));

export const isDark = (color: BulbColor) => !color.some(Boolean);
