/**
 * Opens a plugin's own window above the app. `closed` is called with the button that was pressed.
 */
export function openWindow(
  title: string,
  content: HTMLElement | string,
  buttons: string[],
  closed: (button: string | undefined) => void,
): { close(): void } {
  const dialog = document.createElement("dialog");
  dialog.setAttribute("aria-label", title);
  Object.assign(dialog.style, { width: "min(90vw, 360px)", textAlign: "center" });
  const heading = document.createElement("h2");
  // Set as text, so a title such as "Café <Guests>" isn't read as markup. A string as `content` is
  // appended as text too.
  heading.textContent = title;
  const row = document.createElement("p");
  // Stays undefined if the window is closed with the Escape key or by the returned `close`.
  let pressed: string | undefined;
  for (const label of buttons) {
    const button = document.createElement("button");
    button.textContent = label;
    button.className = "button is-secondary";
    button.onclick = () => {
      pressed = label;
      dialog.close();
    };
    row.append(button, " ");
  }
  dialog.append(heading, content, row);
  // A button, the Escape key and `close` all end here, so the element is removed and the caller
  // told in one place.
  dialog.onclose = () => {
    dialog.remove();
    closed(pressed);
  };
  document.body.append(dialog);
  // The dialog has to be in the document by now, or `showModal` throws.
  dialog.showModal();
  return { close: () => dialog.close() };
}
