/*
 * Devices are removed, replaced and opened from the list, with the hub willing, refusing, slow or
 * offline. The helpers find a device by the exact name in its row, and a removal counts as done
 * when that row is gone. Devices differ in what they need: some go at once, Z-Wave devices wait
 * for a press of their button, and an extender waits for a poll. The tests follow each way and
 * count the requests.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import {
  closeApps,
  closeBrowser,
  goTo,
  holdTimers,
  logIn,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const openList = () => openApp({ loggedIn: true, address: "#controls" });
const row = (page: Page, name: string) =>
  page.getByRole("listitem").filter({ has: page.getByText(name, { exact: true }) });
/**
 * This also succeeds if the row was never there, so a test has to see or use the row first.
 */
const gone = (page: Page, name: string) => row(page, name).waitFor({ state: "detached" });

/**
 * Works only after the list's own "Delete" has been tapped, which brings up a button for each
 * device. The second tap confirms in the row, where `exact` keeps "Delete Siren" from matching
 * "Delete".
 */
async function remove(page: Page, name: string) {
  await tap(page, `Delete ${name}`);
  await row(page, name).getByRole("button", { name: "Delete", exact: true }).click();
}

test("every kind of device can be removed, and a device stays in the list if the hub refuses", async () => {
  const { page, simulator, errors } = await openList();
  const house = simulator.house();
  await row(page, "Siren").waitFor();
  await tap(page, /^Delete$/);

  // The hub refuses a removal while it is armed. The row has to be there after the message, so the
  // app may not take it away in advance.
  house.arm(2);
  await remove(page, "Siren");
  await page.getByText(/^Disarm .* and try again\.$/).waitFor();
  await tap(page, "OK");
  await row(page, "Siren").waitFor();
  house.disarm();

  await remove(page, "Siren");
  await gone(page, "Siren");
  expect(simulator.sent("RemoveDevice").at(-1)).toMatchObject({ deviceType: 24, panelId: 1001 });

  // The first attempt is cancelled and the second completed by the press. Only the first sends an
  // abort, so the count is still 1 afterwards.
  await remove(page, "Garden lights");
  await page.getByText("Press the pairing button on the device you want to remove").waitFor();
  await tap(page, "Cancel");
  await expect.poll(() => simulator.sent("AbortRemoveDevice").length).toBe(1);
  await remove(page, "Garden lights");
  await page.getByText("Press the pairing button").waitFor();
  house.pressButton("Garden lights");
  await gone(page, "Garden lights");
  expect(simulator.sent("AbortRemoveDevice")).toHaveLength(1);

  // A device that has lost its connection can't take part in its removal. It is removed by a
  // different request, and nobody has to press a button.
  house.change("Dining table", { hasSupervisionFault: true });
  await row(page, "Dining table").getByLabel("Connection lost").waitFor();
  await remove(page, "Dining table");
  await gone(page, "Dining table");
  expect(simulator.sent("ForceRemoveDevice")).toHaveLength(1);

  await remove(page, "Garage");
  // The next poll ends the wait, so its answer has to come after the Escape key. Without an answer,
  // the app would poll again after fifteen seconds.
  await holdTimers(page, 15_000);
  const poll = simulator.faults.hold("getState");
  await tap(page, "OK");
  const deleting = page.getByText("Deleting...");
  await deleting.waitFor();
  // Escape must not close this dialog, because the removal is already under way and can't be
  // called back.
  await page.keyboard.press("Escape");
  expect(await deleting.isVisible()).toBe(true);
  poll();
  await gone(page, "Garage");
  expect(simulator.sent("ZolDevices/RemoveDevice")).toMatchObject([{ isForced: false }]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a Z-Wave device that no longer answers can be replaced by a new one", async () => {
  const { page, simulator, errors } = await openList();
  const house = simulator.house();
  // The key is read before the replacement, to check that the request names the failing device and
  // not the new one.
  const key = house.device("Garden lights").PkId;
  house.change("Garden lights", { hasSupervisionFault: true });
  await row(page, "Garden lights").getByRole("button", { name: "Replace Z-Wave Device" }).click();
  await tap(page, "OK");
  await page.getByText("Press the pairing button as instructed").waitFor();
  house.pressButton();
  await page.getByText(/Press the pairing button again/).waitFor();
  expect(simulator.sent("zwavedevices/replacefailingnode")).toMatchObject([{ deviceId: key }]);
  // "Cancel" doesn't stop the replacement here. The press that follows still completes it, and the
  // row loses its "Connection lost".
  await tap(page, "Cancel");
  house.pressButton();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await row(page, "Garden lights").getByLabel("Connection lost").waitFor({ state: "detached" });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("leaving the list cancels the removal of a Z-Wave device, and coming back doesn't restart it", async () => {
  const { page, simulator } = await openApp({ loggedIn: true, address: "#controls&RemoveZWave" });
  await page.getByText("Press the pairing button").waitFor();
  // The app takes `&RemoveZWave` out of the address once the removal has begun. If it stayed in
  // the history, going back would start a second removal.
  expect(page.url()).toMatch(/#controls$/);
  await goTo(page, "#settings");
  await expect.poll(() => simulator.sent("AbortRemoveDevice").length).toBe(1);
  await page.evaluate(() => history.back());
  await row(page, "Siren").waitFor();
  expect(simulator.sent("RemoveDevice")).toHaveLength(1);

  await tap(page, /^Delete$/);
  await remove(page, "Garage");
  await page.getByRole("alertdialog", { name: "Attention" }).waitFor();
  await goTo(page, "#settings");
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
});

test("a message opens if the server refuses to update a new camera or to remove a Nest account", async () => {
  const { page, simulator, errors } = await openList();
  simulator.house().add("hdCamera", "Porch camera", { Type: 130, AddStatus: "Pending" });
  await row(page, "Porch camera").getByRole("button").click();
  await page.getByText("There was an error").waitFor();
  // The button has to return after the failure, so that the update can be tried again.
  await row(page, "Porch camera").getByRole("button").waitFor();

  await tap(page, /^Delete$/);
  simulator.faults.add({ refuse: 121 }, { on: "ExternalPartyDisconnect" });
  await remove(page, "Town house");
  await tap(page, "Yes");
  await page.getByText("Trouble connecting to your Nest account").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the Nest account can be opened and removed while the hub is offline", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await row(page, "Siren").waitFor();
  simulator.house().setOnline(false);
  // The app has to know that the hub is offline before the tap, or it would open the siren's page.
  await nextPoll(app);
  await row(page, "Siren").getByRole("link").click();
  await page.getByText("Hub is offline").waitFor();
  await tap(page, "Close");
  // The Nest account isn't reached through the hub, so its page opens even now, unlike the
  // siren's.
  await row(page, "Town house").getByRole("link").click();
  await gone(page, "Siren");
  expect(page.url()).toMatch(/#controls\/nestDetails$/);
  await tap(page, "Back");
  await row(page, "Town house").waitFor();
  await tap(page, /^Delete$/);
  await remove(page, "Town house");
  await tap(page, "Yes");
  await gone(page, "Town house");
  expect(simulator.sent("ExternalPartyDisconnect")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the devices and the smart home show a spinner until the hub's devices are known", async () => {
  const { page, simulator } = await openApp();
  // The refusals begin before the login, so the app gets to its pages without ever having received
  // a device. Clearing them lets a later poll fill the page without a reload.
  simulator.faults.add({ refuse: 22 }, { on: "getState", times: 99 });
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  await goTo(page, "#controls");
  await page.getByRole("heading", { name: "Devices" }).waitFor();
  await page.locator(".js-content .waiting").waitFor();
  await goTo(page, "#zwaves");
  await page.getByRole("heading", { name: "Smart Home" }).waitFor();
  await page.locator(".js-content .waiting").last().waitFor();
  simulator.faults.clear();
  await row(page, "Garden lights").waitFor();
});
