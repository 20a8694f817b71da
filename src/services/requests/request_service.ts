import { Vent } from "@/base/vent";
import type { Body, Path, ReplyTo } from "@/wire/requests";
import { type Outcome, type PostOptions, post } from "./sync";

/** A service that tells its replies as events. */
export class RequestService extends Vent {
  /** Every reply raises the event, whatever its code; a lost request raises nothing. */
  protected async send<P extends Path>(
    event: string,
    path: P,
    body: Body<P>,
    options?: PostOptions,
  ): Promise<Outcome<ReplyTo<P>>> {
    const outcome = await post(path, body, options);
    if (outcome.kind === "reply") this.trigger(event, outcome.reply);
    return outcome;
  }
}
