/*
 * Tests the PIN lock: when the prompt appears, what can be seen or reached behind it, and how the
 * PIN is changed or forgotten. `act` plays the phone's events and reports the page's state at
 * once, `readOut` reads what a screen reader would find, and `watchHouse` looks at frame after
 * frame for a glimpse of the house. The tests about a missing PIN leave the user's record out of
 * the polls and later let it through with `returnPin`.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts } from "../simulator/world";
import type { PretendPhone } from "../src/testing/pretend_phone";
import {
  type App,
  closeApps,
  closeBrowser,
  enterPin,
  goTo,
  holdTimers,
  logIn,
  nextPoll,
  openApp,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * Covers the prompt's titles for entering and for a wrong PIN, but not "Verifying", which has to
 * be looked up by its own name.
 */
const prompt = (page: Page) => page.getByRole("dialog", { name: /PIN|Wrong code/ });
const house = (page: Page) => page.getByRole("heading", { name: "Home", exact: true });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

/** Waits until the prompt takes digits again, which it doesn't just after a wrong PIN. */
async function readThatPinIsWrong(page: Page): Promise<void> {
  await page.getByRole("dialog", { name: "Wrong code" }).waitFor();
  // The title changes before the keypad is ready, so digits typed right after it could be lost.
  await page.waitForTimeout(600);
}

/** Returns the texts that a screen reader finds on the page. */
async function readOut(page: Page): Promise<unknown[]> {
  // The accessibility tree comes from the browser's DevTools protocol, which ties this helper to
  // Chromium.
  const browser = await page.context().newCDPSession(page);
  const { nodes } = await browser.send("Accessibility.getFullAXTree");
  // Nodes that the browser hides from screen readers are left out. A node without a name gives
  // `undefined`, which doesn't disturb `toContain`.
  return nodes.filter(({ ignored }) => !ignored).map(({ name }) => name?.value);
}

/**
 * Checks each frame from now on. The returned function resolves to whether one of them showed the
 * house while it wasn't locked.
 */
async function watchHouse(page: Page): Promise<() => Promise<boolean>> {
  // The handle keeps `seen` alive in the page, where `look` goes on changing it. A reload would
  // destroy it, so the watched steps may only change the address after "#".
  const watch = await page.evaluateHandle(() => {
    const seen = { house: false };
    const look = () => {
      const isLocked = document.querySelector(".blocking-layer-popups-container .is-lock");
      // Once true, the value stays true, so even a single unlocked frame is remembered.
      seen.house ||= !isLocked && document.querySelector(".page-wrapper") !== null;
      requestAnimationFrame(look);
    };
    look();
    return seen;
  });
  // Copies the object's state at the time of the call, so call this after the last step to be
  // watched.
  return async () => (await watch.jsonValue()).house;
}

type Action = "pause" | "resume" | "pressBack";

/** Triggers an event of the phone. Resolves to what the page shows directly afterwards. */
function act(page: Page, action: Action): Promise<{ isHidden: boolean; hasPrompt: boolean }> {
  // The event and both checks run in one go inside the page, with no frame or timer between them.
  // A house hidden only a moment later would therefore be noticed.
  return page.evaluate((name) => {
    (window as unknown as { pretendPhone: PretendPhone }).pretendPhone[name]();
    // The options make a body that is transparent or has `visibility: hidden` count as hidden,
    // too, not just one that isn't laid out.
    return {
      isHidden: !document.body.checkVisibility({ checkOpacity: true, checkVisibilityCSS: true }),
      hasPrompt: document.querySelector(".blocking-layer-popups-container [role=dialog]") !== null,
    };
  }, action);
}

const pluginCalls = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as { pretendPhone: PretendPhone }).pretendPhone.calls.map(
      ({ call }) => call,
    ),
  );

test("when the app starts or returns from the background, it hides the house until the PIN is entered", async () => {
  // The app must hide the house at once even if the phone is set to reduce motion.
  const context = { reducedMotion: "reduce" } as const;
  const { page, errors } = await openApp({ loggedIn: true, locked: true, phone: {}, context });
  await prompt(page).waitFor();
  // The right PIN is 1234, so the last digit makes this one wrong.
  for (const digit of "1235") await button(page, digit).tap();
  await readThatPinIsWrong(page);
  expect(await readOut(page)).not.toContain("Home");
  await enterPin(page);
  await house(page).waitFor();
  expect(await readOut(page)).toContain("Home");

  // The prompt isn't needed yet: in the background the whole page is hidden, and the prompt comes
  // with the return.
  expect(await act(page, "pause")).toEqual({ isHidden: true, hasPrompt: false });
  expect(await act(page, "resume")).toEqual({ isHidden: false, hasPrompt: true });
  expect(await readOut(page)).not.toContain("Home");
  await page.emulateMedia({ media: "print" });
  // Print styles could bring back what the screen hides. `innerText` leaves out text that isn't
  // rendered.
  expect(await page.locator("body").innerText()).not.toContain("Home");
  await page.emulateMedia({ media: "screen" });
  for (let press = 0; press < 20; press += 1) {
    await page.keyboard.press("Tab");
    // If the container didn't exist, this would be `undefined` and the test would fail, so a
    // renamed class can't go unnoticed.
    const isOutside = await page.evaluate(() =>
      document.querySelector(".body-container")?.contains(document.activeElement),
    );
    expect(isOutside).toBe(false);
  }

  // The back button must leave the app, not close the prompt.
  expect(await act(page, "pressBack")).toEqual({ isHidden: false, hasPrompt: true });
  expect(await pluginCalls(page)).toContain("App.exitApp");
  await page.keyboard.type("1234");
  await prompt(page).waitFor({ state: "detached" });
  await house(page).waitFor();
  expect(errors).toEqual([]);
});

test('a phone whose protection level is "Medium" asks for the PIN at "Disarm", and not when the app starts', async () => {
  const { page, simulator } = await openApp({ loggedIn: true, phone: {} });
  await house(page).waitFor();
  await page.evaluate(() => {
    localStorage.clear();
    // The stored value is encoded in Base64, so "1" is saved as "MQ==".
    localStorage.setItem("protectionLevel", btoa("1"));
  });
  // The house has to be armed before the reload so that "Disarm" is on offer afterwards.
  simulator.house().arm(1, true);
  await page.reload();
  // A prompt at the start would cover the button and make this tap fail.
  await button(page, "Disarm").tap();
  await enterPin(page);
  await expect.poll(() => simulator.sent("Disarm")).toHaveLength(1);
});

test("a user without a PIN who looks at another app during the login isn't asked for one", async () => {
  const { page, simulator } = await openApp({ phone: {} });
  // Holds back the answer until the returned function is called, so that it arrives while the app
  // is in the background.
  const answer = simulator.faults.hold("getState");
  await logIn(page, accounts.partner.email);
  // Without this wait, the pause could come before the request and test a different order.
  await expect.poll(() => simulator.sent("getState")).toHaveLength(1);
  await act(page, "pause");
  answer();
  await page.waitForURL(/#dashboard$/);
  await act(page, "resume");
  // `count` doesn't wait, so the home screen's message has to appear before the absence of a
  // prompt means anything.
  await page.getByText("The default PIN is").waitFor();
  expect(await prompt(page).count()).toBe(0);
});

test("the keypad runs from left to right in every language", async () => {
  const { page } = await openApp({ loggedIn: true, locked: true });
  await page.evaluate(() => {
    document.dir = "rtl";
  });
  // Compares the left edges: in a page that runs from right to left, a mirrored keypad would put
  // "1" to the right of "3".
  const placeOf = async (name: string) =>
    (await page.getByRole("button", { name, exact: true }).boundingBox())?.x ?? 0;
  expect(await placeOf("1")).toBeLessThan(await placeOf("3"));
});

test("opening a screen by its address doesn't get around the PIN", async () => {
  const { page } = await openApp({ loggedIn: true, locked: true });
  for (const address of ["#startServiceMode", "#emailConfirmationGeneric"]) {
    // `replaceState` fires no event, so the running app doesn't react, and the reload starts at
    // the new address.
    await page.evaluate((hash) => history.replaceState(null, "", hash), address);
    await page.reload();
    await prompt(page).waitFor();
  }
});

test('"Forgot PIN?" leads to the login without showing the house, and the next session is locked, too', async () => {
  const { page, errors } = await openApp({ loggedIn: true, phone: {} });
  await house(page).waitFor();
  await act(page, "pause");
  await act(page, "resume");
  // The watch starts once the prompt is up, because the house was rightly visible before the
  // pause.
  const sawHouse = await watchHouse(page);
  await button(page, "Forgot PIN?").tap();
  await button(page, "Cancel").tap();
  await prompt(page).waitFor();
  await button(page, "Forgot PIN?").tap();
  await button(page, "OK").tap();
  await page.waitForURL(/#login$/);
  await prompt(page).waitFor({ state: "detached" });
  expect(await sawHouse()).toBe(false);

  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  await house(page).waitFor();
  await act(page, "pause");
  // Logging in again after a forgotten PIN must not switch the lock off.
  expect(await act(page, "resume")).toEqual({ isHidden: false, hasPrompt: true });
  expect(errors).toEqual([]);
});

test('"Session Ended" appears above the PIN prompt, and nothing of the house is shown', async () => {
  const { page, simulator } = await openApp({ loggedIn: true, phone: {} });
  await house(page).waitFor();
  await act(page, "pause");
  // The password changes while the app is paused, so the session is refused after the return, when
  // the prompt is already open.
  simulator.account(accounts.demo.email).password = "changed";
  await act(page, "resume");
  const sawHouse = await watchHouse(page);
  await page.getByRole("alertdialog", { name: "Session Ended" }).waitFor();
  // The tap works only if the message lies above the prompt, since Playwright doesn't tap a
  // covered button.
  await button(page, "OK").tap();
  await page.waitForURL(/#login$/);
  await prompt(page).waitFor({ state: "detached" });
  expect(await sawHouse()).toBe(false);
});

/**
 * Lets the next poll return the user's record with its PIN. Polls contain the record only if it has
 * changed.
 */
async function returnPin(app: App, email: string): Promise<void> {
  // Ends the fault that leaves the record out. It has to go before the poll, or the changed record
  // would be dropped as well.
  app.simulator.faults.clear();
  app.simulator.account(email).phone = "01632960009";
  await nextPoll(app);
}

test("until a poll has returned the account's PIN, the PIN can't be changed, since the old one can't be checked", async () => {
  const app = await openApp({ phone: {} });
  const { page, simulator, errors } = app;
  // Added before the login, so that its first `getState` lacks the record, too. The high number
  // outlasts the polls of this test.
  simulator.faults.add({ omit: "userStorages" }, { on: "getState", times: 100 });
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  await goTo(page, "#settings/pincode");
  await button(page, "Change PIN code").tap();
  await page.getByRole("dialog", { name: "Enter old PIN" }).waitFor();
  // The prompt gives up after this time.
  await holdTimers(page, 10_000);
  // Four digits are complete, but there is nothing to compare them with yet, so the prompt has to
  // wait.
  await page.keyboard.type("1111");
  await page.getByRole("dialog", { name: "Verifying" }).waitFor();

  await returnPin(app, accounts.demo.email);
  // The waiting digits are judged as soon as the PIN arrives; the user doesn't type them again.
  await readThatPinIsWrong(page);
  expect(simulator.sent("SaveData")).toEqual([]);
  await page.keyboard.type("1234");
  await page.getByRole("dialog", { name: "Enter new PIN" }).waitFor();
  await page.keyboard.type("2468");
  await page.getByRole("dialog", { name: "Re-enter your PIN" }).waitFor();
  await page.keyboard.type("2468");
  await page.getByText("Your PIN has been changed successfully").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("if a late poll shows that the account has no PIN, the user can set one without entering an old PIN", async () => {
  const app = await openApp({ phone: {} });
  const { page, simulator } = app;
  simulator.faults.add({ omit: "userStorages" }, { on: "getState", times: 100 });
  await logIn(page, accounts.partner.email);
  await page.waitForURL(/#dashboard$/);
  await goTo(page, "#settings/pincode");
  await button(page, "Change PIN code").tap();
  await prompt(page).waitFor();
  await returnPin(app, accounts.partner.email);
  // The prompt closes by itself, and the button now says "Set" instead of "Change".
  await prompt(page).waitFor({ state: "detached" });
  await button(page, "Set PIN code").tap();
  await page.getByRole("dialog", { name: "Enter new PIN" }).waitFor();
});

test("a half-typed hub name is neither sent nor lost while the user looks at another app", async () => {
  const { page, simulator } = await openApp({
    loggedIn: true,
    address: "#settings/places",
    phone: {},
  });
  const name = page.getByRole("textbox");
  await name.fill("Ho");
  expect(await act(page, "pause")).toEqual({ isHidden: true, hasPrompt: false });
  // A hidden field loses the focus with the next frame.
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
  await act(page, "resume");
  await enterPin(page);
  // Neither the lost focus nor the return may count as the end of typing.
  expect(simulator.sent("SetPanelData")).toEqual([]);
  // Typed without a click into the field, so the focus must be back, with the cursor after "Ho".
  // Together this gives "House".
  await page.keyboard.type("use");
  await page.keyboard.press("Enter");
  await expect
    .poll(() => simulator.sent("SetPanelData"))
    .toMatchObject([{ panelGeneralSettings: { panelName: "House" } }]);
});
