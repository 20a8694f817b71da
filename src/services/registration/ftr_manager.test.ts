/*
 * Checks that the rules for a new hub's owner survive a reload in the middle of a registration,
 * and that clearing the registration removes them from the tab's storage.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createSimulator } from "../../../simulator/simulator";

/** Loads the services anew, as a reload of the page does. */
async function load() {
  // Fresh modules lose their fields, but `sessionStorage` stays, as in a real reload. Both imports
  // follow the reset, so they share one password policy.
  vi.resetModules();
  const [{ ftrManager }, { checkPassowrdStrength }] = await Promise.all([
    import("./ftr_manager"),
    import("@/lib/input_validation"),
  ]);
  ftrManager.start();
  const { isEmailConfirmationEnabled: mustConfirm } = ftrManager;
  const rules = () => ({
    mustConfirmEmail: mustConfirm(),
    isShortPasswordAllowed: checkPassowrdStrength("Abc12"),
  });
  return { ftrManager, rules };
}

const usualRules = { mustConfirmEmail: false, isShortPasswordAllowed: true };
const rulesOfNewHub = { mustConfirmEmail: true, isShortPasswordAllowed: false };

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  vi.stubGlobal("fetch", createSimulator().fetch);
});

test("during a registration, a reload of the page keeps the new hub's rules for passwords and e-mail addresses", async () => {
  const first = await load();
  expect(first.rules()).toEqual(usualRules);
  // The check must come before `setSerial`, which stores the rules held at that moment.
  await first.ftrManager.isPanelReadyforRegistation("NEWHUB01");
  first.ftrManager.setSerial("NEWHUB01");
  expect(first.rules()).toEqual(rulesOfNewHub);

  const second = await load();
  expect(second.rules()).toEqual(rulesOfNewHub);
  second.ftrManager.clearData();
  // A third load shows that nothing is restored after `clearData`.
  expect((await load()).rules()).toEqual(usualRules);
  expect(sessionStorage).toHaveLength(0);
});
