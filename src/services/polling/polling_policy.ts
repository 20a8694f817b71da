import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { forPhone } from "@/services/session/lifetime";

declare module "@/base/bus" {
  interface Topics {
    setPollingStatus: string;
    "pollingPolicy:online": undefined;
    "pollingPolicy:offline": undefined;
  }
}

interface PolicyRecord {
  /** Milliseconds until the next poll. */
  interval: number;
  /** How many more polls have to fail before the phone counts as offline. */
  retries: number;
  offline: boolean;
}

/** `offline` is the slow mode for when requests fail, or when the hub itself is offline. */
const modes = {
  normal: { name: "normal", fields: { interval: 3000, retries: 4, offline: false } },
  offline: { name: "retry policy", fields: { interval: 8000, offline: true } },
  installation: { name: "installation", fields: { interval: 100, offline: false } },
};

/** How long the polling agent waits between two polls, and when the phone counts as offline. */
class PollingPolicy extends Backbone.Model<PolicyRecord> {
  override defaults(): PolicyRecord {
    return { interval: 3000, retries: 5, offline: false };
  }

  start(): void {
    PubSubService.subscribe("setPollingStatus", (mode) => this.setPollingStatus(mode));
  }

  pollingSuccess(): void {
    if (!this.isOffline()) return;
    this.setNormalMode();
    PubSubService.publish("pollingPolicy:online");
  }

  /**
   * Counts a failed poll. Successful polls in between don't reset the count, only `setNormalMode`
   * does.
   */
  pollingError(): void {
    if (this.isOffline()) return;
    const retries = (this.get("retries") ?? 0) - 1;
    this.set({ retries });
    console.log(`Polling Error!!. Retries: ${retries}`);
    if (retries > 0) return;
    this.setOfflineMode();
    PubSubService.publish("pollingPolicy:offline");
  }

  setNormalMode(): void {
    this.setPollingStatus("normal");
  }

  setOfflineMode(): void {
    this.setPollingStatus("offline");
  }

  setInstallationMode(): void {
    this.setPollingStatus("installation");
  }

  setPollingStatus(mode: string): void {
    if (!Object.hasOwn(modes, mode)) return;
    const { name, fields } = modes[mode as keyof typeof modes];
    this.set(fields);
    console.log(`Polling is on ${name} mode`);
  }

  isOffline(): boolean {
    return Boolean(this.get("offline"));
  }
}

export const pollingPolicy = forPhone(new PollingPolicy());
