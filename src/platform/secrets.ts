import { hasPlugin } from "./shell";

/** Where passwords and tokens lie. */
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
    // The next one who needs it asks again.
    vault.catch(() => (opened = undefined));
  }
  return opened.vault;
}

// One after the other: a removal must not be overtaken by the save before it.
let last: Promise<unknown> = Promise.resolve();

function inTurn<T>(action: (vault: Vault) => Promise<T>): Promise<T> {
  const result = last.then(openVault).then(({ vault }) => action(vault));
  last = result.catch(() => {});
  return result;
}

/** Keeps a secret where nobody can read it, until it is removed. */
export function saveSecret(name: string, text: string): Promise<void> {
  return inTurn((vault) => vault.setItem(name, text));
}

/** One that can't be read counts as none: a phone that was restored has lost its key. */
export function loadSecret(name: string): Promise<string | undefined> {
  return inTurn(async (vault) => (await vault.getItem(name)) ?? undefined).catch((error) => {
    console.warn("A secret can't be read", error);
    return undefined;
  });
}

export function removeSecret(name: string): Promise<void> {
  return inTurn((vault) => vault.removeItem(name));
}
