/*
 * Checks lists with hundreds of rows in a browser: reading order, search, scrolling, drawing,
 * deleting and dragging. The app may draw the contents of rows late, so the tests look at what
 * users would notice, such as rows that jump or can't be found. Most of them start with
 * openDevices, which fills the simulated house before the list is opened and returns when the last
 * row is there and the transition has ended. Measurements of moving rows run inside the page,
 * where they can follow single frames.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { closeApps, closeBrowser, goTo, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/** Some names need several lines. */
const names = Array.from({ length: 300 }, (_, index) =>
  index % 7 === 6
    ? `Window ${index + 1} on the way from the winter garden to the old orangery`
    : `Window ${index + 1}`,
);
/**
 * Counts from 1, unlike the array: nameOf(300) is names[299]. The long names fall on 7, 14, 21 and
 * so on, so the rows 200 and 300 that the tests pick have short ones.
 */
const nameOf = (number: number) => names[number - 1] ?? "";

/**
 * The exact match keeps "Window 1" from also finding "Window 10" or "Window 100".
 */
const row = (page: Page, name: string) =>
  page.locator(".js-content li").filter({ has: page.getByText(name, { exact: true }) });
const screen = (page: Page) => page.locator(".js-content > *");
const topOf = (page: Page, name: string) =>
  row(page, name).evaluate((el) => el.getBoundingClientRect().top);

/** Opens the list of devices in a house that has only windows. */
async function openDevices(options: Parameters<typeof openApp>[0] = {}) {
  // Starts on the settings so that the devices can be replaced before the list is first shown. The
  // caller's options come last and win over these defaults.
  const app = await openApp({ loggedIn: true, address: "#settings", ...options });
  const house = app.simulator.house();
  house.hub.devices = [];
  for (const name of names) house.add("contact", name);
  await goTo(app.page, "#controls");
  await row(app.page, nameOf(300)).waitFor();
  // During the transition, the old and the new screen can both be in the page, and positions are
  // still changing.
  await app.page.locator(".trans").first().waitFor({ state: "detached" });
  return app;
}

test("a screen reader reads out every device of a large house, in order", async () => {
  const { page, errors } = await openDevices({ isHeard: true });
  const reader = await page.context().newCDPSession(page);
  // The browser returns the accessibility tree as a flat list whose nodes refer to their children
  // by id. The map allows following them from the first node downwards, which gives the order in
  // which a reader meets the links.
  const heard = async () => {
    const { nodes } = await reader.send("Accessibility.getFullAXTree");
    const parts = new Map(nodes.map((node) => [node.nodeId, node]));
    const readOut = (id: string): string[] => {
      // An id without a node yields no role and no children, so it adds nothing to the result. The
      // descent stops at a link, whose name already covers its contents.
      const { role, name, childIds = [] } = parts.get(id) ?? {};
      return role?.value === "link" ? [String(name?.value)] : childIds.flatMap(readOut);
    };
    const links = readOut(nodes[0]?.nodeId ?? "");
    return links.flatMap((name) => /Window \d+/.exec(name)?.[0] ?? []);
  };
  await expect.poll(heard).toEqual(names.map((_, index) => `Window ${index + 1}`));
  expect(errors).toEqual([]);
});

test("the browser's search finds a device far down the list", async () => {
  // On a computer with a mouse, the search selects what it has found.
  const { page } = await openDevices({ context: { hasTouch: false } });
  const found = await page.evaluate((words) => {
    const search = window as unknown as { find(words: string): boolean };
    // find() returns false if the words aren't found, and that makes the expectation fail.
    // Otherwise the row around the selection is read, to prove that the right device was hit.
    return (
      search.find(words) && getSelection()?.anchorNode?.parentElement?.closest("li")?.textContent
    );
  }, "Window 250");
  expect(found).toContain("Window 250");
});

test("a long list scrolls to its very end, and nothing jumps on the way back", async () => {
  const { page } = await openDevices();
  await screen(page).evaluate((el) => {
    el.scrollTop = el.scrollHeight;
  });
  const footer = await page
    .getByRole("contentinfo")
    .evaluate((el) => el.getBoundingClientRect().top);
  const endOfLast = () =>
    row(page, nameOf(300)).evaluate((el) => el.getBoundingClientRect().bottom);
  // Polled because rows can change their height once they are in view, which moves the end of the
  // list. The last row must finally end above the footer.
  await expect.poll(endOfLast).toBeLessThan(footer);

  const moves = await screen(page).evaluate(async (el) => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const moved: number[] = [];
    // Scrolls up in steps of 300 pixels and follows the row in the middle of the window. A row at
    // 400 should be at 700 after a step, which gives 700 - 400 - 300 = 0. If a row above it grows
    // by 20, the result is 20.
    while (el.scrollTop > 0) {
      const middle = document.elementFromPoint(200, innerHeight / 2)?.closest("li");
      const place = () => middle?.getBoundingClientRect().top ?? 0;
      const before = place();
      // The last step is shorter: with 120 pixels left, 120 is expected instead of 300.
      const distance = Math.min(300, el.scrollTop);
      el.scrollTop -= distance;
      // Two frames give the app the chance to draw the rows that came into view and the browser to
      // lay them out, so that a jump would show.
      await nextFrame();
      await nextFrame();
      if (middle) moved.push(Math.round(place() - before - distance));
    }
    return moved;
  });
  // Guards against an empty success: without enough measured steps, the check for jumps below
  // would pass on nothing. A pixel of difference is tolerated for rounding.
  expect(moves.length).toBeGreaterThan(50);
  expect(moves.filter((difference) => Math.abs(difference) > 1)).toEqual([]);
});

test("after a jump down a long list, a slow phone draws the visible rows before those above", async () => {
  const { page, simulator } = await openApp({
    loggedIn: true,
    address: "#settings",
    context: { reducedMotion: "reduce" },
  });
  const house = simulator.house();
  for (let number = 1; number <= 1000; number += 1) house.add("contact", `Window ${number}`);
  const phone = await page.context().newCDPSession(page);
  // Slows the processor down before the list is opened, so that the drawing takes long enough to
  // be observed.
  await phone.send("Emulation.setCPUThrottlingRate", { rate: 6 });
  // Everything runs in one call inside the page. Separate calls from the test would take time in
  // which the remaining rows could be drawn.
  const notYetDrawn = await page.evaluate(async () => {
    const nextTurn = () => new Promise((resolve) => setTimeout(resolve));
    const rows = () => [...document.querySelectorAll(".js-content > :last-child li")];
    const isEmpty = (row: Element) => row.childElementCount === 0;
    location.hash = "#controls";
    // Waits for the row elements, which may still be empty. The jump to the end has to happen
    // before their contents are drawn.
    while (rows().length < 1000) await nextTurn();
    const screen = document.querySelector(".js-content > :last-child");
    if (screen) screen.scrollTop = screen.scrollHeight;
    const inMiddle = () => document.elementFromPoint(200, innerHeight / 2)?.closest("li");
    // Stops at the first moment when the row in the middle has contents, then counts the empty
    // ones. If the app drew from top to bottom, hardly any would be left by then.
    for (let row = inMiddle(); !row || isEmpty(row); row = inMiddle()) await nextTurn();
    return rows().filter(isEmpty).length;
  });
  expect(notYetDrawn).toBeGreaterThan(300);
});

test('"Delete" doesn\'t scroll a long list, and deletes the device that the user chooses', async () => {
  const { page, simulator } = await openDevices();
  await row(page, nameOf(200)).scrollIntoViewIfNeeded();
  // Rows get their real height a few frames after they have come into view.
  await page.evaluate(async () => {
    for (let frame = 0; frame < 30; frame += 1) await new Promise(requestAnimationFrame);
  });
  // The position before the tap is compared with the one after it, to less than 2 pixels.
  const place = await topOf(page, nameOf(200));
  await page.getByRole("button", { name: "Delete", exact: true }).click();
  // Once "Delete" is on, the button in a row is named after the device, as in "Delete Window 200".
  // The plain "Delete" that appears in the row afterwards asks for confirmation.
  const mark = (number: number) =>
    row(page, nameOf(number)).getByRole("button", {
      name: `Delete ${nameOf(number)}`,
      exact: true,
    });
  await mark(200).waitFor();
  expect(Math.abs((await topOf(page, nameOf(200))) - place)).toBeLessThan(2);
  await mark(200).click();
  await row(page, nameOf(200)).getByRole("button", { name: "Delete", exact: true }).click();
  await row(page, nameOf(200)).waitFor({ state: "detached" });
  expect(simulator.sent("RemoveDevice")).toHaveLength(1);
  // The first and the last row must still have their buttons, so deleting one device hasn't ended
  // the mode or emptied the list.
  for (const number of [1, 300]) await mark(number).waitFor();
});

test("a favorite near the end of a long list can be dragged to another place", async () => {
  const { page, simulator } = await openApp({ loggedIn: true, address: "#favorites" });
  const { hub } = simulator.house();
  const [rule] = hub.rules;
  const favorites = Array.from({ length: 40 }, (_, index) => `Favorite ${index + 1}`);
  // Makes 40 copies of the first rule with ids from 1 to 40, which the shortcuts below refer to.
  // Without a rule to copy, the list stays empty and the wait for "Favorite 40" fails.
  hub.rules = favorites.flatMap((Name, index) => (rule ? { ...rule, Id: index + 1, Name } : []));
  const shortcuts = favorites.map((shortcutName, index) => ({
    shortcutId: index + 1,
    shortcutName,
    shortcutType: 0,
    shortcutPosition: index + 1,
    isTap: true,
  }));
  for (const { storages } of hub.members.slice(0, 1)) {
    for (const storage of storages) storage.value = JSON.stringify({ shortcuts });
  }
  await page.getByText("Favorite 40").waitFor();
  await page.getByRole("button", { name: "EDIT" }).click();
  const handle = page.getByRole("button", { name: "Drag Favorite 38" });
  await handle.scrollIntoViewIfNeeded();
  await page.locator(".trans").first().waitFor({ state: "detached" });
  // Measures again at each call, because scrolling and dragging move the rows.
  const middle = async (name: string) => {
    const { y = 0, height = 0 } = (await row(page, name).boundingBox()) ?? {};
    return y + height / 2;
  };
  const { x = 0, width = 0 } = (await handle.boundingBox()) ?? {};
  await page.mouse.move(x + width / 2, await middle("Favorite 38"));
  await page.mouse.down();
  // Ends 10 pixels above the middle of "Favorite 36", so that the dragged row belongs before it.
  // The 20 steps produce moves in between, as a finger would.
  await page.mouse.move(x + width / 2, (await middle("Favorite 36")) - 10, { steps: 20 });
  // The release has to wait until the dragged row stands directly before "Favorite 36", or it
  // could be dropped at an earlier place.
  await page.locator(".is-dragged + li").filter({ hasText: "Favorite 36" }).waitFor();
  await page.mouse.up();
  await expect
    .poll(() => page.locator(".js-content .row-title").allTextContents())
    .toEqual([
      ...favorites.slice(0, 35),
      "Favorite 38",
      "Favorite 36",
      "Favorite 37",
      "Favorite 39",
      "Favorite 40",
    ]);
});
