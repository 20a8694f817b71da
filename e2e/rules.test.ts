import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const openRules = (address = "#rules") => openApp({ loggedIn: true, address });
const tap = (page: Page, name: string | RegExp) =>
  page
    .getByRole("button", { name, exact: typeof name === "string" })
    .first()
    .click();
const follow = (page: Page, name: string | RegExp) =>
  page.getByRole("link", { name }).first().click();
const row = (page: Page, name: string) =>
  page.getByRole("listitem").filter({ has: page.getByText(name, { exact: true }) });
const shows = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const isGone = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).waitFor({ state: "detached" });

test("a rule is built, run, paused, changed and deleted", async () => {
  const { page, simulator, errors } = await openRules();
  await tap(page, "Add Smart Rule");
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Good Night");

  await tap(page, "Add trigger");
  await follow(page, "Events");
  await follow(page, /^Open\/Close$/);
  await tap(page, "Front door");
  await page.getByRole("radio", { name: "Opened" }).click();
  await tap(page, "OK");
  await tap(page, "Add trigger");
  await page.getByLabel("End date").fill("2030-01-01");
  for (const day of ["Mon", "Sun"]) await tap(page, day);
  await page.getByLabel("Start time").fill("00:00");
  await page.getByLabel("End time").fill("06:00");
  await tap(page, "OK");

  await tap(page, "Add action");
  await follow(page, /^Switch On\/Off/);
  await tap(page, "Garden lights");
  await page.getByRole("radio", { name: "ON" }).click();
  await tap(page, "OK");
  await tap(page, "Add action");
  await follow(page, "Send notification");
  await page.getByRole("textbox").fill("The door\nis open");
  await tap(page, "OK");

  await tap(page, "OK");
  await shows(page, "Another rule has the same name");
  await tap(page, "Close");
  expect(simulator.sent("AddRule")).toHaveLength(0);
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Night door");
  await tap(page, "OK");
  await row(page, "Night door").getByText("Active").waitFor();
  const garden = simulator.house().device("Garden lights");
  const door = simulator.house().device("Front door");
  expect(simulator.sent("AddRule")).toMatchObject([
    {
      Rule: {
        Name: "Night door",
        Triggers: [
          { TypeId: 3, UntilDate: "2030-01-01T06:00:00.000", DaysOfWeek: 193, Duration: 360 },
          { TypeId: 0, DevicePkId: door.PkId, Event: 0 },
        ],
        Actions: [
          { TypeId: 2, DevicePkId: garden.PkId, Actions: expect.stringContaining("255") },
          { TypeId: 5, Operation: 1, CaptionMessage: "The door is open" },
        ],
      },
    },
  ]);

  await follow(page, "Night door");
  await tap(page, "Test rule");
  await expect.poll(() => simulator.sent("ExecuteRule")).toHaveLength(1);
  await page.getByRole("switch", { name: "Night door" }).click();
  await tap(page, "OK");
  await row(page, "Night door").getByText("Inactive").waitFor();
  expect(simulator.sent("UpdateRuleStatus")).toMatchObject([{ status: 2 }]);
  expect(simulator.sent("ModifyRule")).toHaveLength(0);

  await follow(page, "Night door");
  await tap(page, "EDIT");
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Good night");
  await tap(page, "Done");
  await shows(page, "Another rule has the same name");
  await tap(page, "Close");
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Door at night");
  await tap(page, "Delete Send notification");
  await tap(page, "Delete");
  await tap(page, "Done");
  await tap(page, "OK");
  await row(page, "Door at night").getByText("Inactive").waitFor();
  expect(simulator.sent("ModifyRule")).toMatchObject([
    { Rule: { Name: "Door at night", Status: 2, Actions: [{ TypeId: 2 }] } },
  ]);

  await tap(page, "Delete");
  await tap(page, "Delete Door at night");
  await row(page, "Door at night").getByRole("button", { name: "Delete", exact: true }).click();
  await isGone(page, "Door at night");
  await tap(page, "Done");
  expect(simulator.sent("DeleteRule")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
}, 120_000);
