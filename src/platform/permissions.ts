import type { PermissionState } from "@capacitor/core";
import { hasPlugin, nativePlugin } from "./shell";

/** The plugin that asks for each permission, and the plugin's name for that permission. */
const keepers = {
  CALL_PHONE: { plugin: "CallNumber", alias: "callPhone" },
  CAMERA: { plugin: "BarcodeScanner", alias: "camera" },
  STORAGE: { plugin: "CameraManagerVideoStreamingPlugin", alias: "storage" },
} as const;

export type Permission = keyof typeof keepers;

type States = Record<string, PermissionState | "limited">;

interface PermissionKeeper {
  checkPermissions(): Promise<States>;
  requestPermissions(options: { permissions: string[] }): Promise<States>;
}

async function ask(
  permission: Permission,
  question: (keeper: PermissionKeeper, alias: string) => Promise<States>,
): Promise<boolean> {
  const { plugin, alias } = keepers[permission];
  if (!hasPlugin(plugin)) return true;
  const state = (await question(nativePlugin<PermissionKeeper>(plugin), alias))[alias];
  return state === "granted" || state === "limited";
}

/** Without the plugin that asks for it, as in a browser, a permission counts as granted. */
export function hasPermission(permission: Permission): Promise<boolean> {
  return ask(permission, (keeper) => keeper.checkPermissions());
}

/** Lets the phone ask the user. */
export function requestPermission(permission: Permission): Promise<boolean> {
  return ask(permission, (keeper, alias) => keeper.requestPermissions({ permissions: [alias] }));
}
