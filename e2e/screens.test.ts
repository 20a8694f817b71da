import { mkdir } from "node:fs/promises";
import axe, { type RunOptions } from "axe-core";
import type { Page } from "playwright-core";
import { afterAll, expect, test } from "vitest";
import { closeApps, closeBrowser, openApp } from "./support/app";
import { screens } from "./support/screens";

afterAll(closeApps);
afterAll(closeBrowser);

/** `npm run screens` names a folder for the pictures. */
const folder = process.env.SCREENS;

async function settle(page: Page): Promise<void> {
  await page.waitForTimeout(200);
  await page.evaluate(() => document.fonts.ready);
}

/** What keeps somebody from reading or reaching a thing on the page. */
async function findBarriers(page: Page, options: RunOptions): Promise<string[]> {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(
    (given) => (window as unknown as { axe: typeof axe }).axe.run(given),
    options,
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, failureSummary }) => `${id}: ${target} ${failureSummary}`),
  );
}

/** Whatever is wider than its screen can't be reached there. */
function findWideScreens(page: Page): Promise<string[]> {
  return page.evaluate(() =>
    [...document.querySelectorAll(".js-content > *, .screen")]
      .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
      .map(({ className, scrollWidth }) => `${className} is ${scrollWidth} px wide`),
  );
}

/** In the dark only the colours are others. */
const checks: Record<"light" | "dark", RunOptions> = {
  light: {},
  dark: { runOnly: ["color-contrast"] },
};

test.concurrent.each(screens)("$name can be used by everybody", async ({ name, open, show }) => {
  // Without movements a screen is soon what it will be.
  const context = { reducedMotion: "reduce", ...open?.context } as const;
  const app = await openApp({ ...open, context });
  await show?.(app);
  for (const colorScheme of ["light", "dark"] as const) {
    await app.page.emulateMedia({ colorScheme });
    await settle(app.page);
    if (folder) {
      await mkdir(folder, { recursive: true });
      await app.page.screenshot({ path: `${folder}/${name}-${colorScheme}.png` });
    }
    expect(await findBarriers(app.page, checks[colorScheme])).toEqual([]);
    expect(await findWideScreens(app.page)).toEqual([]);
  }
  expect(app.errors).toEqual([]);
  expect(app.simulator.complaints).toEqual([]);
  await app.page.close();
});
