/*
 * Runs the favorites page through choosing, using, reordering and deleting, and checks the limit
 * of nine. Choices and edits stay in the app until "OK" or "Done" saves them to the simulator's
 * user storage. The tests therefore compare the names on the page with the last saved record, and
 * count the saves to show that discarded changes were never sent.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { type App, closeApps, closeBrowser, goTo, nextPoll, openApp, tap } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const section = (page: Page, name: string) => page.getByRole("radio", { name }).click();
const choose = (page: Page, name: string) => page.getByRole("switch", { name }).click();
const names = (page: Page) => page.locator(".favorite-name").allTextContents();

/**
 * Moves a favorite up by one place with the keyboard. The handle must have the focus when the key
 * arrives, hence the wait for the page transition.
 */
async function moveUp(page: Page, name: string): Promise<void> {
  const handle = page.getByRole("button", { name: `Drag ${name}` });
  await handle.waitFor();
  // The new page takes the focus once it has slid in.
  await page.locator(".trans").first().waitFor({ state: "detached" });
  await handle.press("ArrowUp");
}

/**
 * Turns the latest save into short strings such as "2 Dining table", so that position and name are
 * compared together. Before the first save it returns an empty list.
 */
const stored = ({ simulator }: App): string[] => {
  const value = String(simulator.sent("userStorage/SaveData").at(-1)?.value ?? "{}");
  const { shortcuts = [] } = JSON.parse(value);
  return shortcuts.map(
    (each: Record<string, unknown>) => `${each.shortcutPosition} ${each.shortcutName}`,
  );
};

test("favorites can be chosen, used, reordered and deleted", async () => {
  const app = await openApp({ loggedIn: true, address: "#favorites" });
  const { page, simulator, errors } = app;
  await page.getByRole("link", { name: "Add shortcut" }).click();
  await choose(page, "Good night");
  await section(page, "Control");
  await choose(page, "Dining table");
  await choose(page, "Heating");
  await section(page, "Video");
  await choose(page, "Hall camera");
  // A poll that returns the user's record mustn't undo the choices.
  const [member] = simulator.house().hub.members;
  // Changing the member's record gives the next poll something new to deliver, which could
  // overwrite choices that aren't saved yet.
  if (member) member.accessCode = "4711";
  await nextPoll(app);
  await section(page, "Control");
  expect(await page.getByRole("switch", { name: "Heating" }).isChecked()).toBe(true);
  // A second click takes Heating out again, so it is absent from the three names expected below.
  await choose(page, "Heating");
  await tap(page, "OK");
  await expect.poll(() => names(page)).toEqual(["Good night", "Dining table", "Hall camera"]);
  expect(stored(app)).toEqual(["1 Good night", "2 Dining table", "3 Hall camera"]);

  await tap(page, "Good night");
  await expect.poll(() => simulator.sent("rules/ExecuteRule")).toMatchObject([{ RuleId: 1 }]);
  await tap(page, "Dining table");
  await page.getByText("Dining table is").waitFor();
  await tap(page, "Back");
  await tap(page, "Hall camera");
  await page.waitForURL(/#camera/);
  await goTo(page, "#favorites");

  await tap(page, "EDIT");
  // Two different edits, a move and a deletion, are pending when the page is left, so both must be
  // undone.
  await moveUp(page, "Hall camera");
  await page.getByRole("button", { name: "Delete Good night" }).click();
  await tap(page, "Delete");
  // Leaving without "Done" discards these changes.
  await tap(page, "Back");
  await page.getByText("Your changes have not been saved").waitFor();
  await page.getByRole("alertdialog").getByRole("button", { name: "OK" }).click();
  await expect.poll(() => names(page)).toEqual(["Good night", "Dining table", "Hall camera"]);
  await tap(page, "EDIT");
  await moveUp(page, "Hall camera");
  await tap(page, "Done");
  // One step up swaps Hall camera with Dining table, and the saved positions are numbered anew
  // from 1.
  await expect.poll(() => stored(app)).toEqual(["1 Good night", "2 Hall camera", "3 Dining table"]);
  await tap(page, "EDIT");
  for (const name of ["Good night", "Hall camera", "Dining table"]) {
    await page.getByRole("button", { name: `Delete ${name}` }).click();
    await tap(page, "Delete");
  }
  await tap(page, "Done");
  await page.getByRole("link", { name: "Add shortcut" }).waitFor();
  await expect.poll(() => stored(app)).toEqual([]);
  // The saves are the first "OK", the "Done" after the move and the "Done" after the deletions.
  // The edit that was abandoned sent none.
  expect(simulator.sent("userStorage/SaveData")).toHaveLength(3);
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("only nine favorites can be chosen, and the app asks before unsaved choices are lost", async () => {
  const app = await openApp({ loggedIn: true, address: "#shortcuts/detail" });
  const { page, simulator, errors } = app;
  const switches = page.getByRole("switch");
  // Indexes 0 to 8 use up the nine places, and the click on index 9 brings up the message.
  for (let index = 0; index < 10; index += 1) await switches.nth(index).click();
  await page.getByText("Maximum number of shortcuts defined").waitFor();
  await tap(page, "Close");
  expect(await switches.nth(9).isChecked()).toBe(false);
  await tap(page, "Cancel");
  const question = page.getByRole("alertdialog");
  await question.getByText("Your changes have not been saved").waitFor();
  await question.getByRole("button", { name: "Cancel" }).click();
  // Cancelling the question returns to the page with the ninth choice intact. Only "OK" gives the
  // choices up.
  expect(await switches.nth(8).isChecked()).toBe(true);
  await tap(page, "Cancel");
  await question.getByRole("button", { name: "OK" }).click();
  await page.waitForURL(/#dashboard/);
  expect(simulator.sent("userStorage/SaveData")).toEqual([]);
  expect(errors).toEqual([]);
});
