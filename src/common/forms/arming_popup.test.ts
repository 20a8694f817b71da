/*
 * Checks when a row of the arming popup gets its tick, by changing devices in a simulated house
 * and letting the app take their state. The popup starts from names that the hub reported, and
 * trusts a device's polled state only after a poll has shown a fault. Each change to the house
 * therefore needs `takeDevices` before the rows can follow.
 */
import { expect, test, vi } from "vitest";
import { updateAgent } from "@/services/polling/update_agent";
import { useSimulatedHouse } from "@/testing/simulated_house";
import ArmingPopup from "./arming_popup";

const house = useSimulatedHouse();

test("in the list of devices that keep the hub from arming, a device gets a tick once its fault has ended", async () => {
  const home = house.simulator.house();
  // Two devices now share one name, so the popup can't tell which is meant and shows the name
  // alone.
  home.change("Back door", { Name: "Door" });
  home.change("Front door", { Name: "Door" });
  await house.takeDevices();
  // The last name belongs to no device and looks like markup; it has to appear as plain text.
  const opened = ["Kitchen window", "Door", "<img src=x>"];
  const popup = new ArmingPopup({ modelParams: { opened } }).render();
  // Gives each row as its text followed by its icons' labels, so a ticked row has three entries:
  // name, picture, tick.
  const rows = () =>
    Array.from(popup.el.querySelectorAll("li"), (row) => [
      row.textContent,
      ...Array.from(row.querySelectorAll("svg"), (icon) => icon.getAttribute("aria-label")),
    ]);
  const others = [["Door"], ["<img src=x>"]];
  // The window was opened after the last poll.
  expect(rows()).toEqual([["Kitchen window", "Open"], ...others]);

  home.open("Kitchen window");
  await house.takeDevices();
  expect(rows()).toEqual([["Kitchen window", "Open"], ...others]);
  home.close("Kitchen window");
  // The window is closed but still has a fault, so its picture changes while the tick has to wait.
  home.change("Kitchen window", { isTampered: true });
  await house.takeDevices();
  expect(rows()).toEqual([["Kitchen window", null], ...others]);
  home.change("Kitchen window", { isTampered: false });
  await house.takeDevices();
  expect(rows()).toEqual([["Kitchen window", null, "Status OK"], ...others]);
  popup.remove();
});

test("in the list of devices that keep the hub from arming, a window gets a tick once its connection is back", async () => {
  const home = house.simulator.house();
  await house.takeDevices();
  const popup = new ArmingPopup({ modelParams: { connection: ["Kitchen window"] } }).render();
  const icons = () =>
    Array.from(popup.el.querySelectorAll<SVGElement>("li svg"), ({ dataset }) => dataset.icon);
  expect(icons()).toEqual(["icon-ic_lost_connection"]);
  home.change("Kitchen window", { hasSupervisionFault: true });
  await house.takeDevices();
  expect(icons()).toEqual(["icon-ic_lost_connection"]);
  home.change("Kitchen window", { hasSupervisionFault: false });
  await house.takeDevices();
  // The first icon is now the device's own picture instead of the one for a lost connection.
  expect(icons()).toEqual([expect.stringContaining("lock"), "check"]);
  popup.remove();
});

test("when the app returns from the background, the list of open windows shows no tick until a poll has returned", async () => {
  const home = house.simulator.house();
  home.open("Kitchen window");
  await house.takeDevices();
  const popup = new ArmingPopup({ modelParams: { opened: ["Kitchen window"] } }).render();
  // Closed only after the popup was drawn with the window open. That drawing noted the fault as
  // known, without which no tick would come.
  home.close("Kitchen window");
  await house.takeDevices();
  const isTicked = async (isBehind: boolean) => {
    updateAgent.agentModel.set({ isBehind });
    await vi.advanceTimersByTimeAsync(100);
    return popup.el.querySelector("[data-icon=check]") !== null;
  };
  // The awaits run one after the other, so the tick is seen to go and to come back.
  expect([await isTicked(false), await isTicked(true), await isTicked(false)]).toEqual([
    true,
    false,
    true,
  ]);
  popup.remove();
});
