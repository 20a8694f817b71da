/*
 * Tests the installation tool and the signal tests of devices, looking at both ends: what the app
 * shows and what the simulated hub still has running. The helpers lead through the dialogs in the
 * order that the app demands: openTool starts the installation mode, addDevice goes as far as the
 * signal test, and endInstallation first waits for a poll. The tests then interrupt this path with
 * a refusal, a hub switch, an alarm, the background or a lost answer. In each case the hub must
 * not be left with a running test.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import type { House } from "../simulator/house";
import {
  type App,
  closeApps,
  closeBrowser,
  enterPin,
  goTo,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * Takes the first match, since Playwright's waitFor fails when a locator finds several elements.
 */
const wait = (page: Page, words: string | RegExp) => page.getByText(words).first().waitFor();

async function openTool(page: Page) {
  await tap(page, "Menu");
  await tap(page, "Installation Tool");
  await wait(page, "the hub suspends regular activity");
  await tap(page, "OK");
  await wait(page, "Installation mode will end at:");
}

/** Adds a new device, up to the test of its signal. */
async function addDevice(page: Page, house: House, kind: string) {
  await tap(page, "Add new device");
  await tap(page, kind);
  await tap(page, "Home");
  await wait(page, /^Scanning/);
  // The new device is woken after the app shows that it is scanning, so that the hub is already
  // looking for it.
  house.wakeNewDevice();
  await wait(page, "Checking signal strength...");
}

async function endInstallation(app: App) {
  // Until a poll shows that the last signal test has ended, the app refuses to end the installation.
  await nextPoll(app);
  await tap(app.page, "End installation");
}

test("the installation report lists tested and added devices, but none that the installer refused", async () => {
  const app = await openApp({ loggedIn: true, address: "#dashboard" });
  const { page, simulator, errors } = app;
  const house = simulator.house();
  await openTool(page);

  await tap(page, "Test existing device");
  await wait(page, "Remove then reinsert the battery");
  house.powerUp("Front door");
  await tap(page, /^Front door/);
  // The strength is shown after the hub has heard from the device, which powerUp sets off. Tapping
  // "Done" earlier would end the test without a result.
  await page.getByRole("img", { name: "Signal strength 4" }).last().waitFor();
  await tap(page, "Done");

  await addDevice(page, house, "Siren");
  // Cancelling at the signal test refuses the siren, whereas "Done" below accepts the motion
  // detector and leads to the question for its name. The report must tell the two apart.
  await tap(page, "Cancel");
  await addDevice(page, house, "Motion Detector");
  await tap(page, "Done");
  await page.getByRole("textbox", { name: "Name" }).fill("Cellar");
  await tap(page, "OK");

  await endInstallation(app);
  await page.waitForURL(/#settings\/installationReport$/);
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await wait(page, "Newly Added");
  // The array has to match in length and order, so a third entry for the refused siren would fail
  // here, as would the tested door listed before the new device.
  expect(await page.getByRole("listitem").allTextContents()).toMatchObject([
    expect.stringContaining("Cellar"),
    expect.stringContaining("Front door"),
  ]);
  await tap(page, /send/i);
  await wait(page, "Email was sent");
  // The siren must be gone from the hub as well, not just missing from the report.
  expect(house.hub.devices.filter(({ Name }) => Name === "New siren")).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a hub switch during a device's signal test ends the test and the installation mode", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, phone: {} });
  const house = simulator.house();
  await tap(page, "Menu");
  await tap(page, "Installation Tool");
  await tap(page, "OK");
  await tap(page, "Test existing device");
  await wait(page, "Remove then reinsert the battery");
  house.powerUp("Front door");
  await tap(page, /^Front door/);
  await page.getByRole("img", { name: "Signal strength 4" }).last().waitFor();
  // The push message names hub 1002 while the test runs on hub 1001. The completion expected below
  // must carry 1001, so the app has to address the hub that it is leaving.
  await page.evaluate(() => window.pretendPhone.push({ data: { panelId: 1002 } }, true));
  await page.getByRole("heading", { name: "Cottage" }).waitFor();
  await expect
    .poll(() => simulator.sent("DeviceInstallationCompleted"))
    .toMatchObject([
      { panelId: 1001, deviceId: house.device("Front door").PkId, includeInReport: false },
    ]);
  // The simulator drops this object when the installation mode ends, so undefined is the sign that
  // the old hub is back to normal.
  await expect.poll(() => house.hub.installation).toBeUndefined();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("leaving the signal test of a new device ends the test on the hub, and doesn't remove the device", async () => {
  const app = await openApp({ loggedIn: true, address: "#dashboard" });
  const { page, simulator, errors } = app;
  const house = simulator.house();
  // Collects one flag per completed test, in the order sent. The list grows from [false] to
  // [false, false], which shows that both ways of leaving end the test without putting the device
  // into the report.
  const completed = () =>
    simulator.sent("DeviceInstallationCompleted").map(({ includeInReport }) => includeInReport);
  const begin = async () => {
    await openTool(page);
    await addDevice(page, house, "Siren");
  };
  await begin();
  // Going back leaves the signal test without "Done" or "Cancel". The hub has to be told
  // nevertheless.
  await page.goBack();
  await expect.poll(completed).toEqual([false]);
  await goTo(page, "dashboard");
  await tap(page, "Menu");
  await tap(page, "Installation Tool");
  await endInstallation(app);
  await expect.poll(() => house.hub.installation).toBeUndefined();
  // When a poll shows the end of the installation, the app closes the menu.
  await nextPoll(app);

  await begin();
  // The second way out is an alarm, whose "View" button takes the user to another screen during
  // the test.
  house.alarm("intrusion", "Front door");
  await tap(page, "View");
  await expect.poll(completed).toEqual([false, false]);
  expect(simulator.sent("RemoveDevice")).toEqual([]);
  // Null is stricter than it looks: without an installation, the expression would be undefined and
  // fail. So the installation mode is still on, but no device is being tested in it.
  expect(house.hub.installation?.installedPkId).toBeNull();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a device's signal test ends on the hub when the app goes to the background", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, phone: {} });
  const house = simulator.house();
  // Sends the app to the background and back, then waits for the total number of completed tests
  // so far, not for the number since the last call. The PIN is entered last, as the app asks for
  // it after the return.
  const sleep = async (tests: number) => {
    await page.evaluate(() => {
      window.pretendPhone.pause();
      window.pretendPhone.resume();
    });
    await expect.poll(() => simulator.sent("DeviceInstallationCompleted")).toHaveLength(tests);
    await enterPin(page);
  };
  const { PkId } = house.device("Front door");
  await goTo(page, `controls/device/${PkId}`);
  await tap(page, "test signal strength");
  await wait(page, /^Insert batteries/);
  // The first interruption comes while the app still waits for batteries, the second below after
  // the device has reported. Both must end the test on the hub.
  await sleep(1);
  await tap(page, "test signal strength");
  await wait(page, /^Insert batteries/);
  house.powerUp("Front door");
  await wait(page, "Checking signal strength...");
  await sleep(2);
  expect(house.hub.radioTest).toBeUndefined();

  // The third case: the hub has begun the test, but the app doesn't know yet, as the answer is
  // held. The app returns from the background before it arrives, and then has to end a test that
  // nobody is watching any more.
  const answer = simulator.faults.hold("SignalStrengthTest");
  await tap(page, "test signal strength");
  await expect.poll(() => house.hub.radioTest).toBeDefined();
  await page.evaluate(() => {
    window.pretendPhone.pause();
    window.pretendPhone.resume();
  });
  answer();
  await expect.poll(() => house.hub.radioTest).toBeUndefined();
  await enterPin(page);

  await goTo(page, "dashboard");
  await openTool(page);
  await addDevice(page, house, "Siren");
  // The total is 4: two tests from the calls above, one whose answer came late, and the one of the
  // new siren.
  await sleep(4);
  expect(house.hub.installation?.installedPkId).toBeNull();
  expect(simulator.sent("RemoveDevice")).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a lost answer neither leaves a signal test running nor keeps the installation tool from opening", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#controls" });
  const house = simulator.house();
  const loss = page.getByRole("alertdialog", { name: "No Connection" });
  const readLoss = () => loss.getByRole("button").click();
  await page.getByRole("link", { name: /^Siren/ }).click();
  // Fails the request that starts the signal test. As the app can't tell from this whether the hub
  // has begun, it has to send the completion anyway, which the count of 1 confirms.
  simulator.faults.add({ status: 500 }, { on: "SignalStrengthTest" });
  await tap(page, "test signal strength");
  await readLoss();
  await expect.poll(() => simulator.sent("DeviceInstallationCompleted")).toHaveLength(1);
  expect(house.hub.radioTest).toBeUndefined();

  await goTo(page, "dashboard");
  simulator.faults.add({ status: 500 }, { on: "SetPanelInstallationMode" });
  await tap(page, "Menu");
  await tap(page, "Installation Tool");
  await readLoss();
  // The tool has to go on to its first question once the message is closed, without another tap in
  // the menu.
  await wait(page, "the hub suspends regular activity");
  await tap(page, "OK");
  await wait(page, "Installation mode will end at:");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
