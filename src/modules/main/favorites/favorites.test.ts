/*
 * Renders the favorites screen on top of a simulated house and reads the classes and ARIA
 * attributes of its buttons. A test that needs favorites makes them with `createShortcut` and has
 * `getAll` return them, so nothing has to be stored first. Redraws are deferred, so tests that
 * change a model afterwards advance the timers before they look again.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { devicesManager } from "@/services/devices/devices_manager";
import { createShortcut, inOrder } from "@/services/favorites/shortcut";
import { shortcuts } from "@/services/favorites/shortcuts";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { updateAgent } from "@/services/polling/update_agent";
import { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import Favorites from "./favorites";

const house = useSimulatedHouse();
// Without both `isKnown` mocks the screen would show its waiting state instead of buttons. A test
// can still override them, as the last one does.
beforeEach(() => {
  vi.spyOn(hubState, "isPanelOffline").mockReturnValue(false);
  vi.spyOn(devicesManager, "isKnown").mockReturnValue(true);
  vi.spyOn(shortcuts, "isKnown").mockReturnValue(true);
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
});

const values = (name: string, value: string) => ({ attributes: [{ name, value }] });

// After the description come the device's name in the house, the fields to change before the
// devices are taken, the state class expected on the disc, and its `aria-description`. An empty
// look is the normal colour, and a null word means that the attribute is absent.
test.each<[string, name: string, Partial<DeviceRecord>, look: string, word: string | null]>([
  [
    "a switch that is on has the normal colour",
    "Garden lights",
    values("SWITCH_BINARY_Value", "255"),
    "",
    "On",
  ],
  [
    "a switch that is off is grey",
    "Garden lights",
    values("SWITCH_BINARY_Value", "0"),
    "is-off",
    "Off",
  ],
  ["a locked door has the normal colour", "Front door lock", {}, "", "Locked"],
  [
    "an unlocked door has a warning colour",
    "Front door lock",
    values("DOOR_LOCK_DoorLockMode", "0"),
    "is-open",
    "Unlocked",
  ],
  [
    'an offline door lock says "Connection lost"',
    "Front door lock",
    { hasSupervisionFault: true },
    "is-lost",
    "Connection lost",
  ],
  ["a thermostat says the temperature", "Heating", {}, "", "21ºC"],
  [
    "a glass break detector has the colour of an alarm even if it is offline",
    "GLASS BREAK DETECTOR-7",
    { hasSupervisionFault: true },
    "is-alarming",
    null,
  ],
  [
    "an offline camera has the normal colour",
    "Hall camera",
    { hasSupervisionFault: true },
    "",
    null,
  ],
])("the favorite of %s", async (_, name, fields, look, word) => {
  house.simulator.house().change(name, fields);
  await house.takeDevices();
  // If no shortcut could be made, the list is empty and the screen has no button. The look is then
  // undefined, which fails even where "" is expected.
  const shortcut = createShortcut(findHeld(name));
  vi.spyOn(shortcuts, "getAll").mockReturnValue(inOrder(shortcut ? [shortcut] : []));
  const screen = new Favorites({}).render();
  const disc = screen.find("button");
  // Takes away the base class, so that only the class for the state is compared.
  expect(disc?.className.replace("favorite-disc", "").trim()).toBe(look);
  expect(disc?.getAttribute("aria-description")).toBe(word);
  screen.remove();
});

test("when the app returns from the background, the favorite of a locked door is grey until the next poll", async () => {
  await house.takeDevices();
  const names = ["Front door lock", "GLASS BREAK DETECTOR-7", "Basement (EA96)"];
  const chosen = names.flatMap((name) => createShortcut(findHeld(name)) ?? []);
  vi.spyOn(shortcuts, "getAll").mockReturnValue(inOrder(chosen));
  const screen = new Favorites({}).render();
  const looks = async (isBehind: boolean) => {
    // The redraw that follows this change is deferred, and the 100 ms let it happen before the
    // classes are read.
    updateAgent.agentModel.set({ isBehind });
    await vi.advanceTimersByTimeAsync(100);
    const discs = Array.from(screen.el.querySelectorAll("button"));
    return discs.map((disc) => disc.className.replace("favorite-disc", "").trim());
  };
  // The lock turns grey but not "lost", since it is still connected. The detector keeps its colour
  // because an alarm is shown without regard to how recent the state is.
  expect(await looks(true)).toEqual(["is-off", "is-alarming", ""]);
  expect(await looks(false)).toEqual(["", "is-alarming", ""]);
  screen.remove();
});

test("a rule's favorite shows a spinner until the hub has answered, even if it is tapped twice", async () => {
  const rule = Rule.read(house.simulator.house().rule("Good night"));
  rules.reset([rule]);
  const shortcut = createShortcut(rule);
  vi.spyOn(shortcuts, "getAll").mockReturnValue(inOrder(shortcut ? [shortcut] : []));
  const screen = new Favorites({}).render();
  const isBusy = () => screen.find("button")?.getAttribute("aria-busy") === "true";
  // Holds back the hub's reply until `answer` is called. The reply is a refusal, so the test also
  // shows that the spinner goes away when the rule couldn't be run.
  const answer = house.simulator.faults.hold("ExecuteRule", { refuse: 22 });
  // The second tap comes while the first is still unanswered, and must not end the busy state
  // early.
  for (const _tap of ["first", "second"]) {
    screen.find("button")?.click();
    await vi.advanceTimersByTimeAsync(500);
    expect(isBusy()).toBe(true);
  }
  answer();
  await vi.advanceTimersByTimeAsync(500);
  expect(isBusy()).toBe(false);
  screen.remove();
  // The collection is shared, so the rule would otherwise still be there for the next test.
  rules.reset();
});

test("the favorites show no empty places before the devices have been loaded", () => {
  vi.spyOn(devicesManager, "isKnown").mockReturnValue(false);
  const screen = new Favorites({}).render();
  expect(screen.find(".is-free")).toBeNull();
  screen.remove();
});
