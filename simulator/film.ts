import { drawHall } from "./scene";

/** A stream of pictures for the app. */
export interface Film {
  /**
   * Returns the next bytes and the milliseconds until more are ready, or `undefined` when the film
   * has ended.
   */
  next(): { bytes: Uint8Array; wait: number } | undefined;
  /** Called when the film has ended or the app has stopped watching. */
  close(): void;
}

const delay = 250;

const hex = (number: number, digits: number) => number.toString(16).padStart(digits, "0");
const ascii = (text: string) => Buffer.from(text, "latin1");

/** Packs pictures in the format of the cameras' stream. */
export function toSequence(pictures: Uint8Array[], isLast = false): Uint8Array {
  const end = isLast ? "\x01" : "\x00";
  return Buffer.concat([
    ascii(`00000000${hex(pictures.length, 2)}${end}${hex(delay, 4)}`),
    ...pictures.flatMap((picture) => [ascii(hex(picture.length, 8)), picture]),
  ]);
}

const isNight = (time: string) => time < "07:00" || time > "20:00";

/** Draws one picture. `startedAt` is in the hub's local time. */
function draw(startedAt: number, after: number, progress?: number) {
  const time = new Date(startedAt + after).toISOString().slice(11, 19);
  return drawHall({ time, progress, isNight: isNight(time) });
}

const sequences = 4;
const perSequence = 6;

/**
 * Returns a recorded clip of six seconds, in which a person walks through the hall. It is sent
 * faster than it is played.
 */
export function recordedFilm(startedAt: number): Film {
  let sent = 0;
  return {
    next: () => {
      if (sent === sequences) return undefined;
      const pictures = Array.from({ length: perSequence }, (_, index) => {
        const number = sent * perSequence + index;
        return draw(startedAt, number * delay, number / (sequences * perSequence));
      });
      sent += 1;
      return { bytes: toSequence(pictures, sent === sequences), wait: 100 };
    },
    close: () => {},
  };
}

/** Draws what a camera sees at this moment. A person walks by every twelve seconds. */
export function drawNow(now = Date.now()): Uint8Array {
  const progress = (now % 12_000) / 6000;
  return draw(now, 0, progress < 1 ? progress : undefined);
}

/** Returns a live view, which runs until `isOver` returns true. */
export function liveFilm(hubTime: () => number, isOver: () => boolean, close: () => void): Film {
  return {
    next: () => (isOver() ? undefined : { bytes: toSequence([drawNow(hubTime())]), wait: delay }),
    close,
  };
}

/** Sends a film until it ends, or until the returned function is called. */
export function send(film: Film, write: (bytes: Uint8Array) => void, end: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const step = () => {
    const part = film.next();
    if (!part) {
      film.close();
      return end();
    }
    write(part.bytes);
    timer = setTimeout(step, part.wait);
  };
  step();
  return () => {
    clearTimeout(timer);
    film.close();
  };
}
