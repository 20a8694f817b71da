import { Capacitor, type PluginListenerHandle, registerPlugin } from "@capacitor/core";

export interface Subscription {
  remove(): void;
}

type PlatformName = "android" | "ios" | "web";

/** True inside the native shell, false in a plain browser. */
export function isNative(): boolean {
  return Capacitor.isNativePlatform();
}

export function getPlatform(): PlatformName {
  return Capacitor.getPlatform() as PlatformName;
}

export function hasPlugin(name: string): boolean {
  return isNative() && Capacitor.isPluginAvailable(name);
}

const plugins = new Map<string, unknown>();

/**
 * Returns the native side of a plugin. Its package is only imported for the types, so none of its
 * code is bundled: the native shell finds the plugin by its name, and a browser has none.
 */
export function nativePlugin<T>(name: string): T {
  if (!plugins.has(name)) plugins.set(name, registerPlugin(name));
  return plugins.get(name) as T;
}

interface EventSource<Data> {
  addListener(event: string, listener: (data: Data) => void): Promise<PluginListenerHandle>;
}

/** Listens to a plugin's event. Without the native shell or the plugin there are no events. */
export function listenToPlugin<Data>(
  name: string,
  event: string,
  listener: (data: Data) => void,
): Subscription {
  if (!hasPlugin(name)) return { remove() {} };
  let active = true;
  const handle = nativePlugin<EventSource<Data>>(name).addListener(event, (data) => {
    if (active) listener(data);
  });
  return {
    remove() {
      active = false;
      void handle.then((added) => added.remove());
    },
  };
}
