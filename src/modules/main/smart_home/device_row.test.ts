import { render } from "lit-html";
import { expect, test, vi } from "vitest";
import { hubState } from "@/services/hub/panel_state";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { outletRow } from "./device_row";

const house = useSimulatedHouse();

test("an outlet looks switched on only while it can be heard", async () => {
  const home = house.simulator.house();
  home.addRules();
  home.change("Desk-1", { attributes: [{ name: "SWITCH_BINARY_Value", value: "255" }] });
  await house.takeDevices();
  const isLost = vi.spyOn(hubState, "isPanelOffline");
  const looks = [false, true].map((isOffline) => {
    isLost.mockReturnValue(isOffline);
    const place = document.createElement("div");
    render(
      outletRow(findHeld("Desk-1"), () => {}),
      place,
    );
    return place.querySelector(".endpoint")?.classList.contains("is-on");
  });
  expect(looks).toEqual([true, false]);
});
