/*
 * Checks that leaving for a device's settings asks first if a navigation block reports unsaved
 * edits. Popup requests are collected in a shared list, which is emptied before each case.
 */
import { beforeEach, expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { navigationState } from "@/services/navigation/navigation_state";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { openDeviceSettings } from "./header_actions";

const house = useSimulatedHouse();
const asked: string[] = [];
PubSubService.subscribe("openPopup", ({ popupName }) => asked.push(popupName));
beforeEach(() => void asked.splice(0));

test.each([
  ["only after a question if there are unsaved edits", true, "#zwaves", ["exitConfiguration"]],
  ["at once if there are no unsaved edits", false, "#zwave_ir_zxt120/settings/", []],
])("a device's settings open %s", async (_when, isEdited, address, questions) => {
  await house.takeDevices();
  location.hash = "#zwaves";
  navigationState.blockNavigation({ key: "heating", isNeeded: () => isEdited });
  // Not awaited, since with edits the question stays unanswered. Without edits the function
  // reaches no await, so the address has already changed on the next line.
  void openDeviceSettings(findHeld("A/C IR Thermostat").id);
  expect([location.hash.replace(/\d+$/, ""), asked]).toEqual([address, questions]);
  navigationState.removeNavigationBlock("heating");
});
