import type { PreferencesPlugin } from "@capacitor/preferences";
import { hasPlugin, isNative, nativePlugin } from "./shell";

// A phone that is short of space may empty the web view's storage, so the native shell keeps a
// second copy.
const copy = () =>
  hasPlugin("Preferences") ? nativePlugin<PreferencesPlugin>("Preferences") : undefined;

/** Stores plain texts that survive a reload. Passwords and tokens belong in `secrets`. */
export const storage = {
  get(key: string): string | undefined {
    return localStorage.getItem(key) ?? undefined;
  },

  set(key: string, text: string): void {
    localStorage.setItem(key, text);
    void copy()?.set({ key, value: text });
  },

  remove(key: string): void {
    localStorage.removeItem(key);
    void copy()?.remove({ key });
  },
};

/**
 * Like `storage`, but for this tab alone: what the user is in the middle of doesn't concern other
 * tabs. In the native shell there is only one page, which the phone may end at any time, so there
 * it is `storage`.
 */
export const tabStorage = {
  get(key: string): string | undefined {
    return isNative() ? storage.get(key) : (sessionStorage.getItem(key) ?? undefined);
  },

  set(key: string, text: string): void {
    if (isNative()) storage.set(key, text);
    else sessionStorage.setItem(key, text);
  },

  remove(key: string): void {
    if (isNative()) storage.remove(key);
    else sessionStorage.removeItem(key);
  },
};

/** Restores at the start what the web view has lost. */
export async function restoreStorage(): Promise<void> {
  const preferences = copy();
  if (!preferences || localStorage.length > 0) return;
  const { keys } = await preferences.keys();
  for (const key of keys) {
    const { value } = await preferences.get({ key });
    if (value !== null) localStorage.setItem(key, value);
  }
}
