import type { ConnectionStatus, NetworkPlugin } from "@capacitor/network";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

let status: ConnectionStatus | undefined;

/** Reads the state of the phone's network, and follows its changes from then on. */
export async function watchNetwork(): Promise<void> {
  status = undefined;
  if (!hasPlugin("Network")) return;
  listenToPlugin<ConnectionStatus>("Network", "networkStatusChange", (change) => {
    status = change;
  });
  status = await nativePlugin<NetworkPlugin>("Network").getStatus();
}

export function isOnline(): boolean {
  return status?.connected ?? navigator.onLine;
}

/** Like `isOnline`, but also true for a network that Android hasn't checked yet. */
export function hasNetwork(): boolean {
  return status ? status.connectionType !== "none" : navigator.onLine;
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
