import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openPopup } from "../base/vent";
import { popups } from "../popups";
import { popupManager } from "./popup_manager";

document.body.innerHTML = `<div class="body-container"><button></button></div>
  <div class="popups-container"></div><div class="general-toast-element is-hidden"></div>`;
const container = document.querySelector(".popups-container") as HTMLElement;
popupManager.start(popups);

const stack = () => popupManager.popupStack.map(({ name }) => name).join(" ");
const press = (popup: Element | null | undefined, button: string) =>
  popup?.querySelector<HTMLElement>(`.js-${button}`)?.click();

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
});

afterEach(() => {
  while (popupManager.isPopupOpen()) popupManager.closeCurrentPopup({}, true);
});

test.each<[string, () => void, string]>([
  ["message message", () => {}, "message"],
  ["spinner dialog spinner", () => {}, "dialog spinner"],
  ["dialog spinner message spinner", () => popupManager.closePopup("spinner"), "dialog message"],
  ["loading! dialog loading!", () => {}, "loading dialog"],
  ["spinner dialog", () => popupManager.closeCurrentPopup({ doNotCloseDialog: true }), "dialog"],
  [
    "message panelOffline",
    () => popupManager.closeCurrentPopup({ doNotCloseConnectionOffline: true }),
    "panelOffline",
  ],
  ["spinner+", () => popupManager.closePopup("spinner"), "spinner"],
  ["spinner+", () => popupManager.closeCurrentPopup(), "spinner"],
  ["spinner+", () => popupManager.closePopup("spinner", true), ""],
  ["message dialog message", () => press(container.firstElementChild, "cancel"), "dialog"],
  ["message+", () => press(container.firstElementChild, "cancel"), ""],
])("%s", (names, act, left) => {
  for (const name of names.split(" ")) {
    const options = { singleton: name.endsWith("!"), preventClose: name.endsWith("+") };
    openPopup(name.replace(/\W/, ""), undefined, undefined, options);
  }
  act();
  expect(stack()).toBe(left);
  expect(container.childElementCount).toBe(popupManager.popupStack.length);
});
