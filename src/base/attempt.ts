import { reportError } from "./report_error";

/** Takes a step whose failure must not keep the next ones from being taken. */
export function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    reportError(error);
  }
}
