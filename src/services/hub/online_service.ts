import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { hasNetwork, isOnline, onNetworkChange } from "@/platform/network";

/** Whether the phone has a usable connection. */
class OnlineService extends Vent {
  #offline: boolean | undefined;

  start(): void {
    this.setOnline();
    PubSubService.subscribe("onlineServiceRegister", () => this.register());
    // After a logout there are no polls that could notice when the connection is back.
    PubSubService.subscribe("session:logout", () => this.setOnline());
  }

  /**
   * From now on, follows what the polls say about the connection. At the beginning, asks the phone
   * itself.
   */
  register(): void {
    PubSubService.subscribe("pollingPolicy:online", () => this.setOnline());
    PubSubService.subscribe("pollingPolicy:offline", () => this.setOffline());
    if (hasNetwork()) this.setOnline();
    else this.setOffline();
    if (!isOnline()) this.#waitForNetwork();
  }

  /** Before the first poll, only the phone can report that the connection is back. */
  #waitForNetwork(): void {
    const network = onNetworkChange((isBack) => {
      if (!isBack) return;
      network.remove();
      this.setOnline();
    });
  }

  isOffline = () => Boolean(this.#offline);

  /** Does nothing on the login screen, which reports a lost connection by itself. */
  setOffline(): void {
    if (location.hash !== "#login") this.#set(true);
  }

  setOnline(): void {
    this.#set(false);
  }

  #set(offline: boolean): void {
    if (offline === this.#offline) return;
    this.#offline = offline;
    this.trigger("onlineService:change", this, offline);
    PubSubService.publish("onlineService:change", { model: this, offline });
  }
}

export const onlineService = new OnlineService();
