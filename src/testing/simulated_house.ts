/*
 * Gives tests a simulated hub behind `fetch`, with fake timers and a logged-in session, and
 * empties the shared devices manager after each test. Within a test, `takeDevices` has to run
 * before `findHeld` can find a device of the house.
 */
import { beforeEach, expect, vi } from "vitest";
import { devicesManager } from "@/services/devices/devices_manager";
import { dataModel } from "@/services/session/data_model";
import { createSimulator, type Simulator } from "../../simulator/simulator";
import { password } from "../../simulator/world";

let now = Date.now();

/** Gives each test a simulated house of its own, a minute after the previous test. */
export function useSimulatedHouse() {
  // `simulator` is set only once `beforeEach` has run, so read it inside a test.
  const house = {
    simulator: undefined as unknown as Simulator,
    /** Loads the devices as the house has them now. */
    async takeDevices() {
      const { devices } = house.simulator.house().hub;
      // The clone keeps the manager from sharing objects with the simulator.
      devicesManager.updateData(structuredClone(devices), [], {
        overwrite: !devicesManager.isKnown(),
      });
      await vi.advanceTimersByTimeAsync(1000);
    },
  };
  beforeEach(() => {
    now += 60_000;
    vi.useFakeTimers({ now });
    vi.spyOn(console, "log").mockImplementation(() => {});
    house.simulator = createSimulator();
    vi.stubGlobal("fetch", house.simulator.fetch);
    dataModel.session.set({ username: "demo@example.com", password, panelId: "1001" });
    return () => {
      expect(house.simulator.complaints).toEqual([]);
      devicesManager.clearData();
      devicesManager.reset();
      // Read before the real timers return, so time that the test advanced counts and the clock
      // never jumps back for the next test.
      now = Date.now();
      vi.useRealTimers();
    };
  });
  return house;
}

export function findHeld(name: string) {
  const device = devicesManager.findWhere({ Name: name });
  if (!device) throw new Error(`There is no "${name}"`);
  return device;
}
