import { B64decode, B64encode } from "@/lib/util";
import { storage } from "@/platform/storage";

const entry = "persistent:data";

/** Records by their persistence key, as Base64 of JSON. */
let stored: Record<string, string> = {};

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Keeps records across restarts in one entry of the phone's storage. */
export const persistence = {
  /** Reads the entry again. If it can't be read, there are no records. */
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
      const record: unknown = JSON.parse(B64decode(stored[key] ?? ""));
      return isRecord(record) ? record : {};
    } catch {
      return {};
    }
  },

  persist(key: string, record: object): void {
    stored[key] = B64encode(JSON.stringify(record));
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
