import { afterEach, expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { userManager } from "@/services/users/user_manager";
import PasscodeAndTags from "./passcode_and_tags";

const { standard, guard } = codes.userRole;

afterEach(() => userManager.reset([]));

test.each([
  ["4711", standard, "Enabled"],
  ["0000", standard, "Disabled"],
  ["", standard, "Disabled"],
  ["0000", guard, "Enabled"],
  ["", guard, "Disabled"],
])(
  "a code of %j for the level %i is told as %s, and never which it is",
  (accessCode, roleId, word) => {
    vi.spyOn(devicesManager, "kpdExist").mockReturnValue(true);
    panelConfigurationsService.setAccessCodeLength("0000");
    userManager.reset([{ id: 7, accessCode, roleId } as never]);
    const screen = new PasscodeAndTags({ params: { id: "7" } }).render();
    expect(screen.el.textContent?.replace(/\s+/g, " ").trim()).toBe(`Passcode only ${word}`);
  },
);
