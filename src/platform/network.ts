import type { ConnectionStatus, NetworkPlugin } from "@capacitor/network";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

let online: boolean | undefined;

/** Learns the phone's connection at start-up and follows it. */
export async function watchNetwork(): Promise<void> {
  online = undefined;
  if (!hasPlugin("Network")) return;
  listenToPlugin<ConnectionStatus>("Network", "networkStatusChange", (status) => {
    online = status.connected;
  });
  online = (await nativePlugin<NetworkPlugin>("Network").getStatus()).connected;
}

export function isOnline(): boolean {
  return online ?? navigator.onLine;
}

/** Tells each time the network is lost (false) or comes back (true). */
export function onNetworkChange(listener: (online: boolean) => void): Subscription {
  if (hasPlugin("Network")) {
    return listenToPlugin<ConnectionStatus>("Network", "networkStatusChange", (status) =>
      listener(status.connected),
    );
  }
  const stop = new AbortController();
  window.addEventListener("online", () => listener(true), { signal: stop.signal });
  window.addEventListener("offline", () => listener(false), { signal: stop.signal });
  return { remove: () => stop.abort() };
}
