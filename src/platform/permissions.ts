import type { PermissionState } from "@capacitor/core";
import { hasPlugin, nativePlugin } from "./shell";

/** The plugin that asks for each permission, and its own word for it. */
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

/** Where nobody keeps the permission it counts as granted. */
export function hasPermission(permission: Permission): Promise<boolean> {
  return ask(permission, (keeper) => keeper.checkPermissions());
}

/** Lets the phone ask the user. */
export function requestPermission(permission: Permission): Promise<boolean> {
  return ask(permission, (keeper, alias) => keeper.requestPermissions({ permissions: [alias] }));
}
