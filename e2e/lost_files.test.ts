import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, logIn, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const title = (page: Page) => page.getByRole("heading", { level: 1 });
const notice = (page: Page) => page.getByRole("alertdialog", { name: "Application Loading Error" });

/** Loses a file of the app until the function that it gives is called. */
async function lose(page: Page, name: string): Promise<() => Promise<void>> {
  const files = `**/assets/${name}-*.js`;
  await page.route(files, (route) => route.abort());
  return () => page.unroute(files);
}

test("a screen that can't be loaded is fetched again, or leaves the one before", async () => {
  const { page } = await openApp({ loggedIn: true });
  await title(page).getByText("Home", { exact: true }).waitFor();
  const find = await lose(page, "about");
  const goToAbout = () =>
    page.evaluate(() => {
      location.hash = "#about";
    });
  await goToAbout();
  await notice(page)
    .getByText(/about-.*\.js/)
    .waitFor();
  await button(page, "Cancel").click();
  await page.waitForURL(/#dashboard$/);
  await title(page).getByText("Home", { exact: true }).waitFor();

  await goToAbout();
  await notice(page).waitFor();
  await find();
  await button(page, "Retry").click();
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  expect(await notice(page).count()).toBe(0);
});

test("the app's start that fails offers another one", async () => {
  const { page } = await openApp();
  await button(page, "Log in").waitFor();
  for (const name of ["start", "index"]) {
    const find = await lose(page, name);
    await page.reload();
    await page.getByText("Application Loading Error").waitFor();
    await find();
    await button(page, "Retry").click();
    await button(page, "Log in").waitFor();
  }
});

test("a browser that is too old is told at the start", async () => {
  const { page } = await openApp();
  await page.addInitScript(() => {
    Reflect.deleteProperty(Array.prototype, "toSorted");
    Reflect.deleteProperty(Array.prototype, "with");
  });
  await page.reload();
  await notice(page).getByText("This browser is too old").waitFor();
  await button(page, "Retry").waitFor();
});

test("the login stands without the texts behind it, and waits for them", async () => {
  const { page, simulator, errors } = await openApp({ address: "#about" });
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  const find = await lose(page, "translations");
  await page.evaluate(() => {
    location.hash = "#login";
  });
  await page.reload();
  await button(page, "Log in").tap();
  await page.getByRole("alert").getByText("Password is missing").waitFor();
  await button(page, "Forgot Password").tap();
  await page.getByText("Enter your email address and tap Forgot Password again.").waitFor();
  await button(page, "OK").tap();
  await logIn(page);
  await page.getByRole("alertdialog", { name: "No connection" }).waitFor();
  await button(page, "OK").tap();
  expect(simulator.requests).toEqual([]);

  await find();
  await button(page, "Log in").tap();
  await title(page).getByText("Home", { exact: true }).waitFor();
  expect(errors).toEqual([]);
});

test("a login goes on when the house's file comes after all", async () => {
  const { page } = await openApp({ address: "#about" });
  const find = await lose(page, "house");
  await page.getByRole("link", { name: "Licenses" }).waitFor();
  await page.evaluate(() => {
    location.hash = "#login";
  });
  await logIn(page);
  await notice(page).waitFor();
  await button(page, "Cancel").click();
  await notice(page).getByText("house-").waitFor();
  await find();
  await button(page, "Retry").click();
  await title(page).getByText("Home", { exact: true }).waitFor();
  expect(await page.getByRole("alertdialog").count()).toBe(0);
});

test("an unknown address leads home, or to the login", async () => {
  const visitor = await openApp({ address: "#nowhere/at/all" });
  await button(visitor.page, "Log in").waitFor();
  const { page, errors } = await openApp({ loggedIn: true, address: "#nowhere" });
  await title(page).getByText("Home", { exact: true }).waitFor();
  await page.evaluate(() => {
    location.hash = "#settings";
  });
  await title(page).getByText("Settings").waitFor();
  await page.evaluate(() => {
    location.hash = "#settings/of/yesteryear";
  });
  await title(page).getByText("Home", { exact: true }).waitFor();
  expect(errors).toEqual([]);
});
