declare module "@/base/bus" {
  interface Topics {
    openToast: Toast;
  }
}

export type Toast =
  | string
  | {
      message: string;
      showAboveButtons?: boolean;
      /** In milliseconds. */
      duration?: number;
    };

const shownFor = 4000;
const fadesFor = 1000;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Shows a line of text for a moment. The next one takes its place at once. */
export function showToast(toast: Toast): void {
  const el = document.querySelector<HTMLElement>(".general-toast-element");
  if (!el) return;
  const {
    message,
    showAboveButtons = false,
    duration = shownFor,
  } = typeof toast === "string" ? { message: toast } : toast;
  clearTimeout(timer);
  el.role = "status";
  el.classList.toggle("is-above-buttons", showAboveButtons);
  el.classList.remove("is-hidden", "is-leaving");
  el.textContent = message;
  timer = setTimeout(() => {
    el.classList.add("is-leaving");
    timer = setTimeout(() => el.classList.add("is-hidden"), fadesFor);
  }, duration);
}
