/*
 * Checks how the app copes when one of its own script files fails to load or doesn't arrive: the
 * files of screens and popups, those needed at the start, the translations, and one that a login
 * needs. The tests block files by the pattern of their address, cause a load, and then follow
 * "Retry" and "Cancel" in the error dialog. A mark on `window` tells a retry inside the running
 * page from a reload, which creates a new `window`. Tests about the login's start open "#about"
 * first, then change the address and reload, so that the login screen starts with the requests
 * already under control.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, goTo, logIn, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const title = (page: Page) => page.getByRole("heading", { level: 1 });
const notice = (page: Page) => page.getByRole("alertdialog", { name: "Application Loading Error" });

/** Makes a file of the app fail to load until the returned function is called. */
async function blockFile(page: Page, name: string): Promise<() => Promise<void>> {
  // The star stands for whatever follows the name and its hyphen, so "about" matches
  // "assets/about-x1.js", but not "assets/about.js".
  const files = `**/assets/${name}-*.js`;
  await page.route(files, (route) => route.abort());
  // Handlers are removed by the same pattern that they were added with. This doesn't repeat an
  // aborted request, so the app has to ask for the file again.
  return () => page.unroute(files);
}

/**
 * The mark outlives a change of the address after "#", but not a new document.
 */
const mark = (page: Page) => page.evaluate(() => Object.assign(window, { isMarked: true }));
const isMarked = (page: Page) => page.evaluate(() => "isMarked" in window);

test('a screen or popup whose file failed to load opens after "Retry", without a reload', async () => {
  const { page } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  await mark(page);
  // Locators look for their element when they are used, so `shown` can be defined here, long
  // before the screen or popup exists.
  const cases = [
    {
      what: "screen",
      file: "about",
      ask: () => goTo(page, "#about"),
      shown: page.getByRole("link", { name: "Licenses" }),
    },
    {
      what: "file that screens share",
      file: "choice_screen",
      ask: () => goTo(page, "#settings/appLanguage"),
      shown: page.getByText("Dansk"),
    },
    {
      what: "popup",
      file: "change_hub_popup",
      ask: () => title(page).getByRole("button").click(),
      shown: page.getByText("Cottage"),
    },
  ];
  for (const { what, file, ask, shown } of cases) {
    // Starting at home makes `ask` a real change of screen, and the popup's button is in the title
    // there.
    await goTo(page, "#dashboard");
    await title(page).getByText("Home", { exact: true }).waitFor();
    const unblock = await blockFile(page, file);
    await ask();
    await notice(page)
      .getByText(new RegExp(`${file}-.*\\.js`))
      .waitFor();
    // After "Cancel", the next attempt loads the file again.
    await button(page, "Cancel").click();
    // "Cancel" leaves the user on the home screen, where `ask` can be repeated.
    await title(page).getByText("Home", { exact: true }).waitFor();
    await ask();
    await notice(page).waitFor();
    // The dialog is still open at this point, so it is "Retry" itself that must load the file.
    await unblock();
    await button(page, "Retry").click();
    await shown.waitFor();
    // `what` is on both sides so that a failure shows which case it belongs to.
    expect([what, await isMarked(page), await notice(page).count()]).toEqual([what, true, 0]);
  }
});

test('if "Retry" fails to load a file, the next "Retry" reloads the whole app', async () => {
  const { page } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  await mark(page);
  const unblock = await blockFile(page, "about");
  await goTo(page, "#about");
  await button(page, "Retry").click();
  // The file is still blocked, so the dialog must offer "Retry" once more. The mark then shows
  // that this first retry didn't reload the page.
  await button(page, "Retry").waitFor();
  expect(await isMarked(page)).toBe(true);
  await unblock();
  await button(page, "Retry").click();
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  expect(await isMarked(page)).toBe(false);
});

test('if the app fails to start, "Retry" starts it again', async () => {
  const { page } = await openApp();
  await button(page, "Log in").waitFor();
  // Each pass ends with a working login screen, from which the next file can be tested.
  for (const name of ["start", "index"]) {
    // The page has loaded its files by now, so the block takes effect with the reload.
    const unblock = await blockFile(page, name);
    await page.reload();
    await page.getByText("Application Loading Error").waitFor();
    await unblock();
    await button(page, "Retry").click();
    await button(page, "Log in").waitFor();
  }
});

test("if the texts for the screens behind the login fail to load, the login screen opens, but nobody can log in", async () => {
  const { page, simulator, errors } = await openApp({ address: "#about" });
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  const unblock = await blockFile(page, "translations");
  await goTo(page, "#login");
  await page.reload();
  // With an empty password, the form must still explain itself, although the translations are
  // missing.
  await button(page, "Log in").tap();
  await page.getByRole("alert").getByText("Password is missing").waitFor();
  await button(page, "Forgot Password").tap();
  await page.getByText("Enter your email address and tap Forgot Password again.").waitFor();
  await button(page, "OK").tap();
  await logIn(page);
  await page.getByRole("alertdialog", { name: "No connection" }).waitFor();
  await button(page, "OK").tap();
  // The login has to stop before it sends anything, not just fail afterwards.
  expect(simulator.requests).toEqual([]);

  await unblock();
  // The form still holds what `logIn` entered, so another tap is enough.
  await button(page, "Log in").tap();
  await title(page).getByText("Home", { exact: true }).waitFor();
  expect(errors).toEqual([]);
});

test("a login ends with a message if the texts for the next screens don't arrive in time", async () => {
  const { page } = await openApp({ address: "#about" });
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  await goTo(page, "#login");
  // The clock is replaced before the reload so that the timers of the reloaded page obey it, too.
  await page.clock.install();
  const texts = "**/assets/translations-*.js";
  // The wait begins before the reload, since a request made earlier than the wait would be missed.
  const isAsked = page.waitForRequest(texts);
  // These requests are never answered.
  await page.route(texts, () => {});
  await page.reload();
  await logIn(page);
  // If the clock jumped before a file was asked for, the time limit might start only after the
  // jump and not run out.
  await isAsked;
  await page.clock.fastForward(50_000);
  await page.getByRole("alertdialog").waitFor();
  await page.keyboard.press("Escape");
  await page.unroute(texts);
  await page.getByRole("textbox", { name: "Password" }).press("Enter");
  await title(page).getByText("Home", { exact: true }).waitFor();
});

test("if translations fail to load for the login screen, they are loaded for the home screen", async () => {
  const { page } = await openApp({ address: "#about", context: { locale: "da-DK" } });
  await page.getByRole("link", { name: "Licenser" }).waitFor();
  const unblock = await blockFile(page, "translations");
  await goTo(page, "#login");
  await page.reload();
  // The English name in a Danish browser shows that the login screen has fallen back to its
  // built-in texts.
  await button(page, "Log in").waitFor();
  await unblock();
  await logIn(page);
  await page.getByText("Frakoblet").first().waitFor();
});

test("the login screen opens in English if its translations don't arrive", async () => {
  const { page } = await openApp({ address: "#about", context: { locale: "da-DK" } });
  await page.getByRole("link", { name: "Licenser" }).waitFor();
  await goTo(page, "#login");
  // These requests are never answered.
  await page.route("**/assets/translations-*.js", () => {});
  // Unlike an aborted request, an unanswered one gives the app no error, so it has to stop waiting
  // by itself.
  await page.reload();
  await button(page, "Log in").waitFor();
});

test('a login that a missing file has stopped goes on after "Retry"', async () => {
  const { page } = await openApp({ address: "#about" });
  const unblock = await blockFile(page, "house");
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  await goTo(page, "#login");
  await logIn(page);
  await notice(page).waitFor();
  await button(page, "Cancel").click();
  // While the file is missing, "Cancel" doesn't end the matter: the dialog must be there again and
  // name the file.
  await notice(page).getByText("house-").waitFor();
  await unblock();
  await button(page, "Retry").click();
  await title(page).getByText("Home", { exact: true }).waitFor();
  expect(await page.getByRole("alertdialog").count()).toBe(0);
});

test("an unknown address leads home, or to the login", async () => {
  const visitor = await openApp({ address: "#nowhere/at/all" });
  await button(visitor.page, "Log in").waitFor();
  const { page, errors } = await openApp({ loggedIn: true, address: "#nowhere" });
  await title(page).getByText("Home", { exact: true }).waitFor();
  await goTo(page, "#settings");
  await title(page).getByText("Settings").waitFor();
  // The unknown part after a known screen leads home, not to "#settings".
  await goTo(page, "#settings/of/yesteryear");
  await title(page).getByText("Home", { exact: true }).waitFor();
  expect(errors).toEqual([]);
});
