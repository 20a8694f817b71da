/*
 * Checks that tapping on quickly has no effect on what a tap has just brought under the finger.
 * Each table case gives a route of taps and the request that its final tap sends. The test walks
 * the route, fires touches timed from the last real tap, expects no request, then waits, taps once
 * more and expects exactly one. noteTaps has to be installed in the page before those taps,
 * because goOnTapping reads the time it leaves on window.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, test } from "vitest";
import { closeApps, closeBrowser, goTo, openApp } from "./support/app";

afterAll(closeApps);
afterAll(closeBrowser);

type Role = "button" | "link" | "radio" | "slider" | "switch";
/**
 * Returns a function, so the table can name elements before a page exists. A string has to match
 * the whole name, so "Delete" doesn't find "Delete Good night".
 */
const find = (role: Role, name?: string | RegExp) => (page: Page) =>
  page.getByRole(role, { name, exact: true }).first();
const deleteInRow = (page: Page) =>
  page.getByRole("listitem").getByRole("button", { name: "Delete", exact: true });

declare global {
  interface Window {
    /** The time of the last tap by the phone's clock. */
    lastTap?: number;
  }
}

/**
 * Runs inside the page, so it can't use anything from this module. Listening in the capture phase
 * notes a tap before handlers on the element can stop the event.
 */
function noteTaps(): void {
  const note = ({ timeStamp }: Event) => {
    window.lastTap = performance.timeOrigin + timeStamp;
  };
  window.addEventListener("pointerdown", note, true);
}

/**
 * Taps the middle of an element twice. By the phone's clock, this happens right after the last tap,
 * however slow the page is.
 */
async function goOnTapping(el: Locator): Promise<void> {
  const lastTap = (await el.page().evaluate(() => window.lastTap)) ?? 0;
  // Something that has just opened may still be moving, and a box measured too early would put the
  // finger in the wrong place.
  await (await el.elementHandle())?.waitForElementState("stable");
  const { x = 0, y = 0, width = 0, height = 0 } = (await el.boundingBox()) ?? {};
  const finger = { x: x + width / 2, y: y + height / 2 };
  const phone = await el.page().context().newCDPSession(el.page());
  // Both delays count from the same noted tap, so the touches last from 100 to 150 ms and from 250
  // to 300 ms after it. The protocol wants seconds, hence the division by 1000.
  for (const delay of [100, 250]) {
    const touch = (type: "touchStart" | "touchEnd", touchPoints: (typeof finger)[], time: number) =>
      phone.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: time / 1000 });
    await touch("touchStart", [finger], lastTap + delay);
    await touch("touchEnd", [], lastTap + delay + 50);
  }
}

interface Case {
  address: string;
  /**
   * The elements to tap, in this order. The last one appears under the finger because of the
   * others.
   */
  taps: ((page: Page) => Locator)[];
  sends: string;
}

/**
 * Spread first in a case, so that the case can still replace the address, as the favorite does.
 */
const atHome = { address: "#zwaves", sends: "ExecuteActions" };
const [lock, unlock] = [find("button", /^Front door lock/), find("button", "Unlock")];

// The callback takes expect from the test context, since concurrent tests can't share the global
// one reliably.
test.concurrent.for<[opens: string, Case]>([
  [
    "the controls of a garage door",
    {
      ...atHome,
      taps: [find("button", /^GARAGE DOOR/), find("button", "Open")],
    },
  ],
  ["the controls of a lock", { ...atHome, taps: [lock, unlock] }],
  [
    "the controls of the heating",
    { ...atHome, taps: [find("button", /^Heating/), find("switch")] },
  ],
  [
    "the controls of a dimmer",
    { ...atHome, taps: [find("button", /^Dining table/), find("slider")] },
  ],
  ["the controls of a power strip", { ...atHome, taps: [find("button", /^Desk/), find("switch")] }],
  [
    "the controls of a favorite",
    {
      ...atHome,
      address: "#shortcuts/detail",
      taps: [
        find("radio", "Control"),
        find("switch", /^Front door lock/),
        find("button", "OK"),
        find("link", "Favorites"),
        lock,
        unlock,
      ],
    },
  ],
  [
    "the page of a rule",
    {
      address: "#rules",
      taps: [find("link", /^Good night/), find("button", "Test rule")],
      sends: "ExecuteRule",
    },
  ],
  [
    "the confirmation for deleting a rule",
    {
      address: "#rules",
      taps: [find("button", "Delete"), find("button", "Delete Good night"), deleteInRow],
      sends: "DeleteRule",
    },
  ],
  [
    "the question about removing an account",
    {
      address: "#controls",
      taps: [
        find("button", "Delete"),
        find("button", "Delete Town house"),
        deleteInRow,
        find("button", "Yes"),
      ],
      sends: "ExternalPartyDisconnect",
    },
  ],
  [
    "the page for deleting a user",
    {
      address: "#users",
      taps: [find("button", "Delete"), find("button", "Delete Pat Demo"), find("button", "Delete")],
      sends: "deleteUser",
    },
  ],
  [
    "the home screen during an alarm",
    {
      address: "#settings",
      taps: [find("button", "View"), find("button", "Dismiss")],
      sends: "StopSirens",
    },
  ],
])(
  "a double tap that opens %s presses nothing there",
  async ([, { address, taps, sends }], { expect }) => {
    const { page, simulator, errors } = await openApp({ loggedIn: true, address });
    const house = simulator.house();
    house.addRules();
    await page.evaluate(noteTaps);
    if (sends === "StopSirens") house.alarm("intrusion", "Kitchen window");

    // For taps A, B, C, D, next is D, last is C, and way is B, A, which the loop turns back into
    // A, B. With two taps, way is empty.
    const [next, last, ...way] = taps.map((tap) => tap(page)).reverse();
    for (const button of way.reverse()) await button.tap();
    await page.evaluate(() => {
      // Has to come between the way and the last tap. performance.now gave 1500 at 2000 ms before
      // this, but gives 2010 at 2010 ms after it, so the last tap still seems 510 ms later. The
      // touches after it get no such bonus.
      window.isHasty = true;
    });
    await last?.tap();
    if (next) await goOnTapping(next);
    // When this request is answered, all earlier ones have arrived, too.
    await page.evaluate(() => fetch("").then((reply) => reply.text()));
    expect(simulator.sent(sends)).toEqual([]);
    // By then the user has seen the button, so that a tap counts.
    await page.waitForTimeout(1000);
    // Shows that the button does work, so the empty list above can't come from a button that never
    // sends.
    await next?.tap();
    await expect.poll(() => simulator.sent(sends)).toHaveLength(1);
    expect([simulator.complaints, errors]).toEqual([[], []]);
  },
);

test.concurrent("a double tap removes only one message of the info center, and doesn't close the list of hubs that it opens", async ({
  expect,
}) => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#controlerrors" });
  const SentTime = "2026-05-04T08:00:00Z";
  for (const { offers } of simulator.house().hub.members) {
    offers.push({ Id: 4, Title: "New sirens", Body: "They are louder.", SentTime });
    offers.push({ Id: 5, Title: "More cameras", Body: "They see more.", SentTime });
  }
  await page.evaluate(noteTaps);
  const close = find("button", "Close")(page);
  await close.waitFor();
  await page.evaluate(() => {
    window.isHasty = true;
  });
  await close.tap();
  // The locator is resolved again here, so it finds whichever Close button is first after the tap
  // before.
  await goOnTapping(close);
  await page.waitForTimeout(1000);
  const removed = simulator.sent("DeletePackageOfferingNotification");
  // The array has to match in length too, so a request for message 5 would fail this.
  expect(removed).toMatchObject([{ notificationId: "4" }]);

  await goTo(page, "#dashboard");
  await page.getByRole("heading", { level: 1 }).getByRole("button", { name: "Home" }).tap();
  await goOnTapping(page.locator(".hub-switcher-strip"));
  // The list would need a moment to close.
  await page.waitForTimeout(1000);
  expect(await page.getByRole("dialog", { name: "Select Place" }).count()).toBe(1);
  expect(errors).toEqual([]);
});
