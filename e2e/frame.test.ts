/*
 * Drives the app in a real browser against a simulated server and checks what surrounds the
 * screens: title, menu, footer and header buttons. Tests open an app with openApp, act through the
 * locator helpers, then compare what the page shows with the requests that the simulator has
 * recorded. Nothing is shared between tests, because closeApps runs after each one, while the
 * browser stays open until the file ends. Answers are held or made to fail before the action that
 * asks for them, since a fault added later could miss the request.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { type App, closeApps, closeBrowser, goTo, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const title = (page: Page) => page.getByRole("heading", { level: 1 });
const menu = (page: Page) => page.getByRole("complementary").getByRole("navigation");
const footer = (page: Page) => page.getByRole("contentinfo");
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const pathsOf = ({ simulator }: App) => simulator.requests.map(({ path }) => path);
/**
 * Counts since the app was opened, so tests compare with a running total: 1 after the start, 2
 * after one more fetch.
 */
const countHubLists = ({ simulator }: App) => simulator.sent("GetUserPanels").length;

test("the list of hubs opens at once, and shows changed names when the server has answered", async () => {
  const app = await openApp({ loggedIn: true });
  const { page, simulator, errors } = app;
  await title(page).getByRole("button", { name: "Home" }).waitFor();
  expect(countHubLists(app)).toBe(1);
  const chooser = page.getByRole("dialog", { name: "Select Place" });

  // The answer is held back before the title is tapped. That makes the old name "Cottage"
  // observable in the chooser, which proves that the list opens without waiting for the server.
  // Calling answer() then lets "Cabin" arrive.
  const answer = simulator.faults.hold("GetUserPanels");
  const { hub } = simulator.house("Cottage");
  hub.name = "Cabin";
  await title(page).getByRole("button").click();
  await chooser.getByText("Cottage").waitFor();
  answer();
  await chooser.getByText("Cabin").click();
  await title(page).getByText("Cabin").waitFor();
  // The request carries the hub's id as text, while the simulator keeps it in another form, hence
  // String(). Polling is needed because the title can change before the next getState is sent.
  await expect.poll(() => simulator.sent("getState").at(-1)?.panelId).toBe(String(hub.id));
  expect(errors).toEqual([]);
});

test("if a hub doesn't answer after a hub switch, the user can still open other screens and hubs", async () => {
  const { page, simulator, errors } = await openApp({
    loggedIn: true,
    phone: {},
    address: "#startServiceMode",
  });
  await page.getByRole("heading", { name: "Start service mode?" }).waitFor();
  // The high count keeps getState failing through all the polls of this test until faults.clear()
  // below. It has to be in place before the push message makes the app switch hubs.
  simulator.faults.add({ status: 503 }, { on: "getState", times: 1000 });
  await page.evaluate(() => window.pretendPhone.push({ data: { panelId: 1002 } }, true));
  const message = page.getByRole("alertdialog", { name: "Error" });
  await message.getByRole("button").click();
  await title(page).getByRole("button", { name: "Cottage" }).waitFor();

  await footer(page).getByRole("link", { name: "Smart Home" }).click();
  await title(page).getByText("Smart Home").waitFor();
  await footer(page).getByRole("link", { name: "Main" }).click();
  await title(page).getByRole("button", { name: "Cottage" }).click();
  // The faults end while the chooser is open, so the switch back to "Home" is the first one that
  // can load a state. "Disarmed" then proves that the app has recovered.
  simulator.faults.clear();
  await page.getByRole("dialog", { name: "Select Place" }).getByText("Home").click();
  await page.getByText("Disarmed").first().waitFor();
  expect(errors).toEqual([]);
});

test("the menu can be used with the keyboard, and keeps the focus while it is open", async () => {
  const { page } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  await button(page, "Menu").press("Enter");
  await menu(page).waitFor();
  // The second part of the selector accepts elements in a direct child of body that isn't a div,
  // so focus may also be outside the aside. If nothing has the focus, the result is false rather
  // than an error.
  const isInMenu = () =>
    page.evaluate(() => Boolean(document.activeElement?.closest("aside, body > :not(div)")));
  const count = await menu(page).locator("a, button").count();
  // Starts at 1 so that Tab is pressed once less than there are entries: with 5 entries, 4 presses
  // lead from the first to the last. The focus is checked before each press, and polled because it
  // may move a little after the menu appears.
  for (let step = 1; step < count; step += 1) {
    await expect.poll(isInMenu).toBe(true);
    await page.keyboard.press("Tab");
  }
  await page.keyboard.press("Escape");
  await menu(page).waitFor({ state: "hidden" });

  for (const [entry, screen] of [
    ["Devices", "Devices"],
    ["Smart Rules", "Smart Rules"],
    ["Emergency Contacts", "Emergency Contacts"],
  ] as const) {
    await button(page, "Menu").press("Enter");
    // Enter on a link needs the menu to have taken the focus first. Without this wait, the key
    // could be pressed while the menu is still opening.
    await expect.poll(isInMenu).toBe(true);
    await menu(page).getByRole("link", { name: entry }).press("Enter");
    await title(page).getByText(screen).waitFor();
    await menu(page).waitFor({ state: "hidden" });
  }
});

test("a screen starts to load while the finger is still on its link, and the browser opens no menu for it", async () => {
  const { page } = await openApp({ loggedIn: true });
  const tab = footer(page).getByRole("link", { name: "Video" });
  // The wait is set up before the finger goes down and is awaited later. Set up after
  // mouse.down(), it could miss a request that was sent immediately.
  const fetched = page.waitForRequest("**/assets/video-*.js");
  await tab.hover();
  await page.mouse.down();
  await fetched;
  // The button is still held here, so the title has to be the old one: pressing loads the code of
  // the screen, but releasing is what opens it.
  await title(page).getByText("Home", { exact: true }).waitFor();
  await page.mouse.up();
  await title(page).getByText("Video", { exact: true }).waitFor();
  const opensMenu = (pointerType: string) =>
    tab.evaluate((link, pointerType) => {
      const options = { pointerType, bubbles: true, cancelable: true };
      // dispatchEvent returns false if a listener called preventDefault on a cancelable event. So
      // false for touch means that the browser's menu is suppressed, and true for the mouse means
      // that it is left alone.
      return link.dispatchEvent(new PointerEvent("contextmenu", options));
    }, pointerType);
  expect([await opensMenu("touch"), await opensMenu("mouse")]).toEqual([false, true]);
});

test("a logout asks first, ends the push messages, and stops the polls", async () => {
  const app = await openApp({ loggedIn: true });
  const { page, simulator, errors } = app;
  await title(page).getByText("Home", { exact: true }).waitFor();
  const openQuestion = async () => {
    await button(page, "Menu").click();
    await menu(page).getByRole("button", { name: "Logout" }).click();
  };
  await openQuestion();
  await button(page, "Cancel").click();
  await title(page).getByText("Home", { exact: true }).waitFor();

  await openQuestion();
  await button(page, "OK").click();
  await page.waitForURL(/#login$/);
  await page.getByRole("textbox", { name: "Password" }).waitFor();
  expect(simulator.sent("SetPushToken").at(-1)).toMatchObject({
    userName: "demo@example.com",
    pushToken: "",
  });
  // The number of polls after the logout is the baseline. If it is 4 now, it must still be 4 after
  // the pause of 3.5 seconds, so a poll that goes on in that time fails the test.
  const polls = pathsOf(app).filter((path) => path === "systemstatus/getState").length;
  await page.waitForTimeout(3500);
  expect(pathsOf(app).filter((path) => path === "systemstatus/getState")).toHaveLength(polls);
  expect(await page.getByRole("dialog").count()).toBe(0);
  expect(errors).toEqual([]);
});

test("the footer shows the state of the house on other screens than the home screen", async () => {
  const app = await openApp({ loggedIn: true });
  const { page, simulator } = app;
  await footer(page).getByRole("link", { name: "Favorites" }).click();
  await footer(page).getByRole("link", { name: "Close" }).click();
  // The first list was fetched at the start, and the second follows the visit to the favorites.
  // Waiting for it keeps that fetch from overlapping with the next change of screen.
  await expect.poll(() => countHubLists(app)).toBe(2);
  await footer(page).getByRole("link", { name: "Video" }).click();
  await footer(page).getByRole("link", { name: "Main Disarmed" }).waitFor();
  expect(await footer(page).locator("[aria-current]").textContent()).toBe("Video");

  simulator.house().alarm("fire");
  await footer(page).getByRole("link", { name: "Main Alert: Smoke" }).waitFor();
});

test("the header only has the buttons of the screen that is open", async () => {
  const { page, errors } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  const goAndWait = async (address: string, name: string) => {
    await goTo(page, address);
    await title(page).getByText(name, { exact: true }).waitFor();
  };
  const buttons = () => page.getByRole("banner").getByRole("button").allTextContents();
  await goAndWait("videos", "Video");
  await expect.poll(buttons).toEqual(["Menu", "Gallery"]);
  await goAndWait("history", "History");
  await expect.poll(buttons).toEqual(["Menu", "Update"]);
  await goAndWait("settings/delayed-arming", "Delayed Arming");
  await expect.poll(buttons).toEqual(["Back"]);

  // The class of a new screen says from which side it slides in.
  await page.evaluate(() => {
    const content = document.querySelector(".js-content") as Element;
    // Records the class at the moment when a screen is added, since a class that belongs to the
    // animation may be gone before the test could read it. The attribute on the container outlasts
    // the change.
    new MutationObserver((changes) => {
      for (const screen of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
        content.setAttribute("data-entrance", (screen as Element).className);
      }
    }).observe(content, { childList: true });
  });
  await goAndWait("users", "Users");
  await button(page, "Delete").waitFor();
  expect(await buttons()).toHaveLength(2);
  const entrance = () => page.locator(".js-content").getAttribute("data-entrance");
  await expect.poll(entrance).toMatch(/trans slide in$/);
  expect(errors).toEqual([]);
});

test("the footer's middle tab doesn't cover the button at the end of a long form", async () => {
  const { page } = await openApp({ loggedIn: true, address: "#settings" });
  await footer(page).getByRole("link", { name: "Main Disarmed" }).waitFor();
  const room = await page.locator(".js-content > *").evaluate((screen) => {
    // Without its class, the screen no longer has the styles that depend on it, and the content is
    // replaced with a block of 2000 pixels and one button. The result then depends on the layout,
    // not on what the settings contain.
    screen.removeAttribute("class");
    screen.innerHTML = `<div style="height: 2000px"></div>
      <div class="btn-container-bottom"><button>Save</button></div>`;
    const tab = document.querySelector(".is-middle .tab-mark") as Element;
    const save = screen.querySelector("button") as Element;
    // Positive if the button ends above the tab. With the tab's top at 780 and the button's bottom
    // at 770, the room is 10, which passes; an overlap gives a negative number.
    return tab.getBoundingClientRect().top - save.getBoundingClientRect().bottom;
  });
  expect(room).toBeGreaterThan(5);
});
