/*
 * Drives the app in a real browser to check what lies over or outside its normal screens: popups,
 * push messages, a new version of the service worker, and the page for a lost connection. Each
 * test opens an app of its own with openApp, and closeApps ends it after the test, while the
 * browser is shared until the end of the file. Elements are found by role and exact name. Where a
 * click causes a request or a page load, the wait for it starts before the click, since the event
 * could otherwise be missed.
 */
import { appendFile, cp, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { codes } from "../src/codes";
import { closeApps, closeBrowser, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const dialog = (page: Page, name: string) => page.getByRole("alertdialog", { name, exact: true });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
/**
 * Reads the text inside the page, because a DOM element can't be handed back to the test. The
 * result is trimmed so that it can be compared with a button's name.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent?.trim());

test("the Tab key doesn't leave an open popup, and the focus returns when the popup closes", async () => {
  const { page, errors } = await openApp({ address: "#login" });
  await page.getByRole("textbox", { name: "Email Address" }).fill("anna@example.com");
  await button(page, "Forgot Password").press("Enter");
  await dialog(page, "Reset Password").waitFor();
  expect(await dialog(page, "Reset Password").ariaSnapshot()).toContain("anna@example.com");

  // A set, because the focus goes round in circles: six presses visit the popup's few elements
  // more than once.
  const visited = new Set<string | undefined>();
  for (let i = 0; i < 6; i++) {
    await page.keyboard.press("Tab");
    visited.add(await focused(page));
  }
  // Length 2 means that both buttons got the focus. The next check shows that the login button
  // behind the popup never did.
  expect([...visited].filter((name) => name === "Cancel" || name === "OK")).toHaveLength(2);
  expect(visited).not.toContain("Log in");

  await page.keyboard.press("Escape");
  await dialog(page, "Reset Password").waitFor({ state: "detached" });
  expect(await focused(page)).toBe("Forgot Password");
  expect(errors).toEqual([]);
});

test("a push message appears above an open question, and shows markup as plain text", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, phone: {} });
  await button(page, "Menu").click();
  await page.getByRole("button", { name: "Logout" }).click();
  await dialog(page, "Logout").waitFor();

  const body = "<img src=x onerror=document.title='hacked'> opened the <b>door</b>";
  await page.evaluate((data) => window.pretendPhone.push({ body: data.body, data }), {
    body,
    panelId: simulator.cloud.hubs[0]?.id,
    eventCode: codes.historyEvents.UserVerification,
  });
  const message = page.getByRole("alertdialog").filter({ hasText: "opened the" });
  await message.getByText(body, { exact: true }).waitFor();
  expect(await message.locator("img, b").count()).toBe(0);
  // An element counts as unreachable if it or one of its ancestors is inert, so the question may
  // stay visible behind the message and still fail this check.
  const isReachable = () => dialog(page, "Logout").evaluate((el) => !el.closest("[inert]"));
  expect(await isReachable()).toBe(false);

  await page.keyboard.press("Escape");
  await message.waitFor({ state: "detached" });
  expect(await isReachable()).toBe(true);
  await dialog(page, "Logout").getByRole("button", { name: "Cancel" }).tap();
  await dialog(page, "Logout").waitFor({ state: "detached" });
  await page.getByRole("heading", { name: "Home", exact: true }).waitFor();
  expect(errors).toEqual([]);
});

test("the app starts without a network, and asks before it runs a new version", async () => {
  const folder = await mkdtemp(join(tmpdir(), "app-"));
  await cp("dist", folder, { recursive: true });
  const { page, server, errors } = await openApp({
    address: "#login",
    folder,
    context: { serviceWorkers: "allow" },
  });
  // Resolves once a service worker is active. It is turned into true because the registration
  // object itself can't be passed out of the page.
  const isKept = () => page.evaluate(() => navigator.serviceWorker.ready.then(() => true));
  expect(await isKept()).toBe(true);

  const worker = join(folder, "service_worker.js");
  // "$&" puts the matched text back, so a version "7" becomes "new-7". The changed file is what
  // makes the browser take the worker for a new one at the reload.
  await writeFile(worker, (await readFile(worker, "utf8")).replace('"version":"', "$&new-"));
  // Gives the new copy a value that the old one lacks, which the last step uses to tell them
  // apart.
  await appendFile(join(folder, "app/properties.js"), 'appProperties.callNumber = "112";\n');
  await page.reload();
  await dialog(page, "App Update").waitFor();
  await page.waitForLoadState("networkidle");
  // A mark on the window object survives as long as the document does, so its absence later proves
  // that a new page was loaded.
  await page.evaluate(() => Object.assign(window, { isOldPage: true }));
  await Promise.all([page.waitForEvent("load"), button(page, "OK").click()]);
  await button(page, "Log in").waitFor();
  expect(await page.evaluate(() => "isOldPage" in window)).toBe(false);
  expect(await dialog(page, "App Update").count()).toBe(0);

  // With the server gone, the reload can only succeed from what the worker has stored, and "112"
  // shows that this is the new version.
  await server.close();
  await page.reload();
  await button(page, "Log in").waitFor();
  expect(await page.evaluate(() => appProperties?.callNumber)).toBe("112");
  expect(errors).toEqual([]);
  await rm(folder, { recursive: true });
});

const lost = "connection_lost.html";
const assets = "https://assets.lumivar.example";

test('on the page for a lost connection, "Retry" opens the address that the build\'s settings name', async () => {
  const { page, server } = await openApp({ address: lost });
  const version = { versionNativeContainer: "5.2.40" };
  const app = "5.2.40/app/index.html";
  for (const [settings, address] of [
    [{}, server.url + app],
    [{ enableChangeDns: "true", enableInAppAssets: false }, `${assets}/Zol/${app}`],
    [
      { enableChangeDns: true, changeDnsServerUrl: `${assets}/dns/`, versionChangeDns: "" },
      `${assets}/dns/index.html?assetsFolderVersion=5.2.40`,
    ],
  ] as const) {
    // Playwright asks the newest matching route first, so the settings of this round win over
    // those of the rounds before.
    await page.route("**/properties.js", async (route) => {
      const body = await (await route.fetch()).text();
      const change = `Object.assign(window.properties, ${JSON.stringify({ ...version, ...settings })});`;
      await route.fulfill({ contentType: "text/javascript", body: body + change });
    });
    await page.reload();
    // The target needn't exist: the request is aborted, and the test only checks that it was made.
    await page.route(address, (route) => route.abort());
    const request = page.waitForRequest(address);
    await button(page, "Retry").click();
    await request;
  }
});

test('on the page for a lost connection, "Retry" opens the app once the server answers', async () => {
  const { page } = await openApp({ address: lost });
  await page.getByRole("alert").getByText("Connection lost").waitFor();
  const startPage = "**/app/index.html";
  await page.route(startPage, (route) => route.abort());
  // Waits for the failure itself, so that the second tap on "Retry" is a new attempt and not part
  // of the first.
  await Promise.all([page.waitForEvent("requestfailed"), button(page, "Retry").click()]);
  await page.unroute(startPage);
  await button(page, "Retry").click();
  await button(page, "Log in").waitFor();
});
