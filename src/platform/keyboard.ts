import { listenToPlugin, type Subscription } from "./shell";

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
