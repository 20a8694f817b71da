import { listenToPlugin, type Subscription } from "./shell";

/** Calls back with true when the phone's keyboard opens, and with false when it closes. */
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
