/*
 * Each test opens a device from the list, changes its settings and compares what the hub was sent
 * or now holds with what the page showed. Changes made on the pages below a device are collected
 * and go out with the "OK" of the device's own page, with exceptions such as a module's inputs.
 * When "Main Hub" appears, the list is back, which the tests take as the sign that saving or
 * leaving is complete. Refusals are arranged before the tap that sends the request, and the input
 * has to survive them.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { type App, closeApps, closeBrowser, nextPoll, openApp, tap } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const openList = () => openApp({ loggedIn: true, address: "#controls" });
/**
 * The text is compared with the whole row, label and value together. A pattern such as
 * /Role.*Primary/s therefore checks a setting's value, and its `s` lets the dot pass line breaks.
 */
const row = (page: Page, name: string | RegExp) =>
  page.locator(".row").filter({ hasText: name }).last();
const nameField = (page: Page) => page.getByRole("textbox", { name: "Name" });
/**
 * Flips the switch whatever its state is, so the result depends on the state before.
 */
const toggle = (page: Page, name: string) => page.getByRole("switch", { name }).click();
const says = (page: Page, words: string | RegExp) => page.getByText(words).first().waitFor();

/** The values of `operation` in `ManageControllerProcess`. */
const [joinNetwork, leaveNetwork, cancelJoining] = [4, 5, 6];

/**
 * The link may show more than the name, so part of its text is enough. The name field proves that
 * the device's page has opened.
 */
async function openDevice({ page }: App, name: string): Promise<void> {
  await page.getByRole("link").filter({ hasText: name }).first().click();
  await nameField(page).waitFor();
}

test("all changes to a sensor are saved in one request, and stay on the page if the hub refuses them", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await openDevice(app, "Front door");
  await nameField(page).fill("Siren");
  // The name is checked when the field loses the focus, not while it is being typed.
  await nameField(page).blur();
  await says(page, "Invalid Device Name (Duplicate)");
  await tap(page, "ok");
  await row(page, "Arm modes").click();
  await toggle(page, "Night");
  await page.getByRole("button", { name: "Back" }).click();
  await row(page, "Detection Behavior").click();
  await row(page, "Allow Walk Through").click();
  await says(page, "Away, Day");
  // The name is invalid, yet it is still in the field after the visits to two other pages. Nothing
  // typed may be lost on the way.
  expect(await nameField(page).inputValue()).toBe("Siren");

  // "OK" checks the name again, since the first message could simply be closed. Nothing is sent
  // while the name is taken.
  await tap(page, "OK");
  await says(page, "Invalid Device Name (Duplicate)");
  await tap(page, "ok");
  expect(simulator.sent("ModifyDevice")).toEqual([]);

  await nameField(page).fill("Main door");
  // The refusal applies to one request, so the second "OK" goes through. In between, the chime is
  // changed too, and the request then carries the old changes along with the new one.
  simulator.faults.add({ refuse: 230 }, { on: "ModifyDevice" });
  await tap(page, "OK");
  await says(page, /need to be on the same hub/);
  await tap(page, "OK");
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
  await toggle(page, "Chime");
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(simulator.sent("ModifyDevice").at(-1)).toMatchObject({
    newName: "Main door",
    securityMode: 32,
    chime: false,
    partition: 2,
  });
  await row(page, "Main door").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a device's signal test ends on the hub, whether it succeeds, fails or is interrupted", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  await openDevice(app, "Front door");
  const start = async () => {
    await tap(page, "test signal strength");
    await says(page, /^Insert batteries/);
  };
  // The number is the total since the start of the test. It grows by one with each run, so a run
  // that ended twice or not at all would show.
  const ended = (times: number) =>
    expect.poll(() => simulator.sent("DeviceInstallationCompleted").length).toBe(times);

  await start();
  // The wrong device answers, which ends the test with a message. The hub still has to be told
  // that it is over.
  house.powerUp("Back door");
  await says(page, "Batteries inserted in the wrong device - Back door");
  await ended(1);

  await start();
  house.powerUp("Front door");
  await says(page, "Signal strength test");
  await tap(page, "Done");
  await ended(2);

  await start();
  // Leaving the page while the app waits for the batteries is the third way out, and it must end
  // the test on the hub too.
  await page.evaluate(() => history.back());
  await page.getByText("Main Hub").waitFor();
  await ended(3);
  expect(simulator.sent("DeviceInstallationCompleted").at(-1)).toMatchObject({
    deviceId: house.device("Front door").PkId,
    includeInReport: false,
  });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a sensor can be moved to an extender and back, and keeps its name and settings", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  // Moving means adding the device again at the other hub, so it has to be woken like a new one.
  // The name is polled at the end, because the page may show it only some time after the message.
  const move = async (target: string) => {
    await row(page, "Connected to").click();
    await row(page, target).click();
    await tap(page, "Continue");
    await says(page, /^Insert batteries/);
    house.wakeNewDevice();
    await says(page, "Your device was moved successfully.");
    await tap(page, "OK");
    await expect.poll(() => nameField(page).inputValue()).toBe("Living room");
  };
  // Both settings are given values that must survive the moves. `petImmune` is checked after the
  // first move and `dayPartition` after the second.
  house.change("Living room", { petImmune: true, dayPartition: true });
  await openDevice(app, "Living room");
  await page.getByRole("switch", { name: "Pet immune installed", checked: true }).waitFor();
  await move("Garage");
  await row(page, /Connected to.*Garage/s).waitFor();
  expect(house.device("Living room")).toMatchObject({ petImmune: true });
  await move("Home");
  expect(house.device("Living room")).toMatchObject({ PanelId: 1001, dayPartition: true });

  await row(page, "Connected to").click();
  house.arm(2);
  // The app learns that the house is armed only from a poll, so the row is asked repeatedly until
  // it is disabled.
  await expect.poll(() => row(page, "Garage").isDisabled()).toBe(true);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('cancelling the move of a device to an extender shows "Move interrupted" once', async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await openDevice(app, "Siren");
  await row(page, "Connected to").click();
  await row(page, "Garage").click();
  await tap(page, "Continue");
  await says(page, /^Insert batteries/);
  await tap(page, "Cancel");
  await says(page, "Move interrupted");
  await expect.poll(() => simulator.sent("AbortAddDevice")).toHaveLength(1);
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  // The message must not open a second time on the list, after it has been closed on the device's
  // page.
  await page.getByText("Move interrupted").waitFor({ state: "detached" });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a tag's passcode can be set and removed", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await openDevice(app, "Dana's tag");
  const code = page.getByRole("textbox", { name: "Passcode" });
  await toggle(page, "Passcode");
  await code.fill("12");
  await tap(page, "OK");
  await says(page, "Code needs to be 4 digits");
  await tap(page, "ok");
  // The four digits pass where "12" didn't. The list of requests below has no entry for "12", so
  // the length is checked before anything is sent.
  await code.fill("2580");
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  await openDevice(app, "Dana's tag");
  expect(await code.inputValue()).toBe("2580");
  // The code isn't cleared by hand. Switching the passcode off is enough to send an empty one.
  await toggle(page, "Passcode");
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(simulator.sent("ModifyTag").map(({ accessCode }) => accessCode)).toEqual(["2580", ""]);

  await openDevice(app, "Dana's tag");
  await nameField(page).fill("Key ring");
  await page.getByRole("button", { name: "Back" }).click();
  await says(page, "Your changes have not been saved");
  // The first "Cancel" closes the question and keeps the page, and the second leaves the page. The
  // old name in the list shows that nothing was saved.
  await tap(page, "Cancel");
  await tap(page, "Cancel");
  await row(page, "Dana's tag").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('a switch can be set to "Swap On/Off", and a module to drive a smoke cannon', async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  await openDevice(app, "Garden lights");
  await toggle(page, "Swap On/Off");
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(house.device("Garden lights").additionalData).toBe('{"reverseSwitch":true}');

  await openDevice(app, "MIMO-4");
  await toggle(page, "Set as smoke cannon");
  await says(page, /remove device from all rules/);
  await tap(page, "OK");
  // The module may become a smoke cannon only when no rule uses it. The app has to poll once
  // before it knows that the rules are gone.
  house.hub.rules = [];
  await nextPoll(app);
  await toggle(page, "Set as smoke cannon");
  const setOutput = async (use: string, output: string) => {
    await row(page, use).click();
    // Waits for the next page, since a row on this one may contain the output's name, too.
    await page.getByRole("heading", { name: use, exact: true }).waitFor();
    await row(page, output).click();
  };
  // "Smoke" uses this output already, so saving is refused until "Smoke" moves to the other one.
  // In the result, "Output #2" appears as `arm: 4` and "Output #1" as `fire: 3`.
  await setOutput("Arm", "Output #2");
  await row(page, "Smoke").waitFor();
  await tap(page, "OK");
  await says(page, /^The same endpoint has been used/);
  await tap(page, "OK");
  await setOutput("Smoke", "Output #1");
  await row(page, "Arm").waitFor();
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(JSON.parse(house.device("MIMO-4").additionalData ?? "")).toMatchObject({
    isSmokeCannon: true,
    smokeCannonEndpointsConfigurations: { liquid: 1, error: 2, arm: 4, fire: 3 },
  });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the thresholds of a module's input are saved only after the module has accepted them", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  await openDevice(app, "MIMO-4");
  const open = async () => {
    await row(page, "Input #1").click();
    // Waits until the previous page is gone, since it has a name field and an "OK" button, too.
    await page.locator(".device-state").waitFor({ state: "detached" });
  };
  await open();
  const field = (name: string) => page.getByRole("textbox", { name });
  await field("Name").fill("Float");
  await tap(page, "OK");
  await open();
  // A new name alone is saved without a command to the module. Only thresholds have to be accepted
  // by the module first.
  expect(simulator.sent("ExecuteActions")).toEqual([]);
  // 17 is just above the upper limit of 16.
  await field("Upper Threshold, Low").fill("17");
  await field("Upper Threshold, Low").blur();
  await says(page, "Choose a value between 0 and 16");
  await tap(page, "OK");
  const values = {
    "Lower Threshold, Low": "1",
    "Lower Threshold, High": "2",
    "Upper Threshold, Low": "3",
  };
  for (const [name, value] of Object.entries(values)) await field(name).fill(value);
  await toggle(page, "Inside/Outside Threshold");
  await field("Name").fill("Float switch");
  // The module refuses, so nothing may be saved: the only request to save is still the one for the
  // name "Float".
  simulator.faults.add({ refuse: 175 }, { on: "ExecuteActions" });
  await tap(page, "OK");
  await says(page, /There was an error/);
  // This request came from the first "OK".
  expect(simulator.sent("UpdateDeviceAdditionalData")).toHaveLength(1);
  // A comma is accepted as the decimal sign and saved as a point, so "2,5" becomes "2.5".
  await field("Lower Threshold, High").fill("2,5");
  await tap(page, "OK");
  await page.getByRole("switch", { name: "Set as smoke cannon" }).waitFor();
  const { inputsConfigurationsValues } = JSON.parse(house.device("MIMO-4").additionalData ?? "");
  // Key 0 is the switch, turned to false. Keys 1 and 2 are the lower threshold's high and low
  // values, 2.5 and 1. Key 3 is the upper threshold's high value, which wasn't touched and stays
  // "4.0", and key 4 is its low value, 3.
  expect(inputsConfigurationsValues).toEqual({
    1: { 0: false, 1: "2.5", 2: "1", 3: "4.0", 4: "3" },
  });
  house.device("Float switch");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a lock sensor's position, interval and LED setting are saved in one request", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await openDevice(app, "LOCK SENSOR-2");
  await row(page, "Locked position").click();
  await page.getByRole("button", { name: /Horizontal/ }).click();
  await tap(page, "OK");
  await page.getByRole("button", { name: /Vertical/ }).waitFor();
  await tap(page, "OK");
  await row(page, "Reporting interval").click();
  const interval = page.getByRole("textbox", { name: "Seconds between polling" });
  // 29 is just below the range and 30 is its lowest value, so the limit itself has to be accepted.
  await interval.fill("29");
  await tap(page, "OK");
  await says(page, "Must be between 30 and 127 seconds");
  await interval.fill("30");
  await tap(page, "OK");
  // The LED setting is never changed, yet it is sent with the others as 2.
  await row(page, /LED indication.*Lock to Unlock/s).waitFor();
  await tap(page, "OK");
  // Until the request has been sent there is nothing to read. The result is then undefined, and
  // the poll tries again.
  const saved = () => simulator.sent("ModifyDevice").at(-1)?.modifyDeviceParameters;
  await expect.poll(saved).toMatchObject({
    lockedPosition: "Vertical",
    reportingInterval: 30,
    ledIndication: 2,
  });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a keypad's passcode length returns to its old value if the hub refuses the new one", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  simulator.house().change("Entrance keypad", { isLockout: true });
  await openDevice(app, "Entrance keypad");
  // The keypad is locked out, and the button has to disappear once the lockout is lifted.
  await tap(page, "Press to unlock");
  await page.getByText("Press to unlock").waitFor({ state: "detached" });
  const change = async (length: string) => {
    await row(page, "Passcode length").click();
    await row(page, length).click();
    await tap(page, "OK");
  };
  // The refusal is prepared but held back, so that the page can be seen between the tap and the
  // reply.
  const answer = simulator.faults.hold("SetPanelConfigurations", { refuse: 175 });
  // Holds back the next poll, which would also restore the old length.
  const poll = simulator.faults.hold("getState");
  await change("8");
  // The new length is shown before the hub has answered. The refusal has to bring back the 4.
  await row(page, /Passcode length.*8/s).waitFor();
  answer();
  await row(page, /Passcode length.*4/s).waitFor();
  poll();
  await change("8");
  // The length is also kept in the user's storage, but only after the hub has accepted it. This
  // request can come later than the tap, hence the poll.
  await expect
    .poll(() => simulator.sent("userStorage/SaveData").at(-1)?.value)
    .toMatch(/"lastAccessCodeLength":8/);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the Z-Wave controller can join another network and become its primary controller", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const processes = () => simulator.sent("ManageControllerProcess").map((body) => body.operation);
  const join = async () => {
    await openDevice(app, "Z-Wave controller");
    await tap(page, "Join existing network");
    await tap(page, "OK");
  };
  // Only the first attempt is refused. It still counts as a request, so `joinNetwork` appears
  // twice in the list below.
  simulator.faults.add({ refuse: 175 }, { on: "ManageControllerProcess" });
  await join();
  await says(page, /^Disarm .* and try again\.$/);
  await tap(page, "OK");
  await page.evaluate(() => history.back());

  await join();
  await page
    .getByText(/join existing network/i)
    .last()
    .waitFor();
  // Going back while the controller waits to join must cancel the process on the hub.
  await page.evaluate(() => history.back());
  await expect.poll(processes).toEqual([joinNetwork, joinNetwork, cancelJoining]);

  await join();
  // The locator is looked up only when it is used, so it may be defined before the dialog with the
  // field has opened.
  const hostName = page.getByRole("textbox").last();
  await page.getByText("New controller was added successfully.").waitFor();
  await hostName.fill("Neighbour");
  await tap(page, "OK");
  await row(page, "Neighbour").waitFor();

  await openDevice(app, "Z-Wave controller");
  // The role is only chosen here. The request goes out with the "OK" of the controller's page.
  await row(page, "Role").click();
  await row(page, "Primary").click();
  await row(page, /Role.*Primary/s).waitFor();
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(simulator.sent("ChangeDongleRole")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a secondary Z-Wave controller can leave its network, and a message says if that fails", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  const { attributes } = house.device("Z-Wave controller");
  // These three attributes turn the controller into a secondary one. The others keep their values,
  // because the mapping below falls back to `value` for a name that isn't listed.
  const guest: Record<string, string> = {
    CONTROLLER_IS_REAL_PRIMARY: "False",
    CONTROLLER_IS_SECONDARY: "True",
    CONTROLLER_NODE_ID_SERVER_PRESENT: "False",
  };
  house.change("Z-Wave controller", {
    attributes: attributes?.map(({ name, value }) => ({ name, value: guest[name] ?? value })),
  });
  await openDevice(app, "Z-Wave controller");
  await row(page, /Role.*Secondary/s).click();
  const exclude = async () => {
    await tap(page, "Exclude network");
    await tap(page, "OK");
  };
  // After the failure the app stays on the page, so the second attempt starts there without
  // opening the device again. Both attempts send the same operation.
  simulator.faults.add({ refuse: 4711 }, { on: "ManageControllerProcess" });
  await exclude();
  await says(page, /There was an error/);
  await exclude();
  await page.getByText("Main Hub").waitFor();
  expect(simulator.sent("ManageControllerProcess")).toMatchObject([
    { operation: leaveNetwork },
    { operation: leaveNetwork },
  ]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('the "Video Transmission" of an HD camera switches back if the server refuses the change', async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  house.addSamples();
  const name = "(Debug) Garden HD Camera";
  await openDevice(app, name);
  const transmission = page.getByRole("switch", { name: "Video Transmission" });
  // The switch is on at first. The click turns it off on the page, and the request follows with
  // "OK".
  await transmission.click();
  simulator.faults.add({ refuse: 152 }, { on: "ExternalPartyControl" });
  await tap(page, "OK");
  await says(page, "Error changing the HD camera Video Transmission mode.");
  await tap(page, "OK");
  // The camera still transmits after the refusal, so the switch has to show that and not the
  // user's choice.
  expect(await transmission.isChecked()).toBe(true);

  await row(page, "Firmware Upgrade").click();
  await says(page, /Current version:/);
  await tap(page, "Upgrade");
  await says(page, /up to date/);
  await tap(page, "OK");

  // The same change is accepted this time. With the transmission off, the camera's `ZoneProfile`
  // is "Private".
  await transmission.click();
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(house.device(name).ZoneProfile).toBe("Private");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
