/*
 * Checks when a half-typed hub name is saved, kept or dropped as the focus moves, popups cover the
 * screen, the address changes or the session ends. Before each test the screen is put into the
 * document and its field focused, which starts the naming. The tests then set the field's value
 * and leave in one way or another, and the calls of the mocked changePanelName show which names
 * were saved. Part of the screen's work runs in microtasks, which the tests let finish by awaiting
 * a resolved promise.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { panelSettings } from "@/services/hub/panel_settings";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { endSession } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { generalService } from "@/services/settings/general_service";
import PlacesSettings from "./places_settings";

let screen: PlacesSettings;

beforeEach(() => {
  // The screen remembers the address at which it was created, so this comes before the
  // constructor.
  location.hash = "#settings/places";
  vi.spyOn(panelServicePackage, "isActionAllowed").mockReturnValue(true);
  screen = new PlacesSettings({}).render();
  // An element takes the focus only while it is in the document.
  document.body.append(screen.el);
  screen.find("input")?.focus();
});
afterEach(() => screen.remove());

/**
 * Setting the value this way fires no event, so a test that needs the navigation guard dispatches
 * the keyup itself.
 */
function typeName(name: string): HTMLInputElement {
  const input = screen.find<HTMLInputElement>("input");
  if (!input) throw new Error("There is no field");
  input.value = name;
  return input;
}

const press = (input: HTMLInputElement, key: string, keyCode = 0) =>
  input.dispatchEvent(new KeyboardEvent("keydown", { key, keyCode, bubbles: true }));

test("a hub's new name is saved when the user leaves the field, but not after a logout", () => {
  const rename = vi.spyOn(generalService, "changePanelName").mockResolvedValue();
  const input = typeName(" House ");
  input.blur();
  expect(rename.mock.calls).toEqual([["House"]]);
  input.focus();
  input.value = "Cottage";
  // A redraw during the naming mustn't put the stored name back over what the user has typed.
  screen.render();
  expect(input.value).toBe("Cottage");
  // The session is over before the field is left, so "Cottage" is dropped and the only call
  // remains the one for "House".
  endSession();
  input.blur();
  expect(rename).toHaveBeenCalledOnce();
});

function leaveFor(address: string): void {
  location.hash = address;
  screen.remove();
}

const leavings: [string, (input: HTMLInputElement) => void][] = [
  ["a tap beside the field", (input) => input.blur()],
  ["Enter", (input) => press(input, "Enter")],
  ["leaving the screen", () => leaveFor("#settings")],
];

test.each(leavings)(
  "%s saves the hub's new name, but a popup or another app that takes the focus doesn't",
  async (_, leave) => {
    const rename = vi.spyOn(generalService, "changePanelName").mockResolvedValue();
    const input = typeName("Cott");
    // When the user goes to another app, the field stays the active element.
    input.dispatchEvent(new Event("focusout", { bubbles: true }));
    // An inert body is what a popup above the screen looks like to the field. The blur then counts
    // as borrowed focus, and the name stays unfinished.
    document.body.inert = true;
    input.blur();
    screen.render();
    document.body.inert = false;
    input.focus();
    // In Safari, the Enter key that ends a Japanese word has this key code.
    press(input, "Enter", 229);
    expect([input.value, rename.mock.calls]).toEqual(["Cott", []]);
    // The returning focus has queued a check of the address. It runs here, finds the address
    // unchanged and lets the naming go on, so that leaving can still save "Cott".
    await Promise.resolve();
    leave(input);
    await Promise.resolve();
    expect(rename.mock.calls).toEqual([["Cott"]]);
  },
);

test.each([
  [
    "a logout",
    () => {
      // Removing the screen queues the saving, and the session ends in the same turn. The queued
      // call therefore finds the session over and saves nothing.
      leaveFor("#logout");
      endSession();
    },
  ],
  [
    "leaving the screen while the PIN prompt covers it",
    () => {
      // The screen looks for the prompt at the moment of its removal, so one true answer is
      // enough.
      vi.spyOn(pincodeService, "pincodePopupIsBeingShown").mockReturnValueOnce(true);
      leaveFor("#settings");
    },
  ],
])("%s drops a half-typed name of the hub", async (_, leave) => {
  const rename = vi.spyOn(generalService, "changePanelName").mockResolvedValue();
  typeName("Cott");
  await Promise.resolve();
  leave();
  await Promise.resolve();
  expect(rename).not.toHaveBeenCalled();
});

test("an alarm that opens the home screen drops a half-typed name of the hub", async () => {
  const rename = vi.spyOn(generalService, "changePanelName").mockResolvedValue();
  const input = typeName("Cott");
  document.body.inert = true;
  input.blur();
  document.body.inert = false;
  input.focus();
  // The order matters: the focus comes back at the old address, and the address changes within the
  // same turn. The queued check runs only after that, sees "#dashboard" and ends the naming, so
  // the removal has nothing left to save.
  location.hash = "#dashboard";
  await Promise.resolve();
  screen.remove();
  await Promise.resolve();
  expect(rename).not.toHaveBeenCalled();
});

test("while the field for the hub's name is empty, the user is asked before leaving the screen", () => {
  const isGuarded = () => navigationState.guard !== undefined;
  vi.spyOn(panelSettings, "getCurrentPanelName").mockReturnValue("Home");
  const input = typeName("");
  // The guard is decided on keyup. The empty name has length 0, and only names of more than 2
  // characters lift the block.
  input.dispatchEvent(new KeyboardEvent("keyup", { bubbles: true }));
  screen.render();
  expect(isGuarded()).toBe(true);
  // Leaving the empty field ends the naming without a save. The redraw then puts "Home" back, and
  // its 4 characters are enough to lift the block.
  input.blur();
  screen.render();
  expect([input.value, isGuarded()]).toEqual(["Home", false]);
});
