import { EventBase } from "@/base/vent";
import { isNative } from "@/platform/shell";

export interface DownloadProgress {
  loaded: number;
  total: number;
}

/**
 * The copy of the app that a browser keeps, so that it starts without a network. Raises "cached" when
 * the first copy is complete; later "downloading" when there is a new version, "progress", and
 * "updateready" when the next load brings it; "error" when it could not be fetched.
 */
class AppCache extends EventBase {
  /** The native shell has the files with it, and while developing they change all the time. */
  async start(): Promise<void> {
    const { serviceWorker } = navigator;
    if (!import.meta.env.PROD || isNative() || !serviceWorker) return;
    const registration = await serviceWorker.register("service_worker.js").catch((error) => {
      console.log(`The browser keeps no copy of the app: ${error}`);
    });
    if (!registration) return;
    serviceWorker.addEventListener("message", ({ data }: MessageEvent<DownloadProgress>) => {
      // The first copy updates nothing, and some news comes when all is over.
      if (registration.active && registration.installing) this.trigger("progress", data);
    });
    const follow = () => {
      if (registration.installing) this.#follow(registration.installing, registration.active);
    };
    follow();
    registration.addEventListener("updatefound", follow);
  }

  #follow(next: ServiceWorker, current: ServiceWorker | null): void {
    if (current) this.trigger("downloading");
    next.addEventListener("statechange", () => {
      if (next.state === "activated") this.trigger(current ? "updateready" : "cached");
      else if (next.state === "redundant") this.trigger("error");
    });
  }
}

export const appCache = new AppCache();
