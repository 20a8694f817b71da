interface Entry {
  key: string;
  /** When it changed last. */
  at: string;
  /** JSON text of the value, the last one when it is gone. */
  text: string;
  isGone: boolean;
}

/**
 * Knows when each part of a hub changed, by comparing it with what it was. So the rest of the
 * simulator may change the hub's data freely and need not report it.
 */
export class Journal {
  private readonly entries = new Map<string, Entry>();

  note(values: Map<string, unknown>, at: string) {
    for (const entry of this.entries.values()) {
      if (!entry.isGone && !values.has(entry.key)) Object.assign(entry, { at, isGone: true });
    }
    for (const [key, value] of values) {
      const text = JSON.stringify(value);
      const known = this.entries.get(key);
      if (known?.text === text && !known.isGone) continue;
      this.entries.set(key, { key, at, text, isGone: false });
    }
  }

  /** Everything there is, or what changed and went since that time. */
  since(time?: string) {
    return [...this.entries.values()].filter((entry) =>
      time === undefined ? !entry.isGone : entry.at > time,
    );
  }
}
