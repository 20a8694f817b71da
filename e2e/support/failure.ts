import { AsyncLocalStorage } from "node:async_hooks";
import { readFile } from "node:fs/promises";
import { basename } from "node:path";
import type { Page } from "playwright-core";
import type { TestContext } from "vitest";

const folder = "failures";

/** The pages of the running test, kept apart for each of several tests that run at once. */
const pages = new AsyncLocalStorage<Page[]>();

/** Adds this page to what is shown if the running test fails. */
export function showOnFailure(page: Page): void {
  pages.getStore()?.push(page);
}

export const withOwnPages = (runTest: () => Promise<void>) => pages.run([], runTest);

/**
 * Adds to a failed test's message the step that failed, what its pages showed, and where their
 * pictures are.
 */
export async function explainFailure({ task }: TestContext): Promise<void> {
  const [error] = task.result?.errors ?? [];
  if (!error) return;
  const step = await findStep(error.stack);
  if (step) error.message += `\nStep: ${step}`;
  for (const [index, page] of (pages.getStore() ?? []).entries()) {
    const name = task.name.replace(/\W+/g, "-").slice(0, 80);
    const path = `${folder}/${name}${index ? `-${index + 1}` : ""}.png`;
    const seen = await describePage(page, path).catch((reason) => `A page is gone: ${reason}`);
    error.message += `\n${seen}`;
  }
}

async function describePage(page: Page, path: string): Promise<string> {
  const timeout = 5000;
  await page.screenshot({ path, timeout });
  const text = (await page.locator("body").innerText({ timeout })).replace(/\s+/g, " ");
  const { hash } = new URL(page.url());
  return `The page at "${hash}" shows: ${text.slice(0, 400)}\nIts picture: ${path}`;
}

/** Returns the line of the test itself, not that of a helper that it calls. */
async function findStep(stack = ""): Promise<string | undefined> {
  const places = [...stack.matchAll(/(\/[^\s():]+\.test\.ts):(\d+):\d+/g)];
  const [, file, line] = places.at(-1) ?? [];
  if (!file) return undefined;
  const text = (await readFile(file, "utf8")).split("\n")[Number(line) - 1];
  return `${text?.trim()} (${basename(file)}:${line})`;
}
