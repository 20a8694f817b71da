import type { PreferencesPlugin } from "@capacitor/preferences";
import { hasPlugin, isNative, nativePlugin } from "./shell";

// A phone short of space may empty the web view's storage, so the shell keeps a second copy.
const copy = () =>
  hasPlugin("Preferences") ? nativePlugin<PreferencesPlugin>("Preferences") : undefined;

/** Plain texts that outlive a reload. Secrets belong in `secrets`. */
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
 * The same for this tab alone: what it is in the middle of is no business of the others. The shell has
 * just one page, and the phone may end it at any time.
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

/** Puts back at start-up what the web view lost. */
export async function restoreStorage(): Promise<void> {
  const preferences = copy();
  if (!preferences || localStorage.length > 0) return;
  const { keys } = await preferences.keys();
  for (const key of keys) {
    const { value } = await preferences.get({ key });
    if (value !== null) localStorage.setItem(key, value);
  }
}
