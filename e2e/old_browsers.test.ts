/*
 * Checks that a browser too old for the app gets a readable message instead of an empty page. Some
 * tests imitate an old WebView by deleting newer functions and, for the oldest, by disabling
 * module scripts; both take effect with the next load, so a reload has to follow. The others read
 * files from `public` and check that their syntax suits the old versions that must still
 * understand them.
 */
import { readFileSync } from "node:fs";
import type { Page } from "playwright-core";
import { transformWithOxc } from "vite";
import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const message = (page: Page) => page.getByRole("alert");

/** Returns the names of the calls that the page has made to the phone. */
const callsOf = (page: Page) =>
  page.evaluate(() => window.pretendPhone.calls.map(({ call }) => call));

/** The built-in functions that the app uses, by the first version of the WebView that has them. */
const builtIns: [since: number, owner: string, ...names: string[]][] = [
  [110, "Array.prototype", "toSorted", "toReversed", "toSpliced", "with"],
  [103, "AbortSignal", "timeout"],
  [98, "window", "structuredClone"],
  [97, "Array.prototype", "findLast", "findLastIndex"],
  [93, "Object", "hasOwn"],
  [92, "Array.prototype", "at"],
  [86, "Element.prototype", "replaceChildren"],
  [85, "String.prototype", "replaceAll"],
  [76, "Promise", "allSettled"],
  [73, "Object", "fromEntries"],
  [69, "Array.prototype", "flat", "flatMap"],
  [54, "Element.prototype", "append", "prepend", "before", "after", "replaceWith"],
];

/** Removes everything from the page's browser that this version of the WebView doesn't have. */
async function removeNewerFeatures(page: Page, version: number): Promise<void> {
  // A function stays if it came with this very version: for 92, `at` is kept, while `hasOwn` goes,
  // since 93 > 92.
  const missing = builtIns.filter(([since]) => since > version);
  // The script runs in each new document before the page's own scripts. It can't see variables of
  // this file, so the lists are passed as an argument.
  await page.addInitScript((lists) => {
    for (const [, owner, ...names] of lists) {
      const path = owner.split(".");
      // Walks from `window` along the path: "Array.prototype" leads to `Array` and then to its
      // prototype. The path "window" works as well, since `window.window` is `window`.
      const object = path.reduce((parent, name) => Reflect.get(parent, name), window as object);
      for (const name of names) Reflect.deleteProperty(object, name);
    }
  }, missing);
  if (version > 60) return;
  // Versions this old don't know modules.
  await page.route(/\/$/, async (route) => {
    const body = await (await route.fetch()).text();
    // A browser doesn't run a script whose type it doesn't know. `replace` with a string changes
    // the first match and leaves the rest of the page alone.
    await route.fulfill({ contentType: "text/html", body: body.replace('"module"', '"unknown"') });
  });
}

// 51 lacks the whole table and modules, 109 just the array functions of version 110.
test.each([51, 84, 92, 109])("WebView %s says that it is too old for the app", async (version) => {
  const { page } = await openApp({ phone: {} });
  await removeNewerFeatures(page, version);
  await page.reload();
  await message(page).getByText("Application Loading Error").waitFor();
  await message(page).getByText("This browser is too old").waitFor();
  expect(await callsOf(page)).toEqual(["SplashScreen.hide"]);
  // The wait for the load starts together with the click, as the page could otherwise have loaded
  // before anyone waits.
  await Promise.all([page.waitForEvent("load"), button(page, "Retry").click()]);
  await message(page).waitFor();
});

test('in WebView 51, "Retry" after a lost connection opens the message that the browser is too old', async () => {
  const { page, errors } = await openApp({ phone: {}, address: "connection_lost.html" });
  await removeNewerFeatures(page, 51);
  await page.reload();
  await message(page).getByText("Application Loading Error").waitFor();
  expect(await callsOf(page)).toEqual(["SplashScreen.hide"]);
  await button(page, "Retry").click();
  await message(page).getByText("This browser is too old").waitFor();
  expect(errors).toEqual([]);
});

test.each(["connection_lost.css", "app/reading.css"])(
  "WebView 111, the oldest that can run the app, can read %s",
  (name) => {
    // Nested rules with "&" and `light-dark` came after version 111, which would drop the styles
    // that use them.
    expect(readFileSync(`public/${name}`, "utf8")).not.toMatch(/&|light-dark/);
  },
);

test.each(["connection_lost.js", "properties.js", "app/properties.js", "app/start_check.js"])(
  "the first WebView of Android 7 can read %s, and so say that it is too old",
  async (name) => {
    const script = readFileSync(`public/${name}`, "utf8");
    const write = async (target: string) => (await transformWithOxc(script, name, { target })).code;
    // Equal results mean that nothing had to be rewritten for version 51. An operator such as `??`
    // would be replaced for "chrome51" but kept for "esnext".
    expect(await write("chrome51")).toBe(await write("esnext"));
    // That WebView can't read a comma after the last argument of a call. The comparison above
    // doesn't notice one, since `write` removes it.
    expect(script).not.toMatch(/,\s*\)/);
  },
);
