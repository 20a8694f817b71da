import type { PreferencesPlugin } from "@capacitor/preferences";
import { hasPlugin, nativePlugin } from "./shell";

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
