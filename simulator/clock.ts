interface Task {
  name: string;
  at: number;
  run: () => void;
}

/**
 * The time of the simulated world. It has no timers of its own: work that fell due is done when
 * somebody next looks, so that tests only need to move the clock.
 */
export class Clock {
  private tasks: Task[] = [];
  private lastStamp = 0;
  private taskTime: number | undefined;

  constructor(private readonly source: () => number) {}

  now() {
    return this.taskTime ?? this.source();
  }

  /** ISO time, by default the present one. */
  time(secondsFromNow = 0) {
    return new Date(this.now() + secondsFromNow * 1000).toISOString();
  }

  /** A time later than every one given before, so that no change falls between two polls. */
  stamp() {
    this.lastStamp = Math.max(this.source(), this.lastStamp + 1);
    return new Date(this.lastStamp).toISOString();
  }

  /** Replaces an earlier task of that name. */
  after(name: string, seconds: number, run: () => void) {
    this.cancel(name);
    this.tasks.push({ name, at: this.now() + seconds * 1000, run });
  }

  cancel(name: string) {
    this.tasks = this.tasks.filter((task) => task.name !== name);
  }

  /** Does what fell due, in order and each at its own time. */
  settle() {
    for (;;) {
      const [next] = this.tasks.toSorted((a, b) => a.at - b.at);
      if (!next || next.at > this.source()) return;
      this.tasks = this.tasks.filter((task) => task !== next);
      this.taskTime = next.at;
      try {
        next.run();
      } finally {
        this.taskTime = undefined;
      }
    }
  }
}
