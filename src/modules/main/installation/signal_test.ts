import { openPopup } from "@/lib/popups";
import type { Device } from "@/services/devices/device";

interface SignalTest {
  /** The installer is content with how well the device is heard. */
  accept(): void;
  refuse(): void;
  /** The user has gone back, or the screen has gone. The hub guards nothing until it hears of it. */
  leave(): void;
}

/** An installer tests how well the hub hears a device. It ends in one of three ways, once. */
export function testSignal(
  device: Device,
  { accept, refuse, leave }: SignalTest,
  ended: AbortSignal,
): void {
  let isOver = false;
  const endWith = (run: () => void) => () => {
    if (isOver) return;
    isOver = true;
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
