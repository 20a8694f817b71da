import Backbone from "backbone";
import { triggerMethod } from "./vent";

/** A list that can tell whether the user changed it. */
export class Collection<M extends Backbone.Model = Backbone.Model> extends Backbone.Collection<M> {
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
