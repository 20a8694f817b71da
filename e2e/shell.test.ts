/*
 * Checks the frame around the app's screens: login and logout, the title, the side menu, the ways
 * back, the switch between hubs and the system bars. Each test starts an app of its own, moves by
 * address, button, gesture or the phone's back key, and waits for a title or address before the
 * next step. That wait matters, since a step taken too early would act on the screen being left.
 * Where the page can't show the effect, the tests read the simulator's requests or the calls that
 * the pretend phone has recorded.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { bars, closeApps, closeBrowser, goTo, logIn, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const title = (page: Page) => page.getByRole("heading", { level: 1 });
const menu = (page: Page) => page.getByRole("complementary").getByRole("navigation");
/**
 * The exact match keeps a short name such as "OK" from also finding buttons that merely contain
 * it.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

test("a visitor who isn't logged in lands on the login, whatever the address", async () => {
  const { page, errors } = await openApp();
  await page.waitForURL(/#login$/);
  for (const address of ["dashboard", "settings", "logout"]) {
    await goTo(page, address);
    await page.waitForURL(/#login$/);
  }
  expect(errors).toEqual([]);
});

test("a user logs in, and out again by the menu", async () => {
  const { page, simulator, errors } = await openApp();
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  await button(page, "Menu").click();
  await menu(page).getByText("demo@example.com").click();
  await button(page, "OK").click();
  await page.waitForURL(/#login$/);
  // Asking for a screen once more shows that the session itself has ended, and not just that the
  // login is on display.
  await goTo(page, "settings");
  await page.waitForURL(/#login$/);
  expect(await page.locator(".page-wrapper").count()).toBe(0);
  expect([...simulator.complaints, ...errors]).toEqual([]);
});

test("a tap on the title leads to the choice of another hub", async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  await button(page, "Home").click();
  await page.getByText("Cottage").click();
  await title(page).getByText("Cottage").waitFor();
  // Takes the latest poll, as earlier ones were for the first hub. If there were none, the text
  // compared would be "undefined" and the test would fail. The conversion accepts an id sent as a
  // number or as text.
  const poll = simulator.requests.findLast(({ path }) => path === "systemstatus/getState");
  expect(String(poll?.body.panelId)).toBe("1002");
});

test("tapping a push message from another hub opens that hub's home screen from any screen", async () => {
  const { page, errors } = await openApp({ loggedIn: true, phone: {} });
  // Taps a push message that carries nothing but the hub's id, then waits until the title and the
  // state have loaded before it looks at the address.
  const follow = async (hub: string, panelId: number) => {
    await page.evaluate((data) => window.pretendPhone.push({ data }, true), { panelId });
    await title(page).getByText(hub).waitFor();
    await page.getByText("Disarmed", { exact: true }).first().waitFor();
    expect(page.url()).toMatch(/#dashboard$/);
  };
  await title(page).getByText("Home", { exact: true }).waitFor();
  await goTo(page, "zwaves");
  await page.getByRole("button", { name: /^Dining table/ }).click();
  await title(page).getByText("Dimmer").waitFor();
  await follow("Cottage", 1002);
  await follow("Home", 1001);
  await goTo(page, "rules");
  // Leaves the list in the middle of deleting, a mode that the message has to break off.
  await button(page, "Delete").click();
  await button(page, "Done").waitFor();
  await follow("Cottage", 1002);
  expect(errors).toEqual([]);
});

test("the app starts on the screen of its address, and polls the hub", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#settings" });
  await title(page).getByText("Settings").waitFor();
  expect(simulator.requests.map(({ path }) => path)).toContain("systemstatus/getState");
  expect(errors).toEqual([]);
});

test("the back arrow leads to the parent screen, or if there is none to the previous one", async () => {
  const { page } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  await goTo(page, "settings");
  await title(page).getByText("Settings").waitFor();
  await goTo(page, "settings/delayed-arming");
  await button(page, "Back").click();
  await title(page).getByText("Settings").waitFor();
  // This screen has no parent, so "Back" must return to the one visited before it, which is
  // "Settings" again.
  await goTo(page, "controlerrors");
  await title(page).getByText("Info Center").waitFor();
  await button(page, "Back").click();
  await page.waitForURL(/#settings$/);
});

test('while the page behind a clip is still loading, another "back" changes nothing', async () => {
  const { page, simulator } = await openApp({ loggedIn: true, address: "#history", phone: {} });
  const play = page.getByRole("button", { name: "Play" }).first();
  await play.waitFor();
  // After a lost answer, the way back to the list loads it again.
  simulator.faults.add({ status: 500 }, { on: "GetEventsHistory" });
  await button(page, "Update").click();
  await page.getByRole("alertdialog").getByRole("button").click();
  await play.click();
  await page.waitForURL(/#video/);
  await page.getByRole("img", { name: "Recorded Video" }).waitFor();
  // Holds the answer back until the returned function is called, which keeps the list loading for
  // as long as the test needs.
  const answer = simulator.faults.hold("GetEventsHistory");
  await button(page, "Back").click();
  // The three requests are the first load, the failed update and the reload on the way back. Only
  // when the third is under way do the extra presses below hit the moment in question.
  await expect.poll(() => simulator.sent("GetEventsHistory")).toHaveLength(3);
  // Both kinds of "back" come while the list is loading. If either counted, the app would go on to
  // the screen before the history.
  await page.evaluate(() => window.pretendPhone.pressBack());
  await button(page, "Back").click();
  answer();
  await title(page).getByText("History").waitFor();
  expect(page.url()).toMatch(/#history$/);
});

test("the side menu opens by button and swipe, and closes by tap, swipe, key and choice", async () => {
  const { page } = await openApp({ loggedIn: true });
  // Builds the touch events inside the page, since Touch objects can't be passed in from the test.
  // From 20 to 300 is a swipe to the right, from 300 to 20 one to the left.
  const swipe = (from: number, to: number) =>
    page.evaluate(
      ([start = 0, end = 0]) => {
        const frame = document.querySelector(".page-wrapper") as HTMLElement;
        const touch = (clientX: number) =>
          new Touch({ identifier: 1, target: frame, clientX, clientY: 400 });
        // A lifted finger is no longer among the touches, so the end point is given in
        // changedTouches. Both events use identifier 1 and thus describe the same finger.
        const change = { bubbles: true, changedTouches: [touch(end)] };
        frame.dispatchEvent(
          new TouchEvent("touchstart", { bubbles: true, touches: [touch(start)] }),
        );
        frame.dispatchEvent(new TouchEvent("touchend", change));
      },
      [from, to],
    );

  await button(page, "Menu").click();
  await menu(page).waitFor();
  // This point lies near the right edge of the screen, beside the open menu.
  await page.touchscreen.tap(380, 400);
  await menu(page).waitFor({ state: "hidden" });

  await swipe(20, 300);
  await menu(page).waitFor();
  await swipe(300, 20);
  await menu(page).waitFor({ state: "hidden" });

  await page.keyboard.press("Tab");
  await button(page, "Menu").press("Enter");
  await menu(page).waitFor();
  await page.keyboard.press("Escape");
  await menu(page).waitFor({ state: "hidden" });
  // Focus must return to the button that opened the menu, or keyboard users would lose their
  // place.
  expect(await button(page, "Menu").evaluate((el) => el === document.activeElement)).toBe(true);

  await button(page, "Menu").click();
  await menu(page).getByRole("link", { name: "Settings" }).click();
  await title(page).getByText("Settings").waitFor();
  await menu(page).waitFor({ state: "hidden" });
});

test("going from one device's page to another's opens a new screen", async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  const { devices } = simulator.house().hub;
  const screen = page.locator(".js-content > :not(.trans)");
  for (const name of ["Front door", "Back door"]) {
    const device = devices.find(({ Name }) => Name === name);
    await goTo(page, `controls/device/${device?.PkId}`);
    await title(page).getByText(name).waitFor();
    // Waits for the element marked in the previous round to go. In the first round nothing is
    // marked, so this passes at once. If the app reused the element for the second door, the mark
    // would stay and the wait would time out.
    await page.locator("[data-device]").waitFor({ state: "detached" });
    await screen.evaluate((el) => el.setAttribute("data-device", ""));
  }
});

test("the phone's back key closes a dialog or the menu, goes up, and on the home screen leaves the app", async () => {
  const { page } = await openApp({ loggedIn: true, phone: {} });
  const pressBack = () => page.evaluate(() => window.pretendPhone.pressBack());
  // Leaving the app can't be seen in the page, so this looks for the exit call among those the
  // phone has recorded.
  const hasLeft = () =>
    page.evaluate(() => window.pretendPhone.calls.some(({ call }) => call === "App.exitApp"));
  await title(page).getByText("Home", { exact: true }).waitFor();

  await goTo(page, "settings");
  await title(page).getByText("Settings").waitFor();
  await button(page, "Menu").click();
  await menu(page).getByText("Logout").click();
  await page.getByRole("alertdialog", { name: "Logout" }).waitFor();
  await pressBack();
  await page.getByRole("alertdialog").waitFor({ state: "detached" });

  await button(page, "Menu").click();
  await menu(page).waitFor();
  await pressBack();
  await menu(page).waitFor({ state: "hidden" });
  // The key press was spent on closing the menu and must not have moved to another screen as well.
  expect(page.url()).toMatch(/#settings$/);

  await goTo(page, "settings/delayed-arming");
  await title(page).getByText("Delayed Arming").waitFor();
  await pressBack();
  await page.waitForURL(/#settings$/);
  await title(page).getByText("Settings").waitFor();
  await pressBack();
  await title(page).getByText("Home", { exact: true }).waitFor();
  // The press that led to the home screen must not also leave the app; that takes one more.
  expect(await hasLeft()).toBe(false);
  await pressBack();
  expect(await hasLeft()).toBe(true);
});

test("the icons in Android's system bars follow the light and dark mode", async () => {
  const { page } = await openApp({ phone: {}, context: { colorScheme: "dark" } });
  const styles = () =>
    page.evaluate(() =>
      window.pretendPhone.calls
        .filter(({ call }) => call === "SystemBars.setStyle")
        .map(({ options }) => options.style),
    );
  // The whole list is compared, so a repeated call for the same mode would fail too.
  await expect.poll(styles).toEqual(["DARK"]);
  await page.emulateMedia({ colorScheme: "light" });
  await expect.poll(styles).toEqual(["DARK", "LIGHT"]);
  const top = page.getByRole("heading", { level: 1 });
  // The title has to begin below the top system bar, or the two would overlap.
  expect((await top.boundingBox())?.y).toBeGreaterThan(bars.upright.top);
});
