import { EventBase } from "../base/vent";
import { isNative } from "../platform/shell";

export interface DownloadProgress {
  loaded: number;
  total: number;
}

/**
 * The copy of the app that a browser keeps, so that it starts without a network. Raises "downloading"
 * when there is a new version, "progress", and "updateready" when that version can run; "cached" when
 * the first copy is complete, and "error" when one could not be fetched.
 */
class AppCache extends EventBase {
  #registration: ServiceWorkerRegistration | undefined;

  /** The native shell has the files with it, and while developing they change all the time. */
  async start(): Promise<void> {
    const { serviceWorker } = navigator;
    if (!import.meta.env.PROD || isNative() || !serviceWorker) return;
    serviceWorker.addEventListener("message", ({ data }: MessageEvent<DownloadProgress>) =>
      this.trigger("progress", data),
    );
    const registration = await serviceWorker.register("service_worker.js");
    this.#registration = registration;
    if (registration.waiting) this.trigger("updateready");
    this.#follow(registration.installing);
    registration.addEventListener("updatefound", () => this.#follow(registration.installing));
  }

  #follow(worker: ServiceWorker | null): void {
    if (!worker) return;
    const isUpdate = Boolean(this.#registration?.active);
    if (isUpdate) this.trigger("downloading");
    worker.addEventListener("statechange", () => {
      if (worker.state === "installed") this.trigger(isUpdate ? "updateready" : "cached");
      else if (worker.state === "redundant") this.trigger("error");
    });
  }

  /** Loads the app anew, in its newest version. */
  reload(): void {
    const waiting = this.#registration?.waiting;
    if (!waiting) {
      location.reload();
      return;
    }
    navigator.serviceWorker.addEventListener("controllerchange", () => location.reload());
    waiting.postMessage("activate");
  }
}

export const appCache = new AppCache();
