/*
 * The tests here play both sides of adding a device: they work the app's pages in a browser and,
 * through `house`, act for the hub and the device. A test picks a kind and a hub, waits until the
 * app says that it is searching, and only then wakes a device or presses its button. Results are
 * read from the page and from the requests that the simulator received, above all whether a search
 * that ends early is aborted on the hub, and how often.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import {
  type App,
  closeApps,
  closeBrowser,
  goTo,
  holdAnswer,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * Playwright rejects a wait on a locator that matches several elements, so `first` allows for
 * words that occur more than once.
 */
const wait = (page: Page, words: string | RegExp) => page.getByText(words).first().waitFor();
const scanning = /^Scanning for device/;

async function openKinds() {
  const app = await openApp({ loggedIn: true, address: "#controls/add" });
  await app.page.getByRole("button", { name: "Siren", exact: true }).waitFor();
  return app;
}

/**
 * Chooses a kind of device, and then its hub: the app asks for it, since the house has a repeater.
 */
async function choose({ page }: App, kind: string, panel = "Home") {
  await tap(page, kind);
  await tap(page, panel);
}

/**
 * Returns right after the tap. The name may be refused, so callers wait for the message or the
 * next page themselves.
 */
async function nameIt(page: Page, name: string, button = "OK") {
  await wait(page, "Your device was added successfully");
  await page.getByRole("textbox", { name: "Name" }).fill(name);
  await tap(page, button);
}

test("a sensor, a tag and a universal transmitter can be added and named", async () => {
  const app = await openKinds();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  // Looks up the latest request at the moment of the call, so it has to be called after the search
  // is shown.
  const added = () => simulator.sent("Panels/AddDevice").at(-1);

  await choose(app, "Door/Window Sensor", "Garage");
  await wait(page, scanning);
  // The whole body is compared, so an unexpected field fails the test. The panel's number is sent
  // as text here, whereas the device added later holds it as a number.
  expect(added()).toEqual({
    userName: "demo@example.com",
    password: expect.any(String),
    panelId: "10000559",
    deviceType: 2,
    ownerUserId: 0,
    partition: 1,
    securityMode: 8,
    isChime: false,
    isNormallyOpen: false,
    isPulseDevice: false,
    utDeviceType: 6,
  });
  house.wakeNewDevice();
  // The name is taken, so the same dialog is filled in a second time. The spaces around the second
  // name are dropped before it is saved, since the device is then found as "Attic window".
  await nameIt(page, "Front door");
  await wait(page, "Invalid Device Name (Duplicate)");
  await nameIt(page, " Attic window ", "Configure");
  await page.waitForURL(/#controls\/device\/\d+$/);
  expect(house.device("Attic window").PanelId).toBe(10_000_559);

  await goTo(page, "#controls/add");
  await choose(app, "Tag");
  await tap(page, "Pat Demo standard");
  await wait(page, "Hold the tag against the reader");
  expect(added()).toMatchObject({ deviceType: 201, ownerUserId: 2, accessCode: "0000" });
  house.wakeNewDevice();
  await wait(page, "Your device was added successfully");
  await page.getByRole("textbox", { name: "Name" }).fill("Pat's tag");
  await page.keyboard.press("Enter");
  await page.waitForURL(/#controls$/);

  await goTo(page, "#controls/add");
  await choose(app, "Universal Transmitter");
  // The switch is on at first, so one click makes `isNormallyOpen` false. The last part of this
  // test leaves it alone and gets true.
  await page.getByRole("switch", { name: "Wire state open" }).click();
  await page.getByRole("link", { name: "Device type" }).click();
  await page.getByRole("button", { name: "Flood Detector" }).waitFor();
  await page.getByRole("link", { name: "Video" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Cancel" }).click();
  await tap(page, "Flood Detector");
  await tap(page, "OK");
  await wait(page, scanning);
  expect(added()).toMatchObject({
    deviceType: 113,
    utDeviceType: 3,
    isNormallyOpen: false,
    isPulseDevice: true,
  });
  house.wakeNewDevice();
  await nameIt(page, "Pump");
  await page.waitForURL(/#controls$/);
  expect(JSON.parse(house.device("Pump").additionalData ?? "")).toEqual({
    isNormallyOpen: false,
    isPulseDevice: true,
    utDeviceType: 3,
  });

  await goTo(page, "#controls/add");
  await choose(app, "Universal Transmitter");
  // Switching this off changes more than `isPulseDevice`: the device type becomes 114 instead of
  // 113.
  await page.getByRole("switch", { name: "Notify on triggered device reset" }).click();
  await tap(page, "OK");
  await wait(page, scanning);
  expect(added()).toMatchObject({ deviceType: 114, isNormallyOpen: true, isPulseDevice: false });
  expect(simulator.sent("AbortAddDevice")).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("cancelling or leaving the search for a new device also ends the search on the hub", async () => {
  const app = await openKinds();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  const aborts = () => simulator.sent("AbortAddDevice").length;

  await choose(app, "Siren");
  await wait(page, scanning);
  await tap(page, "Cancel");
  await expect.poll(aborts).toBe(1);
  // The app polls on after the abort. A device that appears now must not be announced as the one
  // it was searching for.
  house.add("siren", "Somebody else's");
  await nextPoll(app);
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  await choose(app, "Siren");
  await wait(page, scanning);
  await goTo(page, "#controls");
  await expect.poll(aborts).toBe(2);
  await wait(page, "Somebody else's");
  expect(await page.getByRole("dialog").count()).toBe(0);

  await goTo(page, "#controls/add");
  await choose(app, "Siren");
  await wait(page, scanning);
  // This search ends with a wrong device, and the next one fails because the house is armed. The
  // app aborts neither, so the count stays at 2.
  house.wakeWrongDevice(15);
  await wait(page, "The detected device is not the one selected. Please try again.");
  await tap(page, "Close");
  house.arm(2);
  await choose(app, "Siren");
  await wait(page, "Disarm the system and add the device again");
  expect(aborts()).toBe(2);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a new Z-Wave device first leaves its old network, and a device that the hub already has isn't added again", async () => {
  const app = await openKinds();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  // Stops in the first of two phases, the removal from the old network. A press of the device's
  // button completes it and starts the search, which asks for a second press.
  const begin = async () => {
    await choose(app, "Switch");
    await tap(page, "Continue");
    await wait(page, "Press the pairing button as instructed");
  };
  const again = /Press the pairing button again/;

  await choose(app, "Switch");
  await wait(page, "Make sure your device is powered");
  await page.keyboard.press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(simulator.sent("RemoveDevice")).toEqual([]);

  await begin();
  await tap(page, "Cancel");
  await expect.poll(() => simulator.sent("AbortRemoveDevice").length).toBe(1);

  await begin();
  house.pressButton();
  await wait(page, again);
  await tap(page, "Cancel");
  await expect.poll(() => simulator.sent("AbortAddDevice").length).toBe(1);

  await begin();
  house.pressButton();
  await wait(page, again);
  house.pressButton("Garden lights");
  await wait(page, "The detected device is installed. Please try again.");
  await tap(page, "Close");

  await begin();
  house.pressButton();
  await wait(page, again);
  house.pressButton();
  await nameIt(page, "Fountain");
  await page.waitForURL(/#controls$/);
  await wait(page, "Fountain");
  // There is one abort of each sort, from the two cancelled runs. The run with the known device
  // and the completed run add none.
  expect(simulator.sent("AbortRemoveDevice")).toHaveLength(1);
  expect(simulator.sent("AbortAddDevice")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the search for a new device ends with a message if a request is refused or its reply lost", async () => {
  const app = await openKinds();
  const { page, simulator, errors } = app;
  const house = simulator.house();

  // A 502 doesn't tell whether the hub has begun to search, and here the app sends an abort. The
  // refusals below cause none, so the count is still 1 at the end.
  simulator.faults.add({ status: 502 }, { on: "Panels/AddDevice" });
  await choose(app, "Siren");
  await wait(page, /\(502\)/);
  await tap(page, "OK");
  await expect.poll(() => simulator.sent("AbortAddDevice").length).toBe(1);

  simulator.faults.add({ refuse: 219 }, { on: "Panels/AddDevice" });
  await choose(app, "Siren");
  await wait(page, "System busy. Try again in a few minutes.");

  simulator.faults.add({ refuse: 121 }, { on: "RemoveDevice" });
  await choose(app, "Switch");
  await tap(page, "Continue");
  await wait(page, "There was an error. Try again or contact support.");
  expect(await page.getByRole("dialog").count()).toBe(0);

  // The device is found while the reply to the request is still held. The name is asked for
  // anyway, and the late reply must not disturb that dialog.
  const answer = holdAnswer(app, "Panels/AddDevice");
  await choose(app, "Remote Control");
  await tap(page, "Pat Demo standard");
  // The first two requests were the 502 and the refusal 219. The switch failed during its removal
  // and never sent one.
  await expect.poll(() => simulator.sent("Panels/AddDevice").length).toBe(3);
  simulator.faults.add({ refuse: 175 }, { on: "RenameDevice", times: 2 });
  house.wakeNewDevice();
  await wait(page, "Pat Demo's remote control 2");
  await answer();
  await tap(page, "OK");
  await wait(page, "There was an error. Try again or contact support.");
  await page.waitForURL(/#controls$/);
  expect(simulator.sent("AbortAddDevice")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("on a small phone with large text, the start of the instructions for adding a device is visible", async () => {
  const context = { viewport: { width: 320, height: 568 } };
  // The page is opened directly, as after a reload. So the list of kinds, to which the app returns
  // for the search, isn't in the history.
  const { page } = await openApp({ loggedIn: true, address: "#addDeviceToPanel/Siren", context });
  await page.evaluate(() => {
    document.documentElement.style.fontSize = "200%";
  });
  await tap(page, "Home");
  await wait(page, scanning);
  const first = page.getByRole("dialog").getByRole("heading");
  // A negative y would put the heading above the upper edge of the screen. If the heading has no
  // box, the value is undefined and the check fails as well.
  expect((await first.boundingBox())?.y).toBeGreaterThanOrEqual(0);
  await tap(page, "Cancel");
  await page.getByRole("dialog").waitFor({ state: "detached" });
});
