/*
 * Renders single rows of the device list into detached elements and checks what they show for a
 * reported state, a pending wish, or a hub whose data is missing or old. Nothing redraws these
 * elements, so each check renders the row anew. The tests with "Desk" and "Desk-1" cover how the
 * wish for a power strip and the wish for one of its outlets give way to each other, which `onOff`
 * in `device_controls` decides.
 */
import { render } from "lit-html";
import { afterEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { hubState } from "@/services/hub/panel_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import { setAttributes } from "../../../../simulator/zwave_nodes";
import { onOff } from "./device_controls";
import { deviceRow, outletRow } from "./device_row";
import { deviceWish } from "./device_wish";

const house = useSimulatedHouse();
// One test sets `isBehind` on the shared agent, which would otherwise still be set for the tests
// after it.
afterEach(() => updateAgent.resetPolling());

test("an outlet looks switched on only while the hub is online", async () => {
  const home = house.simulator.house();
  home.addRules();
  home.change("Desk-1", { attributes: [{ name: "SWITCH_BINARY_Value", value: "255" }] });
  await house.takeDevices();
  const isLost = vi.spyOn(hubState, "isPanelOffline");
  // The outlet reports 255 in both rounds, so only the state of the hub can change its look.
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

test("an outlet shows a spinner until it has reported the state that the user has chosen", async () => {
  const home = house.simulator.house();
  home.addRules();
  home.hub.nodesMood = "silent";
  await house.takeDevices();
  const outlet = findHeld("Desk-1");
  const wish = deviceWish(outlet, onOff);
  const hasSign = () => {
    const place = document.createElement("div");
    render(
      outletRow(outlet, () => {}),
      place,
    );
    return place.querySelector(".spinner[aria-label=Loading]") !== null;
  };
  expect(hasSign()).toBe(false);
  // Not awaited: the spinner has to be there at once, before the command is answered.
  void wish.ask(true);
  expect(hasSign()).toBe(true);
  wish.end();
  expect(hasSign()).toBe(false);
});

test("an outlet shows the state that was chosen last, for itself or for the whole power strip", async () => {
  const home = house.simulator.house();
  home.addRules();
  home.hub.nodesMood = "silent";
  await house.takeDevices();
  // Each choice has to win over the one before it, while the devices report nothing new. In the
  // last step `onOff.send` ends the wishes of the strip's outlets. Without that, "Desk-1" would go
  // on showing the `true` that was chosen for it just before.
  const choices = [
    ["Desk", true],
    ["Desk-1", false],
    ["Desk-1", true],
    ["Desk", false],
  ] as const;
  for (const [name, isOn] of choices) {
    void deviceWish(findHeld(name), onOff).ask(isOn);
    await vi.advanceTimersByTimeAsync(1000);
    pollingRecord.pollingModel.trigger("sync");
    const place = document.createElement("div");
    render(
      outletRow(findHeld("Desk-1"), () => {}),
      place,
    );
    expect(place.querySelector("input")?.checked).toBe(isOn);
  }

  // The strip has carried out its command, but the outlet hasn't yet.
  void deviceWish(findHeld("Desk"), onOff).ask(true);
  void deviceWish(findHeld("Desk-1"), onOff).ask(false);
  await vi.advanceTimersByTimeAsync(1000);
  // Both now report that they are on. That fulfils the wish for the strip but not the later one
  // for the outlet, which therefore still has to be shown as off.
  for (const name of ["Desk", "Desk-1"]) {
    setAttributes(home.device(name), { SWITCH_BINARY_Value: "255" });
  }
  await house.takeDevices();
  expect(deviceWish(findHeld("Desk-1"), onOff).shown).toBe(false);
});

test("an outlet that was switched on alone looks on once it is, although the whole power strip was switched on and off just before", async () => {
  const home = house.simulator.house();
  home.addRules();
  home.hub.nodesMood = "silent";
  await house.takeDevices();
  void deviceWish(findHeld("Desk"), onOff).ask(true);
  void deviceWish(findHeld("Desk"), onOff).ask(false);
  // By now the strip is waiting for "off", which it already reports, so `onOff.send` ends its
  // wish. If that stayed open, `onOff.isReached` would hold back the outlet's own wish for as long
  // as the strip is awaited.
  void deviceWish(findHeld("Desk-1"), onOff).ask(true);
  // Only the outlet reports a new state. The strip keeps its old one.
  setAttributes(home.device("Desk-1"), { SWITCH_BINARY_Value: "255" });
  await house.takeDevices();
  const place = document.createElement("div");
  render(
    outletRow(findHeld("Desk-1"), () => {}),
    place,
  );
  expect(place.querySelector("input")?.checked).toBe(true);
});

test("until a lock sensor has reported its state, a tap on the sensor shows a toast instead of its screen", async () => {
  // Null stands for a sensor that hasn't reported yet.
  house.simulator.house().change("LOCK SENSOR-2", { isStateLocked: null });
  const toasts: unknown[] = [];
  const { remove } = PubSubService.subscribe("openToast", (text) => toasts.push(text));
  const tap = () => {
    const place = document.createElement("div");
    render(deviceRow(findHeld("LOCK SENSOR-2"), true), place);
    place.querySelector<HTMLElement>(".row")?.click();
    return [location.hash, toasts.length];
  };
  location.hash = "#zwaves";
  await house.takeDevices();
  expect(tap()).toEqual(["#zwaves", 1]);
  expect(toasts).toEqual([expect.stringContaining("may take up to one hour")]);
  // The test doesn't set the state again. By this second poll the simulated sensor has reported,
  // so the tap opens its screen and the number of toasts stays at 1.
  await house.takeDevices();
  expect(tap()).toEqual([`#zwaves/${findHeld("LOCK SENSOR-2").id}`, 1]);
  remove();
});

test.each([
  ["hides the state of a door lock until the next poll", "Front door lock", true],
  ["still shows the state of a cloud thermostat", "Basement (EA96)", false],
])("when the app returns from the background, the list %s", async (_title, name, isOutdated) => {
  // Keeps the hub online, so that a row can't look outdated for that reason.
  vi.spyOn(hubState, "isPanelOffline").mockReturnValue(false);
  await house.takeDevices();
  const isHidden = (isBehind: boolean) => {
    // Set directly, in place of a real return from the background. The row is rendered afterwards
    // because it reads this value while it is drawn.
    updateAgent.agentModel.set({ isBehind });
    const place = document.createElement("div");
    render(deviceRow(findHeld(name), true), place);
    return place.querySelector(".badge")?.closest(".is-outdated") !== null;
  };
  expect([false, true].map(isHidden)).toEqual([false, isOutdated]);
});

test.each([
  [
    "a glass break detector that has detected broken glass",
    "GLASS BREAK DETECTOR-7",
    {},
    "Broken glass detected",
  ],
  [
    "a lock whose battery is low, although it reports a level of 255,",
    "Front door lock",
    { hasLowBattery: true, batteryLevel: 255 },
    "Battery low",
  ],
])("%s is marked in the list", async (_which, name, fields, sign) => {
  vi.spyOn(hubState, "isPanelOffline").mockReturnValue(false);
  // Has to come before `takeDevices`, because the row is drawn from the held device and not from
  // the simulated one. For the lock, `hasLowBattery` has to be enough for the mark, even though a
  // level of 255 is no low number.
  house.simulator.house().change(name, fields);
  await house.takeDevices();
  const place = document.createElement("div");
  render(deviceRow(findHeld(name), true), place);
  expect(place.querySelector(`[aria-label='${sign}']`)).not.toBeNull();
});
