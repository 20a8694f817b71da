import type { Page } from "playwright-core";

/**
 * Collects everything that the page writes to the console from now on, and the addresses that it
 * requests.
 */
export function collectTraces(page: Page): string[] {
  const traces: string[] = [];
  page.on("console", (message) => traces.push(message.text()));
  page.on("request", (request) => traces.push(request.url()));
  return traces;
}

/** Returns everything that the page stores on the device, as text. */
export function readStorage(page: Page): Promise<string> {
  return page.evaluate(async () => {
    const settled = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const toText = (_key: string, value: unknown) =>
      value instanceof ArrayBuffer || ArrayBuffer.isView(value)
        ? new TextDecoder("latin1").decode(value)
        : value;

    const found: unknown[] = [{ ...localStorage }, { ...sessionStorage }, document.cookie];
    // Some records are Base64 texts.
    found.push(
      ...Object.values(localStorage).map((text) => {
        try {
          return atob(text);
        } catch {
          return "";
        }
      }),
    );
    for (const { name = "" } of await indexedDB.databases()) {
      const database = await settled(indexedDB.open(name));
      for (const store of database.objectStoreNames) {
        found.push(await settled(database.transaction(store).objectStore(store).getAll()));
      }
      database.close();
    }
    return JSON.stringify(found, toText);
  });
}
