/*
 * Renders the screen for one user per case and compares its whole text, so an additional row would
 * fail the test too. The same "0000" gives different words depending on the role.
 */
import { afterEach, expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { userManager } from "@/services/users/user_manager";
import PasscodeAndTags from "./passcode_and_tags";

const { standard, guard } = codes.userRole;

// The manager is shared, so the user of one case must not reach the next.
afterEach(() => userManager.reset([]));

test.each([
  ["a user's keypad code", "Enabled", "4711", standard],
  ["a user's keypad code of zeros, which means that there is none,", "Disabled", "0000", standard],
  ["a user's missing keypad code", "Disabled", "", standard],
  ["a security guard's keypad code, which may consist of zeros,", "Enabled", "0000", guard],
  ["a security guard's missing keypad code", "Disabled", "", guard],
])('%s is shown as "%s"', (_code, word, accessCode, roleId) => {
  // The passcode row is shown only if there is a keypad and a code length, so both are set up
  // first.
  vi.spyOn(devicesManager, "kpdExist").mockReturnValue(true);
  panelConfigurationsService.setAccessCodeLength("0000");
  userManager.reset([{ id: 7, accessCode, roleId } as never]);
  const screen = new PasscodeAndTags({ params: { id: "7" } }).render();
  expect(screen.el.textContent?.replace(/\s+/g, " ").trim()).toBe(`Passcode only ${word}`);
});
