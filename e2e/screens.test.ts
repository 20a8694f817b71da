import axe, { type RunOptions } from "axe-core";
import type { Page } from "playwright-core";
import { afterAll, expect, test } from "vitest";
import { type Bars, pretendBars } from "../src/testing/pretend_phone";
import { type App, bars, closeApps, closeBrowser, goTo, openApp } from "./support/app";
import { findCovered, findHiddenFields } from "./support/edges";
import { showOnFailure } from "./support/failure";
import { inLanguage } from "./support/language";
import { dress } from "./support/looks";
import { findMisfits } from "./support/misfits";
import { type Screen, screens } from "./support/screens";

afterAll(closeApps);
afterAll(closeBrowser);

/**
 * `npm run screens` sets the folder for the pictures. The other variables are set by hand and say
 * how the pictures should look.
 */
const {
  SCREENS: folder,
  SCREEN_SIZE: size = "390x844",
  SCREEN_LOCALE: locale = "en-US",
  SCREEN_TEXT: textSize = "100%",
  SCREEN_ANDROID_TEXT: androidText = "100%",
  SCREEN_BARS: barSizes = "",
} = process.env;
const [width = 0, height = 0] = size.split("x").map(Number);

// Without animations a screen reaches its final state sooner.
const context = { reducedMotion: "reduce", viewport: { width, height }, locale } as const;

/** Open pages that the next screen with the same `looksAt` can use. */
const idle: Record<NonNullable<Screen["looksAt"]>, App[]> = { house: [], samples: [] };

async function open(options: Screen["open"]): Promise<App> {
  const app = await openApp({ ...options, context: { ...context, ...options?.context } });
  await app.page.evaluate((fontSize) => {
    document.documentElement.style.fontSize = fontSize;
  }, textSize);
  return locale === "en-US" ? app : { ...app, page: await inLanguage(app.page, locale) };
}

async function openScreen({ open: options, looksAt }: Screen): Promise<App> {
  if (!looksAt) return open(options);
  const app = idle[looksAt].pop() ?? (await open({ loggedIn: true, address: "#settings" }));
  showOnFailure(app.page);
  // Opens a screen outside the house first, so that nothing on the previous screen is mistaken for
  // the next one.
  await goTo(app.page, "#about");
  await app.page.locator(".screen.about").waitFor();
  await goTo(app.page, options?.address ?? "");
  return app;
}

/** Waits until the fonts are loaded and the animations have ended. */
async function settle(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const isEnding = (animation: Animation) =>
      animation.effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY;
    await document.fonts.ready;
    await nextFrame();
    await nextFrame();
    const movements = document.getAnimations().filter(isEnding);
    await Promise.allSettled(movements.map(({ finished }) => finished));
  });
}

/** Returns the accessibility problems of the page. */
async function findBarriers(page: Page, options: RunOptions): Promise<string[]> {
  if (!(await page.evaluate(() => "axe" in window))) await page.evaluate(axe.source);
  return page.evaluate(async (given) => {
    const { run } = (window as unknown as { axe: typeof axe }).axe;
    // Leaves out a toast that is fading out, since its text has too little contrast by then.
    const leaving = { exclude: [".is-leaving"] };
    const { violations } = await run(leaving, { resultTypes: ["violations"], ...given });
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary }) => `${id}: ${target} ${failureSummary}`),
    );
  }, options);
}

/** Returns the screens whose content is wider than they are: the user can't reach all of it. */
function findWideScreens(page: Page): Promise<string[]> {
  return page.evaluate(() =>
    [...document.querySelectorAll(".js-content > *, .screen")]
      .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
      .map(({ className, scrollWidth }) => `${className} is ${scrollWidth} px wide`),
  );
}

/**
 * How the page is shown while its words are checked: with large text on a small phone, where they
 * have the least room. For pictures, with the text size that was asked for.
 */
const tight = folder
  ? { androidText: Number.parseInt(androidText, 10) }
  : { size: { width: 320, height: 568 }, text: 200 };

async function takePictures(page: Page, name: string): Promise<void> {
  const [top, right, bottom, left] = barSizes.split(" ").map(Number);
  await page.evaluate(pretendBars, { top, right, bottom, left });
  for (const colorScheme of ["dark", "light"] as const) {
    await page.emulateMedia({ colorScheme });
    await settle(page);
    await page.screenshot({ path: `${name}-${colorScheme}.png` });
  }
}

/** Dark mode changes only the colours. */
const checks: Record<"light" | "dark", RunOptions> = {
  light: {},
  dark: { runOnly: ["color-contrast"] },
};

/**
 * Checks the page on a phone held upright and on its side, where bars cover its edges, and with an
 * open keyboard.
 */
async function findFaultsOnPhones(page: Page): Promise<string[]> {
  const faults: string[] = [];
  const viewport = { width, height };
  const hold = async (reach: Bars, size: typeof viewport) => {
    await page.setViewportSize(size);
    await page.evaluate(pretendBars, reach);
    await settle(page);
  };
  await hold(bars.upright, viewport);
  faults.push(...(await findCovered(page)));
  await hold(bars.lying, { width: height, height: width });
  faults.push(...(await findCovered(page)));
  const undress = await dress(page, {});
  faults.push(...(await findMisfits(page)));
  await undress();
  const [short = 0, long = 0] = [width, height].sort((one, other) => one - other);
  await hold({ top: bars.upright.top }, { width: short, height: Math.round(long * 0.6) });
  faults.push(...(await findHiddenFields(page)));
  await hold({}, viewport);
  return faults;
}

test.concurrent.each(screens)("the screen $name fits phones and is accessible", async (screen) => {
  const app = await openScreen(screen);
  await screen.show(app);
  const undress = await dress(app.page, tight);
  await settle(app.page);
  if (folder) await takePictures(app.page, `${folder}/${screen.name}`);
  expect(await findMisfits(app.page)).toEqual([]);
  expect(await findWideScreens(app.page)).toEqual([]);
  await undress();
  expect(await findFaultsOnPhones(app.page)).toEqual([]);
  for (const colorScheme of ["light", "dark"] as const) {
    await app.page.emulateMedia({ colorScheme });
    await settle(app.page);
    expect(await findBarriers(app.page, checks[colorScheme])).toEqual([]);
    expect(await findWideScreens(app.page)).toEqual([]);
  }
  expect(app.errors).toEqual([]);
  expect(app.simulator.complaints).toEqual([]);
  if (screen.looksAt) idle[screen.looksAt].push(app);
  else await app.page.close();
});
