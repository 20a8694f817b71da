export type Colour = readonly [red: number, green: number, blue: number];

const blockSize = 8;
const quantum = 8;
/**
 * How many codes there are of each length, from 1 to 16 bits. Each code says how many bits follow
 * it, 0 to 11.
 */
const codeLengths = [0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0];

/** Returns a baseline JPEG of squares, each in one colour. This needs no image library. */
export function encodeJpeg(squares: Colour[][]): Uint8Array {
  const height = squares.length * blockSize;
  const width = (squares[0]?.length ?? 0) * blockSize;
  const components = [1, 2, 3];
  return Uint8Array.from([
    ...[0xff, 0xd8],
    ...segment(0xdb, [0, ...Array<number>(64).fill(quantum)]),
    ...segment(0xc0, [
      ...[8, height >> 8, height & 255, width >> 8, width & 255, components.length],
      ...components.flatMap((component) => [component, 0x11, 0]),
    ]),
    ...segment(0xc4, [0, ...codeLengths, ...Array(12).keys()]),
    // The squares have no detail, so the only code needed here is the one that ends a square.
    ...segment(0xc4, [0x10, 1, ...Array<number>(15).fill(0), 0]),
    ...segment(0xda, [3, ...components.flatMap((component) => [component, 0]), 0, 63, 0]),
    ...encodeSquares(squares.flat()),
    ...[0xff, 0xd9],
  ]);
}

function segment(marker: number, content: number[]): number[] {
  const length = content.length + 2;
  return [0xff, marker, length >> 8, length & 255, ...content];
}

/** The code for each number of bits, built by the rule that JPEG decoders use, too. */
const codes = (() => {
  const found: string[] = [];
  let code = 0;
  for (const [index, count] of codeLengths.entries()) {
    for (let left = count; left > 0; left -= 1) {
      found.push(code.toString(2).padStart(index + 1, "0"));
      code += 1;
    }
    code <<= 1;
  }
  return found;
})();

/** Encodes each colour as the difference from the one before. */
function encodeSquares(colours: Colour[]): number[] {
  const endOfSquare = "0";
  let before = [0, 0, 0];
  let bits = "";
  for (const colour of colours) {
    const now = toLuminance(colour);
    for (const [index, value] of now.entries()) {
      const difference = value - (before[index] ?? 0);
      const size = difference ? Math.floor(Math.log2(Math.abs(difference))) + 1 : 0;
      const digits = difference < 0 ? difference + 2 ** size - 1 : difference;
      bits += codes[size] + (size ? digits.toString(2).padStart(size, "0") : "") + endOfSquare;
    }
    before = now;
  }
  const bytes = bits.match(/.{1,8}/g) ?? [];
  return bytes
    .map((byte) => Number.parseInt(byte.padEnd(8, "1"), 2))
    .flatMap((byte) => (byte === 0xff ? [byte, 0] : [byte]));
}

function toLuminance([red, green, blue]: Colour): number[] {
  return [
    0.299 * red + 0.587 * green + 0.114 * blue - 128,
    -0.1687 * red - 0.3313 * green + 0.5 * blue,
    0.5 * red - 0.4187 * green - 0.0813 * blue,
  ].map(Math.round);
}
