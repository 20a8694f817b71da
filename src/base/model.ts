import Backbone from "backbone";
import { createResetList } from "./resettable";
import { triggerMethod } from "./vent";

const registerForReset = createResetList<Model>("resetModelData", (model) =>
  model.resetModelData(),
);

/** A record with change events that is emptied on logout and on a hub switch. */
// biome-ignore lint/suspicious/noExplicitAny: a model without a record type holds what the server sends
export class Model<Fields extends object = any> extends Backbone.Model<Fields> {
  /** Forgets what a subclass keeps outside its attributes. */
  clearData?(): void;
  resetData?(): void;

  // biome-ignore lint/suspicious/noExplicitAny: Backbone's own signature
  constructor(attributes?: Partial<Fields>, options?: any) {
    super(attributes as Fields, options);
    registerForReset(this);
  }

  resetModelData(): void {
    this.clear();
    this.clearData?.();
    this.resetData?.();
  }

  triggerMethod(name: string, ...args: unknown[]): void {
    triggerMethod(this, name, ...args);
  }
}
