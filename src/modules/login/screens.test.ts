/*
 * Loads three registration screens through the table of login screens and shows each with a serial
 * number set. The whole list of calls is compared, so a second redirect would fail as well.
 */
import { expect, test, vi } from "vitest";
import { ftrManager } from "@/services/registration/ftr_manager";
import { loginScreens } from "./screens";

test.each(["eulaAndPrivacyNoticeGeneric", "emailConfirmationGeneric", "hubConfiguration"])(
  "if the page is reloaded at #%s, the registration goes back to its second step",
  async (name) => {
    ftrManager.setSerial("NEWHUB01");
    const replace = vi.spyOn(location, "replace");
    const { default: Screen } = (await loginScreens[name]?.load()) ?? {};
    const screen = Screen && new Screen({}).render();
    screen?.triggerMethod("show");
    expect(replace.mock.calls).toEqual([["#ftrStepTwo"]]);
    screen?.remove();
    replace.mockRestore();
  },
);
