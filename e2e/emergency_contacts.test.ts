/*
 * Drives the emergency contact list in a browser against a simulated hub and checks which changes
 * reach that hub. The helpers add a contact through its form and drag a row with raw touch events.
 * The tests then compare three views of the same data: the rows on the page, the contacts stored
 * in the simulator and the requests it received. Order matters throughout, because a reordered
 * list is sent only on "Done" or when the page is left, and answers are held back so that they
 * arrive at an awkward moment.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import {
  closeApps,
  closeBrowser,
  enterPin,
  goTo,
  holdAnswer,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const contacts = (page: Page) => page.getByRole("list", { name: "Emergency Contacts" });
const rows = (page: Page) => contacts(page).locator(".row-title").allTextContents();

/**
 * Fills in the form behind the empty row at the given place and returns once the list shows the
 * saved name. The place must be the one that currently offers "Add contact". The name must be
 * exactly two words, since a third would be dropped from the form and the last wait would never
 * end.
 */
async function addContact(page: Page, place: number, name: string): Promise<void> {
  await page.getByRole("link", { name: `${place} - Add contact` }).click();
  const [first = "", last = ""] = name.split(" ");
  const entries = {
    "First Name": first,
    "Last Name": last,
    Email: `${first}@example.com`,
    "Mobile Number": "01632960001",
  };
  for (const [label, value] of Object.entries(entries)) {
    await page.getByRole("textbox", { name: label, exact: true }).fill(value);
  }
  await tap(page, "OK");
  await page.getByRole("link", { name: `${place} - ${name}` }).waitFor();
}

/** Drags a row to the top of the list with a finger. */
async function dragToTop(page: Page, handle: Locator): Promise<void> {
  // Playwright's own touchscreen can only tap, so the drag goes through the browser's debugging
  // protocol, which accepts separate start, move and end events.
  const touches = await page.context().newCDPSession(page);
  const middle = async (locator: Locator) => {
    const box = await locator.boundingBox();
    return { x: (box?.x ?? 0) + (box?.width ?? 0) / 2, y: (box?.y ?? 0) + (box?.height ?? 0) / 2 };
  };
  // Shared by the two closures below: takeHold sets it on each attempt, and send keeps the finger
  // on its x for the whole drag.
  let start = { x: 0, y: 0 };
  const send = (type: "touchStart" | "touchMove" | "touchEnd", y?: number) =>
    touches.send("Input.dispatchTouchEvent", {
      type,
      touchPoints: y === undefined ? [] : [{ x: start.x, y }],
    });
  const takeHold = async () => {
    start = await middle(handle);
    await send("touchStart", start.y);
    // The class shows that the list has accepted the hold. If it hasn't, the finger is lifted
    // again, so that the next attempt begins with a fresh touch instead of a second start.
    const isHeld = (await page.locator(".sortable-chosen").count()) > 0;
    if (!isHeld) await send("touchEnd");
    return isHeld;
  };
  await expect.poll(takeHold, { message: "the row can be dragged" }).toBe(true);
  const { y: end } = await middle(contacts(page).getByRole("listitem").first());
  // The last step goes past the middle of the first row.
  for (let step = 1; step <= 10; step += 1) {
    // Dividing by 9 makes the ninth step land on the target and the tenth overshoot it by a ninth
    // of the distance. From 300 to 120, step 9 is at 120 and step 10 at 100.
    await send("touchMove", start.y + ((end - start.y) * step) / 9);
    await page.waitForTimeout(30);
  }
  // The finger lets go only when the row has reached its new place.
  await page.locator(".list > li.is-dragged:first-child").waitFor();
  await send("touchEnd");
}

test("emergency contacts can be added and reordered, and a hub switch erases none of them", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#emergency" });
  // The list is the order in which people are called. It isn't sorted by name.
  await addContact(page, 2, "Ann Young");
  await addContact(page, 3, "Ben Abel");
  await addContact(page, 4, "Cleo Park");
  await tap(page, "EDIT");
  const handle = (name: string) => page.getByRole("button", { name: `Drag ${name}` });
  await dragToTop(page, handle("Cleo Park"));
  await expect
    .poll(() => rows(page))
    .toEqual(["1 - Cleo Park", "2 - Nell Next", "3 - Ann Young", "4 - Ben Abel"]);
  // The three requests come from the three added contacts. The drag has sent nothing yet.
  expect(simulator.sent("UpdateContacts")).toHaveLength(3);
  await tap(page, "Done");
  await expect.poll(() => simulator.sent("UpdateContacts").length).toBe(4);
  // Looks the contacts up on each call, so that polling it sees a list that has been replaced in
  // the meantime.
  const order = () => simulator.house().hub.contacts.map(({ firstName }) => firstName);
  expect(order()).toEqual(["Cleo", "Nell", "Ann", "Ben"]);

  await tap(page, "EDIT");
  await handle("Cleo Park").press("ArrowDown");
  await page.getByText("1 - Nell Next").waitFor();
  // Cottage gets only Cleo, who is still first in the stored order because the key press above
  // hasn't been saved. Home will start with Nell, so "1 - Cleo Park" further down can only come
  // from Cottage's list.
  simulator.house("Cottage").hub.contacts = simulator.house().hub.contacts.slice(0, 1);
  await page.getByRole("heading", { level: 1 }).waitFor();
  await goTo(page, "#dashboard");
  // The new order is saved even if the user leaves without "Done".
  await expect.poll(order).toEqual(["Nell", "Cleo", "Ann", "Ben"]);
  await page.getByRole("heading", { level: 1 }).getByRole("button").click();
  await page.getByText("Cottage").click();
  await page.getByRole("heading", { name: "Cottage" }).waitFor();
  await goTo(page, "#emergency");
  await page.getByText("1 - Cleo Park").waitFor();
  await goTo(page, "#dashboard");
  await page.getByText("Disarmed").first().waitFor();
  // Three additions, one "Done" and one departure without "Done" make five. Opening and leaving
  // Cottage's unchanged list adds none.
  expect(simulator.sent("UpdateContacts")).toHaveLength(5);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a new order of emergency contacts is still saved for its own hub if the user switches hubs or logs out", async () => {
  const app = await openApp({ loggedIn: true, phone: {}, address: "#emergency" });
  const { page, simulator, errors } = app;
  const names = (hub: string) => simulator.house(hub).hub.contacts.map((each) => each.firstName);
  const [nell] = simulator.house().hub.contacts;
  const lastNames = { Ann: "Young", Ben: "Abel", Cy: "Park", Di: "Moss" };
  for (const [name, people] of Object.entries({
    Home: ["Ann", "Ben"],
    Cottage: ["Cy", "Di"],
  } as const)) {
    const { hub } = simulator.house(name);
    // Each hub gets its own two people, cloned from an existing contact so that the remaining
    // fields are filled. The order counts from 1 and the panel ID is that of the hub itself.
    hub.contacts = people.map((firstName, index) => ({
      ...structuredClone(nell as NonNullable<typeof nell>),
      firstName,
      lastName: lastNames[firstName],
      order: index + 1,
      panelId: hub.id,
    }));
  }
  // The contacts were changed behind the app's back, so it must poll once before the new names can
  // be dragged.
  await nextPoll(app);
  const moveFirstDown = async (name: string) => {
    await tap(page, "EDIT");
    await page.getByRole("button", { name: new RegExp(`^Drag ${name}`) }).press("ArrowDown");
    await page.getByText(new RegExp(`2 - ${name}`)).waitFor();
  };
  const requests = () =>
    simulator.sent("UpdateContacts").map(({ userName, panelId }) => `${userName} ${panelId}`);

  await moveFirstDown("Ann");
  // The answer arrives when the app already shows the other hub, and must be ignored there.
  const refuse = holdAnswer(app, "UpdateContacts", { refuse: 162 });
  // Switches the app to Cottage through a notification while Home's new order is still unsaved.
  await page.evaluate(() => window.pretendPhone.push({ data: { panelId: 1002 } }, true));
  await page.getByRole("heading", { name: "Cottage" }).waitFor();
  await page.getByText("Disarmed").first().waitFor();
  // The request carries Home's panel ID, although the app already shows Cottage.
  expect(requests()).toEqual(["demo@example.com 1001"]);
  await goTo(page, "#emergency");
  await moveFirstDown("Cy");
  // Home's refusal is released while Cottage's list is being edited, so an alert here would belong
  // to the wrong hub.
  await refuse();
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  const fail = holdAnswer(app, "UpdateContacts", { status: 503 });
  await goTo(page, "#logout");
  await page.getByRole("textbox", { name: "Password" }).waitFor();
  await fail();
  // The second order was pending at logout, yet it went out with the user's name and Cottage's
  // panel ID.
  expect(requests()).toEqual(["demo@example.com 1001", "demo@example.com 1002"]);
  expect(await page.getByRole("alertdialog").count()).toBe(0);
  // The server refused the first change, but carried out the second although its answer was an
  // error.
  expect([names("Home"), names("Cottage")]).toEqual([
    ["Ann", "Ben"],
    ["Di", "Cy"],
  ]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a new order of emergency contacts outlasts a pause, and erases nobody who was added meanwhile", async () => {
  const app = await openApp({ loggedIn: true, phone: {}, address: "#emergency" });
  const { page, simulator, errors } = app;
  const { hub } = simulator.house();
  const [nell] = hub.contacts as [(typeof hub.contacts)[0]];
  await addContact(page, 2, "Ann Young");
  await tap(page, "EDIT");
  await page.getByRole("button", { name: "Drag Nell Next" }).press("ArrowDown");
  await page.getByText("2 - Nell Next").waitFor();
  await page.evaluate(() => window.pretendPhone.pause());
  // Dora is added on the hub while the app is paused, so the order being edited on the phone
  // doesn't include her.
  hub.contacts = [...hub.contacts, { ...nell, firstName: "Dora", order: 4 }];
  // Holding the poll's answer keeps Dora unknown to the app until the list has been left. The save
  // must therefore cope with a contact that the edited order lacks.
  const answerPoll = holdAnswer(app, "getState");
  await page.evaluate(() => window.pretendPhone.resume());
  await enterPin(page);
  await goTo(page, "#dashboard");
  await page.getByText("2 - Nell Next").waitFor({ state: "detached" });
  await answerPoll();
  const order = () => hub.contacts.map(({ firstName }) => firstName);
  // Ann and Nell keep their swapped places and Dora follows them. Sending the edited list as it
  // stood would have left only two names.
  await expect.poll(order).toEqual(["Ann", "Nell", "Dora"]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
