export interface Picture {
  image: Blob;
  /** How long it is shown, in milliseconds. */
  delay: number;
  /** Whether the clip ends with this picture. */
  isLast: boolean;
}

/** The received data isn't a valid sequence of pictures. */
export class BrokenSequence extends Error {}

const headerLength = 15;
const lengthDigits = 8;
/**
 * No camera sends larger pictures. Without a limit, a damaged length would make the reader wait for
 * ever.
 */
const longestPicture = 16 * 1024 * 1024;

/**
 * Reads the cameras' stream: takes its bytes in chunks of any size, and returns the pictures that
 * are complete.
 */
export class ImageSequenceReader {
  #chunks: Uint8Array[] = [];
  #length = 0;
  #found: Picture[] = [];
  readonly #steps = readSequences((picture) => this.#found.push(picture));
  #needed = this.#steps.next().value;

  read(bytes: Uint8Array): Picture[] {
    this.#chunks.push(bytes);
    this.#length += bytes.length;
    this.#found = [];
    while (this.#length >= this.#needed) {
      this.#needed = this.#steps.next(this.#take(this.#needed)).value;
    }
    return this.#found;
  }

  #take(length: number): Uint8Array<ArrayBuffer> {
    const taken = new Uint8Array(length);
    let filled = 0;
    let used = 0;
    for (const chunk of this.#chunks) {
      const part = chunk.subarray(0, length - filled);
      taken.set(part, filled);
      filled += part.length;
      if (part.length < chunk.length) {
        this.#chunks[used] = chunk.subarray(part.length);
        break;
      }
      used += 1;
    }
    this.#chunks.splice(0, used);
    this.#length -= length;
    return taken;
  }
}

/**
 * Parses the stream. Yields the number of bytes that it needs next, and is continued with exactly
 * those.
 */
function* readSequences(
  found: (picture: Picture) => void,
): Generator<number, never, Uint8Array<ArrayBuffer>> {
  for (;;) {
    const header = yield headerLength;
    const count = readHex(header.subarray(8, 10));
    const isEnd = header[10] !== 0;
    const delay = readHex(header.subarray(11));
    if (count === 0) throw new BrokenSequence("A sequence has no pictures");
    for (let number = 1; number <= count; number += 1) {
      const length = readHex(yield lengthDigits);
      if (length === 0 || length > longestPicture) {
        throw new BrokenSequence(`A picture has ${length} bytes`);
      }
      const image = new Blob([yield length], { type: "image/jpeg" });
      found({ image, delay, isLast: isEnd && number === count });
    }
  }
}

function readHex(bytes: Uint8Array): number {
  const digits = String.fromCharCode(...bytes);
  if (!/^[\da-f]+$/i.test(digits)) throw new BrokenSequence("A number can't be read");
  return Number.parseInt(digits, 16);
}
