import type { ConnectionStatus, NetworkPlugin } from "@capacitor/network";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

let online: boolean | undefined;

/** Reads whether the phone is online, and follows its changes from then on. */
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

/** Calls back with false when the network is lost, and with true when it is back. */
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
