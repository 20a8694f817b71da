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
beforeEach(() => {
  vi.spyOn(hubState, "isPanelOffline").mockReturnValue(false);
  vi.spyOn(devicesManager, "isKnown").mockReturnValue(true);
  vi.spyOn(shortcuts, "isKnown").mockReturnValue(true);
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
});

const values = (name: string, value: string) => ({ attributes: [{ name, value }] });

test.each<[name: string, fields: Partial<DeviceRecord>, look: string, word: string | null]>([
  ["Garden lights", values("SWITCH_BINARY_Value", "255"), "", "On"],
  ["Garden lights", values("SWITCH_BINARY_Value", "0"), "is-off", "Off"],
  ["Front door lock", {}, "", "Locked"],
  ["Front door lock", values("DOOR_LOCK_DoorLockMode", "0"), "is-open", "Unlocked"],
  ["Front door lock", { hasSupervisionFault: true }, "is-lost", "Connection lost"],
  ["Heating", {}, "", "21ºC"],
  ["GLASS BREAK DETECTOR-7", { hasSupervisionFault: true }, "is-alarming", null],
  ["Hall camera", { hasSupervisionFault: true }, "", null],
])("%s with %j is told by its colour", async (name, fields, look, word) => {
  house.simulator.house().change(name, fields);
  await house.takeDevices();
  const shortcut = createShortcut(findHeld(name));
  vi.spyOn(shortcuts, "getAll").mockReturnValue(inOrder(shortcut ? [shortcut] : []));
  const screen = new Favorites({}).render();
  const disc = screen.find("button");
  expect(disc?.className.replace("favorite-disc", "").trim()).toBe(look);
  expect(disc?.getAttribute("aria-description")).toBe(word);
  screen.remove();
});

test("after a pause, only what lasts is coloured until a poll has returned", async () => {
  await house.takeDevices();
  const names = ["Front door lock", "GLASS BREAK DETECTOR-7", "Basement (EA96)"];
  const chosen = names.flatMap((name) => createShortcut(findHeld(name)) ?? []);
  vi.spyOn(shortcuts, "getAll").mockReturnValue(inOrder(chosen));
  const screen = new Favorites({}).render();
  const looks = async (isBehind: boolean) => {
    updateAgent.agentModel.set({ isBehind });
    await vi.advanceTimersByTimeAsync(100);
    const discs = Array.from(screen.el.querySelectorAll("button"));
    return discs.map((disc) => disc.className.replace("favorite-disc", "").trim());
  };
  expect(await looks(true)).toEqual(["is-off", "is-alarming", ""]);
  expect(await looks(false)).toEqual(["", "is-alarming", ""]);
  screen.remove();
});

test("a rule's circle shows that it is asked to run until that has ended, and takes taps", async () => {
  const rule = Rule.read(house.simulator.house().rule("Good night"));
  rules.reset([rule]);
  const shortcut = createShortcut(rule);
  vi.spyOn(shortcuts, "getAll").mockReturnValue(inOrder(shortcut ? [shortcut] : []));
  const screen = new Favorites({}).render();
  const isBusy = () => screen.find("button")?.getAttribute("aria-busy") === "true";
  const answer = house.simulator.faults.hold("ExecuteRule", { refuse: 22 });
  for (const _tap of ["first", "second"]) {
    screen.find("button")?.click();
    await vi.advanceTimersByTimeAsync(500);
    expect(isBusy()).toBe(true);
  }
  answer();
  await vi.advanceTimersByTimeAsync(500);
  expect(isBusy()).toBe(false);
  screen.remove();
  rules.reset();
});

test("a place that waits for its device doesn't look free", () => {
  vi.spyOn(devicesManager, "isKnown").mockReturnValue(false);
  const screen = new Favorites({}).render();
  expect(screen.find(".is-free")).toBeNull();
  screen.remove();
});
