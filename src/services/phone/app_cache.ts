import { EventBase } from "@/base/vent";
import { isNative } from "@/platform/shell";

export interface DownloadProgress {
  loaded: number;
  total: number;
}

/**
 * Keeps a copy of the app in the browser, so that it starts without a network. Triggers "cached"
 * when the first copy is complete. For a new version it triggers "downloading", "progress", and
 * "updateready" when the next load of the page will use it. "error" means that a copy couldn't be
 * made.
 */
class AppCache extends EventBase {
  /**
   * Does nothing in the native shell, which contains the app's files, nor during development, where
   * the files change all the time.
   */
  async start(): Promise<void> {
    const { serviceWorker } = navigator;
    if (!import.meta.env.PROD || isNative() || !serviceWorker) return;
    const registration = await serviceWorker.register("service_worker.js").catch((error) => {
      console.log(`The browser keeps no copy of the app: ${error}`);
    });
    if (!registration) return;
    serviceWorker.addEventListener("message", ({ data }: MessageEvent<DownloadProgress>) => {
      // The first copy isn't an update, and some messages arrive after the end of an update.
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
