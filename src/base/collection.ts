import Backbone from "backbone";
import { triggerMethod } from "./vent";

/** A list that can tell whether the user changed it. */
export class Collection<M extends Backbone.Model = Backbone.Model> extends Backbone.Collection<M> {
  // These methods are missing in the app, since nobody calls them: `lib/few_underscore.js` leaves
  // out their functions. Unit tests have them all, so only the compiler can report a call.
  declare chain: never;
  declare countBy: never;
  declare difference: never;
  declare findLastIndex: never;
  declare foldr: never;
  declare groupBy: never;
  declare indexBy: never;
  declare initial: never;
  declare invoke: never;
  declare max: never;
  declare min: never;
  declare reduceRight: never;
  declare sample: never;
  declare shuffle: never;
  declare without: never;

  #initialState: string | undefined;

  // biome-ignore lint/suspicious/noExplicitAny: Backbone's own signature
  constructor(models?: any, options?: any) {
    super(models, options);
    this.on("reset", this.clearInitialState, this);
  }

  setInitialState(): void {
    this.#initialState = JSON.stringify(this);
  }

  getInitialState(): string | undefined {
    return this.#initialState;
  }

  isStateChanged(): boolean {
    return JSON.stringify(this) !== this.#initialState;
  }

  clearInitialState(): void {
    this.#initialState = undefined;
  }

  triggerMethod(name: string, ...args: unknown[]): void {
    triggerMethod(this, name, ...args);
  }
}
