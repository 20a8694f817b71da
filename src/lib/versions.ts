/**
 * The versions of something that the server stores, for changes that are shown before the server has
 * answered. The list begins with the version that the server last had. Those that it hasn't answered
 * yet follow, and the last one is on show.
 */
export class Versions<Version> {
  #list: { version: Version }[] = [];

  /** Undefined if nothing was changed here. */
  get shown(): Version | undefined {
    return this.#list.at(-1)?.version;
  }

  /**
   * Adds a version that is being sent. `present` is the one that it replaces. The returned function
   * takes the server's answer: an accepted version drops all before it, a refused one only itself.
   * It returns what was dropped.
   */
  add(version: Version, present: Version): (isAccepted: boolean) => Version[] {
    const added = { version };
    if (this.#list.length < 2) this.#list = [{ version: present }];
    this.#list.push(added);
    return (isAccepted) => {
      const place = this.#list.indexOf(added);
      // The server has accepted a later version already, or the list was emptied.
      if (place < 1) return [];
      const dropped = isAccepted ? this.#list.splice(0, place) : this.#list.splice(place, 1);
      return dropped.map(({ version }) => version);
    };
  }

  /** Replaces the version that the server last had. */
  follow(stored: Version): void {
    this.#list.splice(0, 1, { version: stored });
  }

  clear(): void {
    this.#list = [];
  }
}
