import { hasPlugin, nativePlugin } from "./shell";

interface CallNumberPlugin {
  call(options: { number: string; bypassAppChooser: boolean }): Promise<void>;
}

/** Whether the app can place a call itself. */
export function canCall(): boolean {
  return hasPlugin("CallNumber");
}

export function callNumber(number: string): Promise<void> {
  return nativePlugin<CallNumberPlugin>("CallNumber").call({ number, bypassAppChooser: true });
}

/** Opens the phone's dialler with the number. */
export function openDialler(number: string): void {
  window.location.href = `tel:${number}`;
}
