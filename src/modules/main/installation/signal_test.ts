import { openPopup } from "@/lib/popups";
import { keepScreenOn } from "@/platform/screen";
import type { Device } from "@/services/devices/device";

interface SignalTest {
  /** The installer has accepted the device's signal. */
  accept(): void;
  refuse(): void;
  /**
   * The user has gone back, or the screen was removed. The hub has to be told, since it doesn't
   * guard the house during the test.
   */
  leave(): void;
}

/**
 * Opens the signal test of a device for an installer. One of the three callbacks is called, once.
 */
export function testSignal(
  device: Device,
  { accept, refuse, leave }: SignalTest,
  ended: AbortSignal,
): void {
  const letScreenOff = keepScreenOn();
  let isOver = false;
  const endWith = (run: () => void) => () => {
    if (isOver) return;
    isOver = true;
    letScreenOff();
    run();
  };
  const goBack = () => {
    endWith(leave)();
    popup.close();
  };
  const popup = openPopup("signalStrengthTestPopup", endWith(accept), endWith(refuse), {
    device,
    leave: goBack,
  });
  ended.addEventListener("abort", goBack, { once: true });
}
