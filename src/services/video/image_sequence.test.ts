/*
 * Builds streams as text, turns them into bytes and feeds them to `ImageSequenceReader` in pieces
 * of different sizes. The pictures must come out the same however the stream is cut, and damaged
 * numbers must throw while they are read.
 */
import { expect, test } from "vitest";
import { BrokenSequence, ImageSequenceReader, type Picture } from "./image_sequence";

/**
 * Makes one byte of each character, so "\xff" stays a single byte. A UTF-8 encoder would turn it
 * into two and shift whatever follows.
 */
const bytes = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
const hex = (number: number, digits: number) => number.toString(16).padStart(digits, "0");

/**
 * The header has 8 filler characters, 2 hex digits for the count, one raw end byte and 4 hex
 * digits for the delay, 15 bytes in all. "first" becomes "00000005first".
 */
function sequence(pictures: string[], { delay = 200, end = 0, count = pictures.length } = {}) {
  const images = pictures.map((picture) => hex(picture.length, 8).toUpperCase() + picture);
  return `--------${hex(count, 2)}${String.fromCharCode(end)}${hex(delay, 4)}${images.join("")}`;
}

const clip = bytes(
  sequence(["first", "a second, longer picture"]) +
    sequence(["\xff\xd8\x00\xd9"], { delay: 0xff00 }) +
    sequence(["x", "yy"], { end: 0xff }),
);

const describe = async ({ image, delay, isLast }: Picture) => [await image.text(), delay, isLast];

/**
 * The sizes 14, 15 and 16 cut just around the header's length, and the last one delivers the clip
 * in one piece.
 */
const sizes = [1, 2, 7, 14, 15, 16, 40, clip.length];

test.each(sizes)(
  "all pictures of a clip are read if the clip comes in pieces of %i byte(s)",
  async (size) => {
    const reader = new ImageSequenceReader();
    const pictures: Picture[] = [];
    for (let start = 0; start < clip.length; start += size) {
      pictures.push(...reader.read(clip.subarray(start, start + size)));
    }
    expect(await Promise.all(pictures.map(describe))).toEqual([
      ["first", 200, false],
      ["a second, longer picture", 200, false],
      [await new Blob([bytes("\xff\xd8\x00\xd9")]).text(), 0xff00, false],
      ["x", 200, false],
      ["yy", 200, true],
    ]);
    expect(pictures[0]?.image.type).toBe("image/jpeg");
  },
);

test("a picture is returned as soon as its last byte has come", () => {
  const reader = new ImageSequenceReader();
  const firstPicture = 15 + 8 + 5;
  expect(reader.read(clip.subarray(0, firstPicture - 1))).toHaveLength(0);
  expect(reader.read(clip.subarray(firstPicture - 1, firstPicture))).toHaveLength(1);
});

// "no pictures at all" has "re" where the count belongs, which isn't hexadecimal. The length
// ffffffff is above the reader's limit, so it throws instead of waiting for 4 GB.
test.each([
  ["a clip without pictures", sequence([])],
  ["a clip whose header has no numbers", "no pictures at all"],
  ["a picture whose length isn't a number", `${sequence([], { count: 1 })}0000zzzz`],
  ["a picture with a length of 0 bytes", sequence([""])],
  ["a picture with a length of 4 GB", `${sequence([], { count: 1 })}ffffffff`],
])("%s is reported as an error at once", (_name, text) => {
  expect(() => new ImageSequenceReader().read(bytes(text))).toThrow(BrokenSequence);
});
