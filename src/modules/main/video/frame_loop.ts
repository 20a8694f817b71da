import { getPictureAddress } from "@/platform/device_plugins";
import { getPlatform } from "@/platform/shell";

/**
 * The time before the next attempt after a failed request, since the server may be gone for long.
 */
const pause = 200;

/** Fetches one picture after the other from the phone's own server, while a stream runs. */
export class FrameLoop {
  readonly #port: number;
  readonly #show: (picture: HTMLImageElement) => void;
  #turn = 0;
  #isEven = false;

  constructor(port: number, show: (picture: HTMLImageElement) => void) {
    this.#port = port;
    this.#show = show;
  }

  start(): void {
    this.#turn += 1;
    this.#fetch(this.#turn);
  }

  stop(): void {
    this.#turn += 1;
  }

  #fetch(turn: number): void {
    const picture = new Image();
    const goOn = () => {
      if (turn === this.#turn) this.#fetch(turn);
    };
    picture.onload = () => {
      if (turn !== this.#turn) return;
      this.#show(picture);
      // `#show` may have stopped the loop, so `goOn` checks that.
      goOn();
    };
    picture.onerror = () => setTimeout(goOn, pause);
    picture.src = getPictureAddress(this.#port, this.#nextName());
  }

  /** Changes the name each time, since the same name would return the same picture again. */
  #nextName(): string {
    this.#isEven = !this.#isEven;
    return getPlatform() === "ios" ? `${this.#isEven}image.jpg` : `${Date.now()}.jpg`;
  }
}
