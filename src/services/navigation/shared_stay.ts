import type { AnyView } from "@/base/view";

/**
 * Keeps data that a page and its sub-screens share, as long as one of these screens is open. Then
 * `end` has to drop the data.
 */
export class SharedStay {
  readonly #holders = new Set<object>();
  readonly #end: () => void;

  constructor(end: () => void) {
    this.#end = end;
  }

  get isHeld(): boolean {
    return this.#holders.size > 0;
  }

  /**
   * Keeps the data while a screen is open. `grace` is how much longer it is kept, in milliseconds.
   */
  heldBy(screen: AnyView, grace = 0): void {
    this.begin(screen);
    screen.whenRemoved(() => this.leave(screen, grace));
  }

  begin(holder: object): void {
    this.#holders.add(holder);
  }

  leave(holder: object, grace = 0): void {
    this.#holders.delete(holder);
    // Waits, since the next screen may need the data, too.
    setTimeout(() => {
      if (!this.isHeld) this.#end();
    }, grace);
  }
}
