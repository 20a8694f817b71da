import { setTimeout as wait } from "node:timers/promises";
import type { Locator, Page } from "playwright-core";

declare global {
  interface Window {
    /** False after a tap or a key that the app has kept from everything on the page. */
    isTapTaken?: boolean;
  }
}

function watchTaps(): void {
  const note = (isTaken: boolean) => () => {
    window.isTapTaken = isTaken;
  };
  for (const event of ["pointerdown", "keydown"]) {
    window.addEventListener(event, note(false), true);
    document.addEventListener(event, note(true), true);
  }
}

async function isTapTaken(): Promise<boolean | undefined> {
  // A page hears of a finger with its next frame. One that lies behind another draws none.
  await new Promise((resolve) => {
    requestAnimationFrame(resolve);
    setTimeout(resolve, 50);
  });
  return window.isTapTaken;
}

let isPatient = false;

/**
 * The app takes no second tap on what the first has only just brought. People look before they tap;
 * a test is quicker, and taps again. Call it before the page loads.
 */
export async function tapLikePeople(page: Page): Promise<void> {
  await page.context().addInitScript(watchTaps);
  if (isPatient) return;
  isPatient = true;
  const locator = Object.getPrototypeOf(page.locator("html")) as Locator;
  for (const name of ["click", "tap", "press"] as const) {
    const act = locator[name] as (...options: unknown[]) => Promise<void>;
    locator[name] = async function again(this: Locator, ...options: unknown[]) {
      await act.apply(this, options);
      if (Object(options[0]).trial) return;
      // A page that has gone took it.
      const isTaken = await this.page()
        .evaluate(isTapTaken)
        .catch(() => true);
      if (isTaken !== false) return;
      await wait(500);
      await again.apply(this, options);
    };
  }
}
