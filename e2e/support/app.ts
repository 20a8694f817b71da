import { type Browser, type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { expect } from "vitest";
import { type Fault, isNamed } from "../../simulator/faults";
import type { House } from "../../simulator/house";
import { startServer } from "../../simulator/http";
import { createSimulator } from "../../simulator/simulator";
import { accounts, password } from "../../simulator/world";
import {
  type PretendPhone,
  type PretendPhoneOptions,
  pretendBars,
  pretendPhone,
} from "../../src/testing/pretend_phone";
import { showOnFailure } from "./failure";
import { lookBeforeTaps } from "./taps";

interface Options {
  /** The address to open, such as "#settings". */
  address?: string;
  /** Opens the app with the session of an earlier login. Otherwise nobody is logged in. */
  loggedIn?: boolean;
  /** Leaves it to the test to enter the PIN. */
  locked?: boolean;
  /** Opens the app in the native shell of a pretended phone, instead of a plain browser. */
  phone?: PretendPhoneOptions;
  context?: BrowserContextOptions;
  /** Opens the app in a browser that behaves as if a screen reader were running. */
  isHeard?: boolean;
  /** Where the built app is, if not in its usual place. */
  folder?: string;
}

/** The sizes of the bars on a phone with a notch, held upright and on its side. */
export const bars = {
  upright: { top: 59, bottom: 34 },
  lying: { top: 24, right: 59, bottom: 24, left: 59 },
} as const;

let browser: Promise<Browser> | undefined;
const toClose: (() => Promise<unknown>)[] = [];

const launch = (...args: string[]) =>
  chromium.launch({ executablePath: process.env.CHROMIUM, args: ["--no-sandbox", ...args] });

/** Opens the built app in a page of a phone's size, with a simulated cloud of its own. */
export async function openApp(options: Options = {}) {
  const simulator = createSimulator();
  const server = await startServer(simulator, options.folder);
  toClose.push(server.close);
  browser ??= launch();
  const heard = options.isHeard && (await launch("--force-renderer-accessibility"));
  if (heard) toClose.push(() => heard.close());
  const context = await (heard || (await browser)).newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: "en-US",
    // Otherwise each page would download the whole app for offline use.
    serviceWorkers: "block",
    ...options.context,
  });
  toClose.push(() => context.close());
  const page = await context.newPage();
  showOnFailure(page);
  const errors = collectErrors(page);
  await context.addInitScript(lookBeforeTaps);
  const { house } = simulator;
  simulator.house = (name) => announce(house(name), page);
  if (options.phone) {
    await page.addInitScript(pretendPhone, options.phone);
    await page.addInitScript(pretendBars, bars.upright);
  }
  if (options.loggedIn) await page.addInitScript(keepSession, session(simulator));
  await page.goto(server.url + (options.address ?? ""));
  if (options.loggedIn && !options.locked) await enterPin(page);
  return { page, simulator, errors, server };
}

export type App = Awaited<ReturnType<typeof openApp>>;

/** Closes what the test opened. */
export async function closeApps(): Promise<void> {
  for (const close of toClose.splice(0).reverse()) await close();
}

export async function closeBrowser(): Promise<void> {
  await (await browser)?.close();
  browser = undefined;
}

/** Goes to an address of the app, such as "#settings". */
export const goTo = (page: Page, address: string) =>
  page.evaluate((hash) => {
    location.hash = hash;
  }, address);

/**
 * Taps the button with this name, on the popup or screen in front. What lies behind is `inert`, and
 * may have such a button, too.
 */
export async function tap(page: Page, name: string | RegExp): Promise<void> {
  const button = page
    .getByRole("button", { name, exact: true })
    .and(page.locator(":not([inert] *)"));
  // The last screen may have several that fit, until the next one has loaded.
  await button.nth(1).waitFor({ state: "detached" });
  await button.tap();
}

/** Makes the app poll at once, as it does when the network is back. */
const pollNow = (page: Page) =>
  page.evaluate(() => {
    if (window.pretendPhone) window.pretendPhone.regainNetwork();
    else dispatchEvent(new Event("online"));
  });

/** Waits until the app has processed a poll with the present state of the house. */
export async function nextPoll({ page, simulator }: Pick<App, "page" | "simulator">) {
  const count = () => simulator.sent("getState").length;
  // A poll under way may be too old. The next one has been processed once a further poll begins.
  const enough = count() + 2;
  const isTakenIn = async () => {
    await pollNow(page);
    return count() >= enough;
  };
  await expect.poll(isTakenIn, { message: "the app polls" }).toBe(true);
}

/**
 * Holds back the next answer to this request. The returned function lets it go, and waits until the
 * app has processed it.
 */
export function holdAnswer(
  { page, simulator }: Pick<App, "page" | "simulator">,
  on: string,
  fault?: Fault,
) {
  const release = simulator.faults.hold(on, fault);
  return async () => {
    const answered = page.waitForResponse((response) => {
      const request = response.request();
      return isNamed(on, new URL(request.url()).pathname, request.postDataJSON() ?? {});
    });
    release();
    await (await answered).finished();
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve)));
  };
}

/**
 * Holds back the app's timers of this many milliseconds, for a test of what happens before they end.
 * The returned function ends them.
 */
export async function holdTimers(page: Page, length: number): Promise<() => Promise<void>> {
  const end = await page.evaluateHandle((length) => {
    const { setTimeout, clearTimeout } = window;
    const held = new Map<unknown, () => void>();
    const set = (run: () => void, time?: number) => {
      if (time !== length) return setTimeout(run, time);
      const id = setTimeout(() => {}, 2 ** 31 - 1);
      held.set(id, run);
      return id;
    };
    const clear = (id?: number) => {
      held.delete(id);
      clearTimeout(id);
    };
    Object.assign(window, { setTimeout: set, clearTimeout: clear });
    return () => {
      Object.assign(window, { setTimeout, clearTimeout });
      for (const run of held.values()) run();
    };
  }, length);
  return () => end.evaluate((end) => end());
}

/**
 * Makes the app poll as soon as something happens in the house, instead of at its next interval.
 */
function announce(house: House, page: Page): House {
  let isDue = false;
  return new Proxy(house, {
    get(target, key, receiver) {
      if (!isDue)
        setImmediate(() => {
          isDue = false;
          pollNow(page).catch(() => {});
        });
      isDue = true;
      return Reflect.get(target, key, receiver);
    },
  });
}

/** Enters the PIN, by default that of the simulated account. */
export async function enterPin(page: Page, pin = "1234"): Promise<void> {
  const prompt = await page.getByRole("dialog").last().elementHandle();
  await page.keyboard.type(pin);
  // Waits for this prompt only, since another dialog may open after it.
  await prompt?.waitForElementState("hidden");
}

export async function logIn(page: Page, email = accounts.demo.email): Promise<void> {
  await page.getByRole("textbox", { name: "Email Address" }).fill(email);
  await page.getByRole("textbox", { name: "Password" }).fill(password);
  await page.getByRole("button", { name: "Log in" }).click();
}

/**
 * Collects what goes wrong in the page: uncaught errors, and everything that its security policy
 * blocks. Also prints this and all other errors on the page's console, which the output of a failed
 * test then contains.
 */
function collectErrors(page: Page): string[] {
  const errors: string[] = [];
  page.on("pageerror", ({ message, stack }) => {
    errors.push(message);
    console.error(`The page: ${stack}`);
  });
  page.on("console", (message) => {
    const text = message.text();
    // Also printed, since the app ignores a tap that repeats the last one too soon.
    const isIgnored = text.includes("skipping duplicated request");
    if (message.type() === "error" || isIgnored) console.error(`The page: ${text}`);
    if (/ERROR Caught|Content Security Policy/.test(text)) errors.push(text);
  });
  return errors;
}

/**
 * Returns a session as older versions stored it, with its password. The app still accepts it when
 * it starts.
 */
function session(simulator: ReturnType<typeof createSimulator>): string {
  const [hub] = simulator.cloud.hubs;
  const record = {
    username: accounts.demo.email,
    password,
    panelId: hub?.id,
    panelName: hub?.name,
    logged: true,
  };
  return JSON.stringify({ sessionState: btoa(JSON.stringify(record)) });
}

function keepSession(entry: string): void {
  if (!localStorage.getItem("persistent:data")) localStorage.setItem("persistent:data", entry);
}

declare global {
  interface Window {
    /** Only in a page that was opened with the option `phone`. */
    pretendPhone: PretendPhone;
  }
}
