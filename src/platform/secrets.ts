import { hasPlugin } from "./shell";

/** Stores passwords and tokens. */
interface Vault {
  getItem(name: string): Promise<string | null>;
  setItem(name: string, text: string): Promise<void>;
  removeItem(name: string): Promise<void>;
}

let opened: { native: boolean; vault: Promise<{ vault: Vault }> } | undefined;

function openVault(): Promise<{ vault: Vault }> {
  const native = hasPlugin("SecureStorage");
  if (opened?.native !== native) {
    const vault = native
      ? import("@aparajita/capacitor-secure-storage").then((m) => ({ vault: m.SecureStorage }))
      : import("./browser_vault").then((m) => ({ vault: m.browserVault() }));
    opened = { native, vault };
    // Forgets a failed attempt, so that the next call tries again.
    vault.catch(() => (opened = undefined));
  }
  return opened.vault;
}

// Actions run one after the other, so that a removal can't overtake the save before it.
let last: Promise<unknown> = Promise.resolve();

function inTurn<T>(action: (vault: Vault) => Promise<T>): Promise<T> {
  const result = last.then(openVault).then(({ vault }) => action(vault));
  last = result.catch(() => {});
  return result;
}

/** Stores a secret encrypted, until it is removed. */
export function saveSecret(name: string, text: string): Promise<void> {
  return inTurn((vault) => vault.setItem(name, text));
}

/**
 * Returns `undefined` for a secret that can't be read: a phone restored from a backup has lost its
 * key.
 */
export function loadSecret(name: string): Promise<string | undefined> {
  return inTurn(async (vault) => (await vault.getItem(name)) ?? undefined).catch((error) => {
    console.warn("A secret can't be read", error);
    return undefined;
  });
}

export function removeSecret(name: string): Promise<void> {
  return inTurn((vault) => vault.removeItem(name));
}
