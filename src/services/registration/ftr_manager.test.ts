import { beforeEach, expect, test, vi } from "vitest";
import { createSimulator } from "../../../simulator/simulator";

/** Loads the services anew, as a reload of the page does. */
async function load() {
  vi.resetModules();
  const [{ ftrManager }, { checkPassowrdStrength }] = await Promise.all([
    import("./ftr_manager"),
    import("@/lib/input_validation"),
  ]);
  ftrManager.start();
  const { isEmailConfirmationEnabled: mustConfirm } = ftrManager;
  return { ftrManager, rules: () => [mustConfirm(), checkPassowrdStrength("Abc12")] };
}

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.stubGlobal("fetch", createSimulator().fetch);
});

test("a reload keeps the rules for the new owner's account as long as the hub's serial number", async () => {
  const first = await load();
  expect(first.rules()).toEqual([false, true]);
  await first.ftrManager.isPanelReadyforRegistation("NEWHUB01");
  first.ftrManager.setSerial("NEWHUB01");
  expect(first.rules()).toEqual([true, false]);

  const second = await load();
  expect(second.rules()).toEqual([true, false]);
  second.ftrManager.clearData();
  expect((await load()).rules()).toEqual([false, true]);
  expect(sessionStorage).toHaveLength(0);
});
