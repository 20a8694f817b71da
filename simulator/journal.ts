interface Entry {
  key: string;
  /** When the value last changed. */
  at: string;
  /** The value as JSON text. For a removed one, its last value. */
  text: string;
  isGone: boolean;
}

/**
 * Records when each part of a hub changed, by comparing it with its earlier value. So the rest of
 * the simulator can change the hub's data without reporting it here.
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

  /** Returns everything that exists, or only what was changed or removed after `time`. */
  since(time?: string) {
    return [...this.entries.values()].filter((entry) =>
      time === undefined ? !entry.isGone : entry.at > time,
    );
  }
}
