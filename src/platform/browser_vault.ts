interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

const keyName = "key";

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open("secrets");
  request.onupgradeneeded = () => {
    request.result.createObjectStore("keys");
    request.result.createObjectStore("sealed");
  };
  return settled(request);
}

/**
 * Loads the key that encrypts the secrets, or creates one. The browser stores it but never reveals
 * it, so the data on disk can't be read.
 */
async function loadKey(database: IDBDatabase): Promise<CryptoKey> {
  const fresh = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
    "encrypt",
    "decrypt",
  ]);
  // In one transaction, so that two tabs that start together get the same key.
  const keys = database.transaction("keys", "readwrite").objectStore("keys");
  const kept: CryptoKey | undefined = await settled(keys.get(keyName));
  if (kept) return kept;
  await settled(keys.put(fresh, keyName));
  return fresh;
}

class SealedVault {
  readonly #ready = openDatabase().then(async (database) => ({
    database,
    key: await loadKey(database),
  }));

  async #store(mode: IDBTransactionMode) {
    const { database } = await this.#ready;
    return database.transaction("sealed", mode).objectStore("sealed");
  }

  async getItem(name: string): Promise<string | null> {
    const sealed: Sealed | undefined = await settled((await this.#store("readonly")).get(name));
    if (!sealed) return null;
    const { key } = await this.#ready;
    const open = await crypto.subtle.decrypt({ name: "AES-GCM", iv: sealed.iv }, key, sealed.data);
    return new TextDecoder().decode(open);
  }

  async setItem(name: string, text: string): Promise<void> {
    const { key } = await this.#ready;
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const data = await crypto.subtle.encrypt(
      { name: "AES-GCM", iv },
      key,
      new TextEncoder().encode(text),
    );
    await settled((await this.#store("readwrite")).put({ iv, data } satisfies Sealed, name));
  }

  async removeItem(name: string): Promise<void> {
    await settled((await this.#store("readwrite")).delete(name));
  }
}

/** Keeps secrets until the next reload only, which is better than storing them unencrypted. */
class MemoryVault {
  readonly #texts = new Map<string, string>();

  async getItem(name: string): Promise<string | null> {
    return this.#texts.get(name) ?? null;
  }

  async setItem(name: string, text: string): Promise<void> {
    this.#texts.set(name, text);
  }

  async removeItem(name: string): Promise<void> {
    this.#texts.delete(name);
  }
}

/** The browser offers no encryption to pages that were loaded without HTTPS. */
export function browserVault() {
  return globalThis.indexedDB && globalThis.crypto?.subtle ? new SealedVault() : new MemoryVault();
}
