import type { AnyView } from "@/base/view";

/** What a page keeps for its sub-screens lasts while the user is within them: then `end` forgets it. */
export class SharedStay {
  readonly #holders = new Set<object>();
  readonly #end: () => void;

  constructor(end: () => void) {
    this.#end = end;
  }

  get isHeld(): boolean {
    return this.#holders.size > 0;
  }

  /** One that stands alone also gives the frame time to come back. */
  heldBy(screen: AnyView, grace = 0): void {
    this.begin(screen);
    screen.whenRemoved(() => this.leave(screen, grace));
  }

  begin(holder: object): void {
    this.#holders.add(holder);
  }

  leave(holder: object, grace = 0): void {
    this.#holders.delete(holder);
    // The next screen may be one of them.
    setTimeout(() => {
      if (!this.isHeld) this.#end();
    }, grace);
  }
}
