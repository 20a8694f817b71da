import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

test("a visitor who isn't logged in lands on the login, whatever the address", async () => {
  for (const address of ["", "#dashboard", "#settings", "#logout"]) {
    const { page, errors } = await openApp({ address });
    await page.waitForURL(/#login$/);
    expect(errors).toEqual([]);
  }
});
