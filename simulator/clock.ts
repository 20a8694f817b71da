interface Task {
  name: string;
  at: number;
  run: () => void;
}

/**
 * The time in the simulated world. It sets no timers: `settle` runs the tasks that are due by then,
 * so that tests only need to move the clock.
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

  /** Returns a time later than all earlier ones, so that no change gets lost between two polls. */
  stamp() {
    this.lastStamp = Math.max(this.source(), this.lastStamp + 1);
    return new Date(this.lastStamp).toISOString();
  }

  /** Runs a task after so many seconds. It replaces an earlier task with the same name. */
  after(name: string, seconds: number, run: () => void) {
    this.cancel(name);
    this.tasks.push({ name, at: this.now() + seconds * 1000, run });
  }

  cancel(name: string) {
    this.tasks = this.tasks.filter((task) => task.name !== name);
  }

  /**
   * Runs the tasks that are due, in order. During each of them, `now` returns the time when it was
   * due.
   */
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
