import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { subjects } from "../src/modules/main/addresses";
import { type App, closeApps, closeBrowser, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/** Values for the parameters that don't accept just any value. */
const values: Record<string, string> = { section: "devices", type: "c4" };

const address = (pattern: string) =>
  pattern.replace(/[()]/g, "").replace(/:(\w+)/g, (_all, name) => values[name] ?? "1");

/** Opens an address, and waits for its screen or for a redirect. */
async function goAndWait(page: Page, fragment: string): Promise<void> {
  // The previous address may have redirected to this one.
  if (new URL(page.url()).hash === `#${fragment}`) return;
  await page.evaluate((hash) => {
    const screens = document.querySelectorAll(".js-content > *, .views-container > *");
    for (const el of screens) if (!el.matches(".page-wrapper")) el.id = "old";
    location.hash = hash;
  }, fragment);
  const fresh = page
    .locator(".js-content > :not(#old, .trans), .views-container > :not(#old, .page-wrapper)")
    .filter({ hasText: /\S/ });
  // An id that doesn't exist leads to the list.
  await Promise.any([fresh.waitFor(), page.waitForURL(({ hash }) => hash !== `#${fragment}`)]);
}

test("every address of the app opens a screen", async () => {
  const app: App = await openApp({ loggedIn: true, context: { reducedMotion: "reduce" } });
  await app.page.waitForURL(/#dashboard$/);
  await app.page.locator(".js-content > *").waitFor();
  for (const pattern of subjects.flatMap(Object.keys)) {
    if (pattern === "dashboard") continue;
    await goAndWait(app.page, address(pattern)).catch((error) => {
      throw new Error(`#${address(pattern)} shows nothing new: ${error}`);
    });
  }
  expect(app.errors).toEqual([]);
});
