import Backbone from "backbone";
import { createResetList } from "./resettable";
import { triggerMethod } from "./vent";

const registerForReset = createResetList<Collection>("resetCollectionData", (collection) =>
  collection.resetCollectionData(),
);

/** A shared list that empties itself with the session and can tell whether the user changed it. */
export class Collection<M extends Backbone.Model = Backbone.Model> extends Backbone.Collection<M> {
  #initialState: string | undefined;

  // biome-ignore lint/suspicious/noExplicitAny: Backbone's own signature
  constructor(models?: any, options?: any) {
    super(models, options);
    this.on("reset", this.clearInitialState, this);
    registerForReset(this as unknown as Collection);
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

  resetCollectionData(): void {
    this.reset();
  }

  triggerMethod(name: string, ...args: unknown[]): void {
    triggerMethod(this, name, ...args);
  }
}
