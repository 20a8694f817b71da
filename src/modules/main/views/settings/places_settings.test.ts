/*
 * Tests the field for the hub's name on the places screen, with the services behind it replaced by
 * spies. One test follows a typed name through blur, redraw and the end of the session; the other
 * empties the field and watches the block on navigation.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { panelServicePackage } from "@/services/panel_service_package";
import { endSession } from "@/services/session/session_number";
import { generalService } from "@/services/settings/general_service";
import PlacesSettings from "./places_settings";

let screen: PlacesSettings;

beforeEach(() => {
  vi.spyOn(panelServicePackage, "isActionAllowed").mockReturnValue(true);
  screen = new PlacesSettings({}).render();
  // An element takes focus only while it is in the document, and without focus `blur()` fires no
  // event.
  document.body.append(screen.el);
  screen.find("input")?.focus();
});
afterEach(() => screen.remove());

test("a name is for the hub on whose page it was typed", () => {
  const rename = vi.spyOn(generalService, "changePanelName").mockResolvedValue();
  const input = screen.find<HTMLInputElement>("input");
  if (!input) throw new Error("There is no field");
  input.value = " House ";
  input.blur();
  // The spaces around " House " are gone by the time the service gets the name.
  expect(rename.mock.calls).toEqual([["House"]]);
  input.focus();
  input.value = "Cottage";
  // A redraw while the user is typing must leave the unsaved text alone.
  screen.render();
  expect(input.value).toBe("Cottage");
  endSession();
  input.blur();
  // The one call is the earlier "House". "Cottage" was typed before the session ended, so this
  // blur sends nothing.
  expect(rename).toHaveBeenCalledOnce();
});

test("who has emptied the name is asked until the hub's own is back", () => {
  const isGuarded = () => appState.has("navigation:block");
  vi.spyOn(panelSettings, "getCurrentPanelName").mockReturnValue("Home");
  const input = screen.find<HTMLInputElement>("input");
  if (!input) throw new Error("There is no field");
  input.value = "";
  input.dispatchEvent(new KeyboardEvent("keyup", { bubbles: true }));
  screen.render();
  expect(isGuarded()).toBe(true);
  // Leaving the empty field brings back "Home" from the settings, and the block goes with it.
  input.blur();
  screen.render();
  expect([input.value, isGuarded()]).toEqual(["Home", false]);
});
