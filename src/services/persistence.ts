import { storage } from "../platform/storage";

const entry = "persistent:data";

/** Records by their persistence key, as Base64 of JSON. */
let stored: Record<string, string> = {};

const encode = (record: object) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(record))));

function decode(text: string): unknown {
  return JSON.parse(
    new TextDecoder().decode(Uint8Array.from(atob(text), (char) => char.charCodeAt(0))),
  );
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Keeps records across restarts in one entry of the phone's storage. */
export const persistence = {
  /** Reads the entry again; one that can't be read counts as empty. */
  read(): void {
    try {
      const value: unknown = JSON.parse(storage.get(entry) ?? "{}");
      stored = isRecord(value) ? (value as Record<string, string>) : {};
    } catch {
      stored = {};
    }
  },

  load(key: string): Record<string, unknown> {
    try {
      const record = decode(stored[key] ?? "");
      return isRecord(record) ? record : {};
    } catch {
      return {};
    }
  },

  persist(key: string, record: object): void {
    stored[key] = encode(record);
    persistence.write();
  },

  erase(): void {
    stored = {};
    persistence.write();
  },

  write(): void {
    storage.set(entry, JSON.stringify(stored));
  },
};
