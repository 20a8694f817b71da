import { runtimeService } from "@/services/phone/runtime_service";

const checkInterval = 10_000;

/** How long nobody may touch the app before it is locked. */
export function idleTime(): number {
  return (runtimeService.get("desktopAppPincodeShowTimeoutMinutes") || 10) * 60_000;
}

/** Notices by the clock that a desktop was left alone: a computer's timers sleep when it does. */
export class IdleWatch {
  readonly #lock: () => boolean;
  #usedAt = Number.POSITIVE_INFINITY;
  #timer: ReturnType<typeof setInterval> | undefined;

  /** `lock` gives false where there was nothing to lock. */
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
        // Whoever comes first may not be the one who left.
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
