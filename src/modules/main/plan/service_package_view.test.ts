/*
 * Checks two screens of the plan section against a simulated house. The first test runs once
 * without and once with billing parameters: it taps the button, leaves the screen while the answer
 * is pending, and expects neither a new address nor a new window. The second loads the packages
 * before it renders the list, then reads the accessible description of each button.
 */
import { expect, test, vi } from "vitest";
import { panelSettings } from "@/services/hub/panel_settings";
import { getAvailableServicePackages } from "@/services/plan/offers";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { userManager } from "@/services/users/user_manager";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { visit } from "@/testing/visit";
import type { UserRecord } from "@/wire/users";
import SelectPackageDetail from "./select_package_detail";
import ServicePackageView from "./service_package_view";

const house = useSimulatedHouse();
const billing = {
  saveDataUrl: "https://pay.example/save",
  saveDataApiKey: "k3y",
  redirectUrl: "https://pay.example/{token}",
};

test.each([
  ["the list of plans", undefined],
  ["another company's billing page", billing],
])(
  "%s doesn't open if the user has left the plan screen before the answer comes",
  async (_page, billingParameters) => {
    const opened = vi.spyOn(window, "open").mockReturnValue(null);
    // Answers the billing address with a token itself and passes other requests on to the
    // simulated house.
    const ask = vi.fn(async (url: string, init: RequestInit) =>
      url === billing.saveDataUrl
        ? new Response(JSON.stringify({ token: "t" }))
        : house.simulator.fetch(url, init),
    );
    vi.stubGlobal("fetch", ask);
    panelSettings.set({ Value: { billingParameters } as never });
    panelServicePackage.set({ distributorId: 1 });
    userManager.reset([{ id: 1, email: "demo@example.com" } as UserRecord]);
    const page = new ServicePackageView().render();
    page.find("button")?.click();
    // Proves that the tap has already sent its request, so the visit below happens while the
    // answer is still pending.
    expect(ask).toHaveBeenCalledOnce();
    visit("#dashboard");
    // Gives the late answer time to arrive. Without this wait, the expectations below would pass
    // before anything could have opened.
    await vi.advanceTimersByTimeAsync(1000);
    expect(location.hash).toBe("#dashboard");
    expect(opened).not.toHaveBeenCalled();
    page.remove();
  },
);

test('a screen reader says which plan each "SELECT" button is for', async () => {
  await getAvailableServicePackages();
  const page = new SelectPackageDetail().render();
  const plans = [...page.el.querySelectorAll(".plan")].map((plan) => {
    const button = plan.querySelector("button");
    // The attribute holds the id of another element. If that id led nowhere in the page, the
    // description would be undefined and the comparison below would fail.
    const description = page.find(`#${button?.getAttribute("aria-describedby")}`);
    return [button?.textContent.trim(), description?.textContent];
  });
  expect(plans).toEqual([
    ["SELECT", "Complete monthly"],
    ["SELECT", "Complete half-year"],
    ["SELECT", "Complete year"],
  ]);
  page.remove();
});
