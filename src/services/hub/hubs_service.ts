import type Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { Collection } from "@/base/collection";
import { sameId } from "@/lib/ids";
import { isOnline } from "@/platform/network";
import { updateAgent } from "@/services/polling/update_agent";
import { type PostOptions, post } from "@/services/requests/sync";
import { accountFields } from "@/services/session/data_model";
import { endHub, forHub, whileSessionLasts } from "@/services/session/lifetime";
import type { HubEntry } from "@/wire/hubs";
import type { Id, Reply } from "@/wire/reply";
import { panelSettings } from "./panel_settings";

type WhenLoaded = (hubs: HubsService, reply: Reply) => void;

/** The user's hubs, as the server lists them. */
class HubsService extends Collection<Backbone.Model<HubEntry>> {
  override modelId({ Id }: HubEntry): number {
    return Id;
  }

  start(): void {
    PubSubService.subscribe("hubsServiceRecoverData", () => this.refresh());
  }

  /**
   * Loads the list again for the home screen. Nobody waits for it there, so a failure isn't reported
   * while the phone has no network: the message would still be open when the network is back.
   */
  refresh(): Promise<void> {
    return this.recoverData(undefined, { doNotThrowErrorIn: isOnline() ? [] : [undefined] });
  }

  /**
   * Loads the list again. Then calls `whenLoaded`, or triggers "defaultHubChanged" if there is no
   * callback.
   */
  async recoverData(whenLoaded?: WhenLoaded, options?: PostOptions): Promise<void> {
    const retry = whileSessionLasts(() => this.recoverData(whenLoaded, options));
    const outcome = await post("panels/GetUserPanels", accountFields(), options);
    if (outcome.kind === "duplicate") setTimeout(retry, 500);
    if (outcome.kind === "failure") this.#askAgainIfEmpty();
    if (outcome.kind !== "reply") return;
    const { reply } = outcome;
    if (reply.Panels) this.reset(reply.Panels);
    this.#askAgainIfEmpty();
    this.trigger("sync", this, reply);
    if (whenLoaded) whenLoaded(this, reply);
    else this.trigger("defaultHubChanged", this);
  }

  /**
   * Loads the list again after the next poll if it is still empty: without it, the user couldn't go
   * to the other hubs. Shows no message if that fails, too.
   */
  #askAgainIfEmpty(): void {
    this.stopListening(updateAgent);
    if (this.length) return;
    const askAgain = () => void this.recoverData(undefined, { doNotThrowError: true });
    this.listenToOnce(updateAgent, "polling:received", whileSessionLasts(askAgain));
  }

  /** Shows a hub as the default one. The request to the server is sent by `setDefaultPanel`. */
  markDefault(panelId: string): void {
    for (const hub of this.models) hub.set({ IsDefault: sameId(hub.get("PanelId"), panelId) });
    panelSettings.setDefaultPanelId(panelId);
    this.trigger("defaultHubChanged", this);
  }

  /** Goes to another hub of the account. */
  changeHub(id: Id, name: string): void {
    this.switchHub(true, { id, name });
  }

  /**
   * Ends everything about the old hub. Only then is the next hub set, so that it gets none of the
   * old data.
   */
  switchHub(showSpinner?: boolean, next?: { id: Id; name: string }): void {
    endHub();
    if (next) {
      panelSettings.resetData();
      // Not stored: after a restart, the name has to belong to the stored id.
      panelSettings.showPanelName(next.name);
      panelSettings.setCurrentPanelId(next.id);
    }
    PubSubService.publish("hubSwitched", { showSpinner });
  }

  getCollectionData(): { PanelId: Id; HubName: string }[] {
    return this.toJSON().map(({ PanelId, Name }: HubEntry) => ({ PanelId, HubName: Name }));
  }

  getDefaultPanelId(): string {
    return String(this.#findLast((hub) => hub.IsDefault)?.PanelId ?? "");
  }

  getHubNameById(id: Id): string {
    return this.#findLast((hub) => sameId(hub.PanelId, id))?.Name ?? "";
  }

  #findLast(test: (hub: HubEntry) => boolean): HubEntry | undefined {
    return (this.toJSON() as HubEntry[]).findLast(test);
  }
}

export const hubsService = forHub(new HubsService());
