import { isEqual, omit } from "underscore";
import { Model } from "@/base/model";
import type { AnyView } from "@/base/view";
import { waitAgain, withSpinner } from "@/services/requests/waits";
import { type NavigationGuard, navigationState } from "./navigation_state";
import { SharedStay } from "./shared_stay";

/**
 * A record that a page and its sub-screens edit before it is saved as a whole. The edits last as
 * long as one of these screens is open. When the user leaves them all without saving, the record is
 * restored.
 */
export class Draft<Fields extends object> extends Model<Fields> {
  #kept: Fields;
  /** Lasts while a screen is open that uses the draft, or while a save is under way. */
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

  /** The fields that have changed, which a save has to send. */
  get edits(): Partial<Fields> {
    const entries = Object.entries(this.attributes) as [keyof Fields, unknown][];
    return Object.fromEntries(
      entries.filter(([name, value]) => !isEqual(value, this.#kept[name])),
    ) as Partial<Fields>;
  }

  /** Takes over values that the server has accepted, so that they don't count as edits any more. */
  keep(fields: Partial<Fields> = this.edits): void {
    const accepted = structuredClone(fields);
    this.#kept = { ...this.#kept, ...accepted };
    this.set(accepted);
  }

  /**
   * Takes over values from a poll. Edited fields keep their edits. An edit that equals the polled
   * value no longer counts as one.
   */
  follow(fields: Partial<Fields>): void {
    const edited = Object.keys(this.edits);
    this.#kept = { ...this.#kept, ...structuredClone(fields) };
    this.set(structuredClone(omit(fields, edited)) as Partial<Fields>);
  }

  /** Forgets the edits. */
  restore(): void {
    if (!this.isChanged) return;
    // `set` alone would keep fields that the edits have added.
    this.clear({ silent: true });
    this.set(structuredClone(this.#kept));
  }

  get isBeingSaved(): boolean {
    return this.#saving !== undefined;
  }

  /** Whether edits would be lost if the user left now. Edits that are being saved don't count. */
  get isUnsaved(): boolean {
    return this.isChanged && !this.isBeingSaved;
  }

  /**
   * Shows the spinner while the edits are saved. If the user leaves meanwhile, the edits aren't
   * lost, and the spinner is shown again on return.
   */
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
   * Draws the screen again with every change, and asks before the user leaves with unsaved edits.
   * `isInside` marks a sub-screen: going back from there leads to the page, which still has the
   * edits. `isNeeded` adds other edits that would be lost.
   */
  editedBy(screen: AnyView, guard: Omit<NavigationGuard, "key" | "discard"> = {}): void {
    this.heldBy(screen);
    waitAgain(this.#saving);
    // A view is drawn again by itself when its own `model` changes.
    if (screen.model !== this) screen.listenTo(this, "change", () => screen.render());
    navigationState.guardScreen(screen, {
      ...guard,
      isNeeded: () => this.isUnsaved || guard.isNeeded?.() === true,
    });
  }

  /**
   * Keeps the edits while a screen is open that doesn't edit them but leads back to them. A screen
   * outside the frame of header and footer needs a `grace`: the frame takes a moment to come back.
   */
  heldBy(screen: AnyView, grace?: number): void {
    this.#stay.heldBy(screen, grace);
  }
}
