import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { type App, closeApps, closeBrowser, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

async function openList(): Promise<App> {
  const app = await openApp({ loggedIn: true, address: "#controls" });
  app.page.setDefaultTimeout(15_000);
  return app;
}
const row = (page: Page, name: string | RegExp) =>
  page.locator(".row").filter({ hasText: name }).last();
const tap = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).last().click();
const nameField = (page: Page) => page.getByRole("textbox", { name: "Name" });
const toggle = (page: Page, name: string) => page.getByRole("switch", { name }).click();
const says = (page: Page, words: string | RegExp) => page.getByText(words).first().waitFor();

async function openDevice({ page }: App, name: string): Promise<void> {
  await page.getByRole("link").filter({ hasText: name }).first().click();
  await nameField(page).waitFor();
}

test("a sensor's settings are saved as a whole, and stay on the page when they are refused", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await openDevice(app, "Front door");
  await nameField(page).fill("Siren");
  await nameField(page).blur();
  await says(page, "Invalid Device Name (Duplicate)");
  await tap(page, "ok");
  await row(page, "Arm modes").click();
  await toggle(page, "Night");
  await page.getByRole("button", { name: "Back" }).click();
  await row(page, "Detection Behavior").click();
  await row(page, "Allow Walk Through").click();
  await says(page, "Away, Day");
  expect(await nameField(page).inputValue()).toBe("Siren");

  await tap(page, "OK");
  await says(page, "Invalid Device Name (Duplicate)");
  await tap(page, "ok");
  expect(simulator.sent("ModifyDevice")).toEqual([]);

  await nameField(page).fill("Main door");
  simulator.faults.add({ refuse: 230 }, { on: "ModifyDevice" });
  await tap(page, "OK");
  await says(page, /need to be on the same hub/);
  await tap(page, "OK");
  await tap(page, "OK");
  await page.getByText("Main Hub").waitFor();
  expect(simulator.sent("ModifyDevice").at(-1)).toMatchObject({
    newName: "Main door",
    securityMode: 32,
    chime: true,
    partition: 2,
  });
  await row(page, "Main door").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
}, 120_000);
