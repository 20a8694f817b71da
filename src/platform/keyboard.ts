import type { KeyboardPlugin } from "@capacitor/keyboard";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

export function hideKeyboard(): void {
  if (hasPlugin("Keyboard")) void nativePlugin<KeyboardPlugin>("Keyboard").hide();
}

/** Tells when the phone's keyboard covers part of the screen (true) and when it is gone. */
export function onKeyboardChange(listener: (shown: boolean) => void): Subscription {
  const shown = listenToPlugin("Keyboard", "keyboardWillShow", () => listener(true));
  const hidden = listenToPlugin("Keyboard", "keyboardWillHide", () => listener(false));
  return {
    remove() {
      shown.remove();
      hidden.remove();
    },
  };
}
