import Backbone from "backbone";
import { triggerMethod } from "./vent";

/** A record with change events. */
// biome-ignore lint/suspicious/noExplicitAny: a model without a record type holds what the server sends
export class Model<Fields extends object = any> extends Backbone.Model<Fields> {
  triggerMethod(name: string, ...args: unknown[]): void {
    triggerMethod(this, name, ...args);
  }
}
