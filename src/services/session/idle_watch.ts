import { runtimeService } from "@/services/phone/runtime_service";

const checkInterval = 10_000;

/** How long the app may be unused before it is locked, in milliseconds. */
export function idleTime(): number {
  return (runtimeService.get("desktopAppPincodeShowTimeoutMinutes") || 10) * 60_000;
}

/**
 * Locks a desktop that hasn't been used for a while. It compares times of the clock, since timers
 * stop while a computer sleeps.
 */
export class IdleWatch {
  readonly #lock: () => boolean;
  #usedAt = Number.POSITIVE_INFINITY;
  #timer: ReturnType<typeof setInterval> | undefined;

  /** `lock` returns false if there was nothing to lock. */
  constructor(lock: () => boolean) {
    this.#lock = lock;
  }

  start(): void {
    document.addEventListener("visibilitychange", this.#check);
    window.addEventListener("pageshow", this.#check);
    window.addEventListener(
      "click",
      (event) => {
        if (!this.#check()) return;
        // The click that finds the app idle does nothing else, since it may be another person's.
        event.preventDefault();
        event.stopPropagation();
      },
      true,
    );
  }

  restart(): void {
    this.stop();
    this.#usedAt = Date.now();
    this.#timer = setInterval(this.#check, checkInterval);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#usedAt = Number.POSITIVE_INFINITY;
  }

  #check = (): boolean => Date.now() - this.#usedAt >= idleTime() && this.#lock();
}
