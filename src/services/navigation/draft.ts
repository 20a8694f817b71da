import { isEqual, omit } from "underscore";
import { Model } from "@/base/model";
import type { AnyView } from "@/base/view";
import { waitAgain, withSpinner } from "@/services/requests/waits";
import { type NavigationGuard, navigationState } from "./navigation_state";
import { SharedStay } from "./shared_stay";

/**
 * A record that a page and its sub-screens change before it is saved as a whole. It lasts as long as
 * one of them is on show: whoever leaves them all without saving finds the record as it was.
 */
export class Draft<Fields extends object> extends Model<Fields> {
  #kept: Fields;
  /** Of its screens, and of a save that is under way. */
  readonly #stay = new SharedStay(() => this.restore());
  #saving: Promise<unknown> | undefined;

  constructor(fields: Fields) {
    super(structuredClone(fields));
    this.#kept = structuredClone(fields);
  }

  get value(): Readonly<Fields> {
    return this.attributes as Fields;
  }

  change(fields: Partial<Fields>): void {
    this.set(fields);
  }

  get isChanged(): boolean {
    return !isEqual(this.attributes, this.#kept);
  }

  /** What a save has to carry, and what the record takes over once it is accepted. */
  get edits(): Partial<Fields> {
    const entries = Object.entries(this.attributes) as [keyof Fields, unknown][];
    return Object.fromEntries(
      entries.filter(([name, value]) => !isEqual(value, this.#kept[name])),
    ) as Partial<Fields>;
  }

  /** These values are the record's now: the server has accepted them. */
  keep(fields: Partial<Fields> = this.edits): void {
    const accepted = structuredClone(fields);
    this.#kept = { ...this.#kept, ...accepted };
    this.set(accepted);
  }

  /** A poll has brought these. What is edited stays, and is no edit any more where it says the same. */
  follow(fields: Partial<Fields>): void {
    const edited = Object.keys(this.edits);
    this.#kept = { ...this.#kept, ...structuredClone(fields) };
    this.set(structuredClone(omit(fields, edited)) as Partial<Fields>);
  }

  /** Forgets the edits. */
  restore(): void {
    if (!this.isChanged) return;
    // Fields that the edits have added go, too.
    this.clear({ silent: true });
    this.set(structuredClone(this.#kept));
  }

  /** Something would be lost with the screen. */
  get isUnsaved(): boolean {
    return this.isChanged && !this.#saving;
  }

  /** Covers the screen while it saves the edits. Who leaves loses none of them, and waits again on return. */
  async whileSaved<T>(save: () => Promise<T>): Promise<T> {
    const saving = save();
    this.#saving = saving;
    this.#stay.begin(saving);
    try {
      return await withSpinner(() => saving);
    } finally {
      this.#saving = undefined;
      this.#stay.leave(saving);
    }
  }

  /**
   * Draws the screen again with every change, and asks before it is left with any. A sub-screen
   * `isInside`: its way back leads to the page, which still has the edits. `isNeeded` tells of what a
   * page in between would lose.
   */
  editedBy(screen: AnyView, guard: Omit<NavigationGuard, "key" | "discard"> = {}): void {
    this.heldBy(screen);
    waitAgain(this.#saving);
    // A view follows its own model by itself.
    if (screen.model !== this) screen.listenTo(this, "change", () => screen.render());
    navigationState.guardScreen(screen, {
      ...guard,
      isNeeded: () => this.isUnsaved || guard.isNeeded?.() === true,
    });
  }

  /**
   * Keeps the edits while a screen is open that leads back to them and changes other things. One that
   * stands alone also gives the frame time to come back.
   */
  heldBy(screen: AnyView, grace?: number): void {
    this.#stay.heldBy(screen, grace);
  }
}
