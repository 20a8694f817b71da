/*
 * Follows the purchase of a plan from the offer through the address to the card, including the
 * ways in which it can fail. `reachCard` walks from the plan screen to the card form, and
 * `enterCard` picks the outcome by the card's number. The tests count the `SetServicePackage`
 * requests that reach the simulator, since what matters most is that a user neither pays twice nor
 * buys by accident. Faults and blocked requests separate a purchase whose answer is lost from one
 * that never arrived.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, enterPin, goTo, holdTimers, openApp, tap } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const fill = (page: Page, name: string, value: string) =>
  page.getByRole("textbox", { name }).fill(value);
const hasFocus = (control: Locator) => control.evaluate((el) => el === document.activeElement);
const openPlan = () => openApp({ loggedIn: true, address: "#servicePackage" });

/**
 * Expects the plan screen to be open, and returns once the card form can be filled in.
 */
async function reachCard(page: Page): Promise<void> {
  await tap(page, "Upgrade");
  // If the present plan renews itself, its button is disabled.
  await page.getByRole("button", { name: "SELECT", disabled: false }).first().click();
  await fill(page, "First name:", "Dana");
  await fill(page, "Last name:", "Demo");
  await fill(page, "Email:", "dana@example.com");
  await page.getByLabel("Country:").selectOption("Germany");
  await tap(page, "Next");
  await page.getByRole("textbox", { name: "Card number" }).waitFor();
}

/**
 * With these tests' numbers, 3111… is turned down as unsupported, 4111… is accepted and 5111…
 * needs the bank's confirmation. `fill` replaces earlier text, so a second card can follow the
 * first.
 */
async function enterCard(page: Page, number: string): Promise<void> {
  await fill(page, "Card number", number);
  await fill(page, "Expiration date", "12/30");
  await fill(page, "Security code", "123");
}

test("buying a plan with a card unlocks the settings that it includes", async () => {
  const { page, simulator, errors } = await openPlan();
  // The change is made on the server's side, and the app has to discover it by itself.
  simulator.house().changePlan("restricted");
  await page.getByText("Service level update").waitFor();
  await tap(page, "OK");
  // The app restarts, as it does after a purchase.
  await enterPin(page);
  await page.getByText("Disarmed").first().waitFor();
  // `count` doesn't wait, so the screen's heading and one of its texts must be there first.
  // Otherwise a missing link could just mean an unfinished screen.
  const hasServiceMode = async () => {
    await goTo(page, "#settings");
    await page.getByRole("heading", { name: "Settings" }).waitFor();
    await page.getByText("Language & Region").waitFor();
    return (await page.getByRole("link", { name: /Service mode/ }).count()) === 1;
  };
  expect(await hasServiceMode()).toBe(false);
  await goTo(page, "#servicePackage");
  await reachCard(page);
  expect(await hasFocus(page.getByRole("heading", { level: 1 }))).toBe(true);
  // The terms aren't accepted and the card is empty, so this attempt must lead the user to the
  // checkbox.
  await tap(page, "Buy Now");
  const terms = page.getByRole("checkbox");
  await expect.poll(() => hasFocus(terms)).toBe(true);
  expect(await terms.getAttribute("aria-invalid")).toBe("true");
  await terms.check();
  await enterCard(page, "3111111111111111");
  await tap(page, "Buy Now");
  await page.getByText("Card type is not supported by merchant").waitFor();
  await enterCard(page, "4111111111111111");

  // The fault affects one request: the next "Buy Now" goes through without it being removed.
  simulator.faults.add({ refuse: 314 }, { on: "SetServicePackage" });
  await tap(page, "Buy Now");
  await page.getByText("Try again or contact support").waitFor();
  await tap(page, "Ok");
  await tap(page, "Buy Now");
  await page.getByText("Payment Success!").waitFor();
  // The refused attempt was sent as well, so the last request is the one to look at.
  expect(simulator.sent("SetServicePackage").at(-1)).toMatchObject({
    packageId: "11",
    token: "simulated-token",
    billingInfo: { firstName: "Dana", lastName: "Demo", email: "dana@example.com" },
  });
  await tap(page, "OK");
  await page.getByText("Service level update").waitFor();
  await tap(page, "OK");
  await enterPin(page);
  expect(await hasServiceMode()).toBe(true);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the user can leave a purchase even if the server refuses to delete its payment token", async () => {
  const { page, simulator, errors } = await openPlan();
  await reachCard(page);
  await tap(page, "Back");
  // The address form must come back filled in, not empty.
  await expect.poll(() => page.getByLabel("Country:").inputValue()).not.toBe("");
  simulator.faults.add({ refuse: 1 }, { on: "DeleteBlueSnapPaymentFieldsToken" });
  await tap(page, "Back");
  await page.getByText("Try again or contact support").waitFor();
  await tap(page, "Ok");
  // The first attempt ended with an error message; after it, "Back" has to work even though the
  // token wasn't deleted.
  await tap(page, "Back");
  await page.getByRole("button", { name: "SELECT" }).first().waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the user can confirm a purchase in a window of the bank, or go back and buy nothing", async () => {
  const { page, simulator, errors } = await openPlan();
  const purchases = () => simulator.sent("SetServicePackage").length;
  const buy = async () => {
    await page.getByRole("checkbox").check();
    await enterCard(page, "5111111111111111");
    await tap(page, "Buy Now");
    // The window of an abandoned attempt may still be there, so the newest button is the one to
    // wait for.
    await page.getByRole("button", { name: "Confirm to the bank" }).last().waitFor();
  };
  await reachCard(page);
  await buy();
  await tap(page, "Back");
  await page.getByLabel("Country:").waitFor();
  // Confirms the attempt that the user has already left. This must not buy anything, as the count
  // of 0 below shows.
  await tap(page, "Confirm to the bank");
  await tap(page, "Next");
  await buy();
  expect(purchases()).toBe(0);
  await tap(page, "Confirm to the bank");
  await page.getByText("Payment Success!").waitFor();
  expect(purchases()).toBe(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("if the answer to a purchase is lost, the app checks the plan before the user can pay again", async () => {
  const { page, simulator, errors } = await openPlan();
  const purchases = () => simulator.sent("SetServicePackage").length;
  const buy = () => tap(page, "Buy Now");
  /**
   * Buys again. The app first looks for the plan for half a minute, which the changed clock ends at
   * once. A key presses the button, since a tap would seem to last for that time.
   */
  const buyAgain = async (answer: string) => {
    // A function can't be returned from the page as a value, so the handle keeps the original
    // there until it is put back.
    const now = await page.evaluateHandle(() => {
      const { now } = performance;
      performance.now = () => now() + 30_000;
      return now;
    });
    await page.getByRole("button", { name: "Buy Now" }).press("Enter");
    await page.getByText(answer).waitFor();
    // The clock is restored once the answer is shown, so that later steps measure time normally
    // again.
    await now.evaluate((now) => {
      performance.now = now;
    });
  };
  await reachCard(page);
  await page.getByRole("checkbox").check();
  await enterCard(page, "4111111111111111");
  // The server carries out the purchase, although its answer is an error. The plan keeps its name
  // and only lasts longer.
  const { hub } = simulator.house();
  // Remembered before the purchase, which may change it; it is put back below to imitate a renewal
  // of the same plan.
  const { name } = hub.plan;
  simulator.faults.add({ status: 502 }, { on: "SetServicePackage" });
  // After a few failed polls, a message about the connection would cover the whole page.
  const goOnPolling = await holdTimers(page, 3000);
  // Blocks the app's look at the plan as well, so it can't find out whether the purchase went
  // through.
  await page.route(/getState$/i, (route) => route.abort());
  await buy();
  await page.getByText("(502)").waitFor();
  hub.plan = { ...hub.plan, name };
  await tap(page, "OK");
  await buyAgain("Check your internet connection");
  await tap(page, "OK");
  // While the plan can't be checked, the second press must not send another purchase.
  expect(purchases()).toBe(1);

  await page.unroute(/getState$/i);
  await goOnPolling();
  // The plan can be read again, so the app reports success from what it finds there. The count
  // stays at 1.
  await buy();
  await page.getByText("Payment Success!").waitFor();
  await tap(page, "OK");
  await page.waitForURL(/#servicePackage$/);
  expect(purchases()).toBe(1);

  // A purchase that never reached the server is sent once more.
  await reachCard(page);
  await page.getByRole("checkbox").check();
  await enterCard(page, "4111111111111111");
  // Aborted in the browser, the request doesn't reach the simulator and isn't counted. The limit
  // of one lets the next request through.
  await page.route(/SetServicePackage$/i, (route) => route.abort(), { times: 1 });
  await buy();
  await page.getByText("Check your internet connection").waitFor();
  await tap(page, "OK");
  // This time the check finds no longer plan, so the app has to send the purchase, which makes it
  // the second to arrive.
  await buyAgain("Payment Success!");
  expect(purchases()).toBe(2);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
