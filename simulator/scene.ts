/*
 * Paints a small picture of a hall as a grid of colours and encodes it as JPEG bytes. The grid is
 * filled back to front: wall and floor, furnishings, the walking figure, then a strip with the
 * time, and a later rectangle covers an earlier one. At night the room is dimmed, and the lamp and
 * the figure get darker colours.
 */
import { type Colour, encodeJpeg } from "./jpeg";

const width = 80;
const height = 60;

/** Digits of three by five squares, row by row. */
const digits: Record<string, string> = {
  0: "111101101101111",
  1: "010110010010111",
  2: "111001111100111",
  3: "111001111001111",
  4: "101101111001001",
  5: "111100111001111",
  6: "111100111101111",
  7: "111001010010010",
  8: "111101111101111",
  9: "111101111001111",
  ":": "000010000010000",
};

interface Moment {
  /** "14:03:59" */
  time: string;
  /** How far a person has walked through the hall, 0 to 1. Absent if the hall is empty. */
  progress?: number;
  isNight: boolean;
}

/** Draws what a camera in a hall sees: a door, a lamp, perhaps a person who walks by. */
export function drawHall({ time, progress, isNight }: Moment): Uint8Array {
  const light = isNight ? 0.35 : 1;
  const squares = Array.from({ length: height }, (_, y) =>
    Array.from(
      { length: width },
      (): Colour => shade(y < 42 ? [226, 214, 196] : [150, 112, 82], light),
    ),
  );
  // Clips the rectangle at the picture's edges; otherwise a figure at x = -4 would write to index
  // -4 of a row.
  const fill = (x: number, y: number, columns: number, rows: number, colour: Colour) => {
    for (const row of squares.slice(Math.max(y, 0), y + rows)) {
      for (let at = Math.max(x, 0); at < Math.min(x + columns, width); at += 1) row[at] = colour;
    }
  };
  fill(52, 12, 16, 30, shade([92, 124, 140], light));
  fill(65, 27, 2, 2, [230, 200, 90]);
  fill(12, 6, 12, 9, shade([120, 150, 110], light));
  fill(34, 0, 8, 3, isNight ? [70, 70, 60] : [255, 244, 200]);
  if (progress !== undefined) {
    // The figure is 9 squares wide: progress 0 gives x = -10 and 1 gives x = 80, both just outside
    // the picture.
    const x = Math.round(progress * (width + 10)) - 10;
    const step = Math.round(progress * 40) % 2;
    const coat: Colour = isNight ? [24, 24, 30] : [176, 62, 54];
    fill(x + 2, 16, 5, 6, isNight ? [60, 50, 46] : [224, 176, 150]);
    fill(x, 22, 9, 15, coat);
    fill(x + 1 - step, 37, 3, 13, [40, 44, 66]);
    fill(x + 5 + step, 37, 3, 13, [40, 44, 66]);
  }
  fill(1, height - 8, time.length * 4 + 1, 7, [20, 20, 20]);
  for (const [index, character] of [...time].entries()) {
    for (const [at, isSet] of [...(digits[character] ?? "")].entries()) {
      // Square 7 of a digit lands in column 1, row 2 of its cell.
      const [x, y] = [2 + index * 4 + (at % 3), height - 7 + Math.floor(at / 3)];
      if (isSet === "1") fill(x, y, 1, 1, [255, 255, 255]);
    }
  }
  return encodeJpeg(squares);
}

function shade([red, green, blue]: Colour, light: number): Colour {
  return [red * light, green * light, blue * light];
}
