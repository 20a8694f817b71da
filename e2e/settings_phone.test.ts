/*
 * Drives the settings screens in a browser against a simulated hub and cloud, with a pretend phone
 * behind the page. The tests prepare the simulator or the phone first, act through visible labels
 * and roles, and then wait for the screen to follow, because answers arrive after a tap has
 * returned. The simulator's recorded requests and its hub data serve as a second witness beside
 * the screen. Every test ends by requiring that the page raised no errors.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { findController, report } from "../simulator/zwave_network";
import type { DeviceRecord } from "../src/wire/devices";
import { closeApps, closeBrowser, enterPin, goTo, nextPoll, openApp, tap } from "./support/app";

// Runs even if a test has thrown halfway, so the tests need no cleanup of their own. The browser
// is closed once, after the last of them.
afterEach(closeApps);
afterAll(closeBrowser);

/** Without animations there is only one screen at a time. */
const context = { reducedMotion: "reduce" } as const;
const open = (address: string) => openApp({ loggedIn: true, address, phone: {}, context });
/**
 * A string matches any part of the row's text, in upper or lower case. It must still fit one row
 * only, since Playwright refuses to click when a locator finds several.
 */
const row = (page: Page, name: string | RegExp) =>
  page.getByRole("listitem").filter({ hasText: name });
const type = async (page: Page, pin: string) => {
  for (const digit of pin) await tap(page, digit);
};

test("the PIN can be changed by entering the old one, and stays the same if the server refuses", async () => {
  const { page, simulator, errors } = await open("#settings/pincode");
  // Waits for each dialog by its name before typing, or digits could land in the dialog before it.
  // It returns after the last digit without knowing the outcome, so callers wait for the message
  // themselves.
  const change = async (old: string, pin: string) => {
    await row(page, "Change PIN code").click();
    await page.getByRole("dialog", { name: "Enter old PIN" }).waitFor();
    await type(page, old);
    await page.getByRole("dialog", { name: "Enter new PIN" }).waitFor();
    await type(page, pin);
    await page.getByRole("dialog", { name: "Re-enter your PIN" }).waitFor();
    await type(page, pin);
  };
  // The fault is used up by the first save, which is why the second change below succeeds without
  // anything being reset.
  simulator.faults.add({ refuse: 999 }, { on: "SaveData" });
  await change("1234", "5555");
  await page.getByText("There was an error").waitFor();
  // The old PIN is 1234 once more, because the refused 5555 must not have taken effect.
  await change("1234", "6666");
  await page.getByText("changed successfully").waitFor();

  await row(page, "protection level").click();
  await row(page, "Low").click();
  await page.getByRole("dialog", { name: "Enter your PIN" }).waitFor();
  await tap(page, "Cancel");
  // Cancelling the PIN dialog must leave the former level marked as current. The locator needs
  // both conditions on one element: a button in the "High" row that carries aria-current.
  await row(page, "High").getByRole("button").and(page.locator("[aria-current]")).waitFor();
  await row(page, "Low").click();
  await enterPin(page, "6666");
  await row(page, /PIN code\s*Disabled/).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("unlocking by fingerprint can be switched on only with a finger that the phone recognizes", async () => {
  const { page, errors } = await openApp({
    loggedIn: true,
    address: "#settings/pincode",
    phone: { answers: { "NativeBiometric.isAvailable": { isAvailable: true, biometryType: 3 } } },
  });
  await tap(page, "Close");
  const control = page.getByRole("switch", { name: /Authentication/ });
  // The second argument makes the phone reject the finger. The call further down omits it, and the
  // finger is recognized.
  await page.evaluate(() => window.pretendPhone.setBiometrics("finger", false));
  await control.click();
  await expect.poll(() => control.isChecked()).toBe(false);
  await page.evaluate(() => window.pretendPhone.setBiometrics("finger"));
  await control.click();
  // The flag is text because localStorage stores only strings. It is polled, as it is written some
  // time after the click.
  await expect.poll(() => page.evaluate(() => localStorage.fingerprint_auth_enabled)).toBe("true");
  await expect.poll(() => control.isChecked()).toBe(true);
  expect(errors).toEqual([]);
});

test("a hub switch in the middle of a setting changes nothing in either hub", async () => {
  const { page, simulator, errors } = await open("#settings");
  const [home, cottage] = simulator.cloud.hubs;
  if (!home || !cottage) throw new Error("The account has two hubs");
  // The deep copy matters: without it, "before" would share its objects with the live simulator,
  // and the final comparison would compare them with themselves.
  const describe = () =>
    structuredClone(
      [home, cottage].map(({ name, settings, configurations }) => ({
        name,
        settings,
        configurations,
      })),
    );
  const before = describe();
  // Acts as if the user had tapped a push message from the given hub. Waiting for both the hub's
  // name and its state ensures that the switch is complete before the test goes on.
  const switchTo = async (hub: typeof home) => {
    const data = { panelId: hub.id, body: "Someone is at the door" };
    await page.evaluate((message) => window.pretendPhone.push({ data: message }, true), data);
    await page.getByRole("heading", { name: hub.name }).waitFor();
    await page.getByText("Disarmed").first().waitFor();
  };

  await goTo(page, "#settings/places");
  // The text is left in the field unsaved, so the switch interrupts an edit.
  await page.getByRole("textbox", { name: "Name" }).fill("Half a na");
  await switchTo(cottage);

  await goTo(page, "#settings/places");
  await row(page, "Time Zone").click();
  await row(page, "Country").click();
  await row(page, "Germany").click();
  await row(page, /Country\s*Germany/).waitFor();
  await switchTo(home);
  await goTo(page, "#settings/timeZone");
  await row(page, /Country\s*United Kingdom/).waitFor();
  await row(page, /Time Zone\s*London/).waitFor();

  expect(describe()).toEqual(before);
  // Comparing the hubs alone would overlook a request that happened to write the values they
  // already had.
  expect(simulator.sent("SetPanelData")).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the user hears how an update of the Z-Wave network has ended while the phone was put away", async () => {
  const { page, simulator, errors } = await open("#settings/zwave");
  const { hub } = simulator.house();
  const controller = findController(hub, hub.id) as DeviceRecord;
  const device = simulator.house().device("Dining table");
  /** Puts the phone away during an update, which meanwhile ends as given, or not at all. */
  const update = async (missing?: string) => {
    await tap(page, "Network Update");
    await page.getByRole("dialog", { name: /update continues/ }).waitFor();
    await page.evaluate(() => window.pretendPhone.pause());
    // An empty string is a valid report, of an update without failed devices, so only undefined
    // may mean that no report comes.
    if (missing !== undefined) {
      report(hub, controller, {
        NETWORK_UPDATE_STATUS: "Done",
        NETWORK_UPDATE_STATUS_FAILED_DEVICES: missing,
      });
    }
    await page.evaluate(() => window.pretendPhone.resume());
    await enterPin(page);
  };
  // The updates end only with the reports above.
  hub.stepTime = 1000;
  await update("");
  await page.getByText("Rediscovering Network Done").waitFor();
  await tap(page, "OK");
  await update();
  // Another poll passes first, so that the 0% reflects what the hub says after the phone has come
  // back.
  await nextPoll({ page, simulator });
  await page.getByText("Rediscovering Network 0%").waitFor();
  // The report names the failed device by its Id only; the screen has to find the name "Dining
  // table" itself.
  report(hub, controller, { NETWORK_UPDATE_STATUS_FAILED_DEVICES: `${device.Id}` });
  await tap(page, "MORE INFO");
  await row(page, "Dining table").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
