/*
 * Checks the home screen in a browser: arming, disarming, alarms, the tutorial and the layout on
 * small phones. The tests change the simulated house directly, wait until the app's polls bring
 * the change to the page, then compare headings and dialogs with the requests sent and the state
 * of the hub. Where timing matters, they hold answers, pause the pretended phone or freeze
 * animations instead of relying on the speed of the machine. Several tests end by expecting no
 * complaints from the simulator and no errors from the page.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { addRepeater } from "../simulator/devices";
import { accounts } from "../simulator/world";
import {
  closeApps,
  closeBrowser,
  enterPin,
  holdAnswer,
  logIn,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const state = (page: Page, name: string | RegExp) =>
  page.getByRole("heading", { level: 2, name }).waitFor();

test('"Arm Away" shows a countdown, during which "Cancel" keeps the house disarmed', async () => {
  const app = await openApp({ loggedIn: true });
  const { page, simulator, errors } = app;
  await state(page, "Disarmed");
  // The countdown has to last until "Cancel" is tapped.
  const exitDelay = simulator.house().hub.configurations.find(({ type }) => type === 1);
  // Changes the simulator's own object, so the next poll can deliver the new value. The fallback
  // to an empty object satisfies the type checker, as find() may return undefined. The app must
  // have seen the value before "Arm Away" is tapped, hence nextPoll.
  Object.assign(exitDelay ?? {}, { value: 600 });
  await nextPoll(app);
  await tap(page, "Arm Away");
  const secondsLeft = async () =>
    Number.parseInt((await page.getByRole("timer").textContent()) ?? "", 10);
  // An empty timer gives NaN, which fails both comparisons below instead of passing as 0.
  const atFirst = await secondsLeft();
  expect(atFirst).toBeGreaterThan(500);
  expect(atFirst).toBeLessThanOrEqual(600);
  await expect.poll(secondsLeft).toBeLessThan(atFirst);
  // toMatchObject also compares the length of an array, so this proves that exactly one request
  // was sent, and that it wasn't forced.
  expect(simulator.sent("Arm")).toMatchObject([{ partition: 0, isForced: 0 }]);
  // Waits for "attached" because this is about the presence of the inert element in the header,
  // whether or not it is visible. After "Cancel" it has to be gone again.
  await page.locator("#main-header [inert]").waitFor({ state: "attached" });

  await tap(page, "Cancel");
  await state(page, "Disarmed");
  await page.locator("#main-header [inert]").waitFor({ state: "detached" });
  expect(simulator.house().hub.state.ArmType).toBe(3);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('"Arm Away" with an open door names the door, and arms only after "Force Arm"', async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  const house = simulator.house();
  house.open("Front door");
  const armAway = page.getByRole("button", { name: "Arm Away" });
  await armAway.press("Enter");
  const dialog = page.getByRole("alertdialog");
  await dialog.waitFor();
  await page.keyboard.press("Escape");
  // Closing the dialog must give the focus back to the button that opened it. The next Enter goes
  // to whatever has the focus, so the second attempt depends on this.
  await expect.poll(() => armAway.evaluate((el) => el === document.activeElement)).toBe(true);
  // The app drops a request that repeats the last one too soon.
  await page.waitForTimeout(50);
  await page.keyboard.press("Enter");
  const door = dialog.getByRole("listitem").filter({ hasText: "Front door" });
  await door.getByRole("img", { name: "Open" }).waitFor();
  expect(house.hub.state.ArmType).toBe(3);
  // Waits for two more polls with the door still open: if 5 were sent before, it goes on until
  // there are 7. The dialog has to survive them and still show the door, whose icon then changes
  // after close().
  const polls = simulator.sent("getState").length;
  await expect.poll(() => simulator.sent("getState").length).toBeGreaterThan(polls + 1);
  house.close("Front door");
  await door.getByRole("img", { name: "Status OK" }).waitFor();
  await tap(page, "Force Arm");
  await page.getByRole("timer").waitFor();
  // The two unforced requests come from the two presses of Enter. The house stays disarmed until
  // the third, which carries isForced 1.
  expect(simulator.sent("Arm")).toMatchObject([
    { isForced: 0 },
    { isForced: 0 },
    { isForced: 1, partition: 0 },
  ]);
});

test('if the answer to "Arm Away" gets lost while the phone is put away, the polls after the return decide', async () => {
  const { page, simulator } = await openApp({ loggedIn: true, phone: {} });
  // Must precede the tap, so that the request is caught. Calling lose() later drops the answer.
  const lose = simulator.faults.hold("Arm", { drop: true });
  await tap(page, "Arm Away");
  await expect.poll(() => simulator.sent("Arm")).toHaveLength(1);
  // The phone is paused before the answer is dropped, so the loss falls into the time in the
  // background. After the return, the PIN is entered and the timer has to come from a poll, as no
  // answer to "Arm" ever arrived.
  await page.evaluate(() => window.pretendPhone.pause());
  lose();
  await page.evaluate(() => window.pretendPhone.resume());
  await enterPin(page);
  await page.getByRole("timer").waitFor();
  expect(await page.getByRole("alertdialog").count()).toBe(0);
});

test("programs that change the page's texts can't leave an old state of the house on show", async () => {
  const { page, errors } = await openApp({ loggedIn: true });
  await tap(page, "Night Arm");
  await state(page, "Night Arm");
  // Browsers offer no translation of the page.
  expect(await page.evaluate(() => document.body.translate)).toBe(false);
  await page.locator("meta[name=google][content=notranslate]").waitFor({ state: "attached" });
  // Reading aids don't ask.
  await page.getByRole("heading", { level: 2 }).evaluate((heading) => {
    // Takes the first text node of the heading and puts an element with the same words in its
    // place. Code that kept a reference to the old node would now write to a detached one, and the
    // heading would go on showing "Night Arm".
    const text = document.createTreeWalker(heading, NodeFilter.SHOW_TEXT).nextNode() as Text;
    const replacement = document.createElement("font");
    replacement.textContent = text.data;
    text.replaceWith(replacement);
  });
  await tap(page, "Disarm");
  // The exact match matters: a plain string also matches part of a name, so a heading with the old
  // and the new text side by side would pass.
  await page.getByRole("heading", { level: 2, name: "Disarmed", exact: true }).waitFor();
  expect(errors).toEqual([]);
});

test("a break-in shows on other screens, too, and can be dismissed on the home screen", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true });
  const house = simulator.house();
  await tap(page, "Night Arm");
  await state(page, "Night Arm");
  await page.getByRole("link", { name: "Smart Home" }).click();
  await page.waitForURL(/#zwaves$/);

  house.alarm("intrusion", "Kitchen window");
  const alert = page.getByRole("alertdialog", { name: "Alert" });
  await alert.getByText("Kitchen window").waitFor();
  await alert.getByRole("button", { name: "View" }).click();
  await state(page, "Intrusion");
  // The computed size is a string such as "24px", from which parseFloat takes 24.
  const sizeOf = (text: string | RegExp) =>
    page
      .getByText(text)
      .first()
      .evaluate((el) => Number.parseFloat(getComputedStyle(el).fontSize));
  // Compares the sizes in pairs: what happened must be larger than where, and where larger than
  // the line with the time. Sizes of 32, 24 and 16 give [true, true]. Polling allows for sizes
  // that settle after the alarm has appeared.
  await expect
    .poll(async () => {
      const what = await sizeOf("Intrusion");
      const where = await sizeOf("Kitchen window");
      return [what > where, where > (await sizeOf(/ - \d+:\d+ [AP]M/))];
    })
    .toEqual([true, true]);

  await tap(page, "Call");
  const topOf = async (text: string) => (await page.getByText(text).first().boundingBox())?.y ?? 0;
  // A smaller distance from the top means higher up on the page, so the hint about the mobile has
  // to stand above the name of the alarm.
  expect(await topOf("Use the mobile for this")).toBeLessThan(await topOf("Intrusion"));
  await tap(page, "Dismiss");
  // Dismissing ends the alarm but leaves the house armed. It takes the separate "Disarm" below to
  // bring ArmType to 3.
  await state(page, "Night Arm");
  expect(simulator.sent("StopSirens")).toHaveLength(1);
  await tap(page, "Disarm");
  await state(page, "Disarmed");
  expect(house.hub.state).toMatchObject({ ArmType: 3, AlarmState: 0 });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("an alarm can be dismissed at once, even if the menu or a question was open", async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  await state(page, "Disarmed");
  await tap(page, "Menu");
  simulator.house().alarm("fire");
  await tap(page, "Dismiss");
  await state(page, "Disarmed");

  await tap(page, "Menu");
  await page.getByRole("button", { name: "Logout" }).click();
  const question = page.getByRole("alertdialog", { name: "Logout" });
  await question.waitFor();
  simulator.house().alarm("intrusion", "Kitchen window");
  await tap(page, "Dismiss");
  // The count covers the whole test: one request for the fire alarm and one for the intrusion.
  await expect.poll(() => simulator.sent("StopSirens")).toHaveLength(2);
  // The question is shown again after the alarm.
  await question.waitFor();
});

test('tapping "Disarm" many times in a row doesn\'t arm the house again', async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  simulator.house().alarm("intrusion", "Kitchen window");
  const button = page.getByRole("button", { name: "Disarm" });
  // A trial click runs the checks for a click without clicking. It waits until the button is
  // visible, stable and uncovered, so the position read next is the final one.
  await button.click({ trial: true });
  // The position is read once and reused, because the taps must go on hitting the same place after
  // other buttons have replaced "Disarm" there.
  const { x = 0, y = 0, width = 0 } = (await button.boundingBox()) ?? {};
  // New buttons take no taps for a moment, which an animation measures. It goes on by a tenth of a
  // second with each tap, however slow the machine is.
  const phone = await page.context().newCDPSession(page);
  await phone.send("Animation.enable");
  // With a rate of 0, animations stand still, and their time moves on solely through hammer().
  // Five taps therefore always amount to 500 milliseconds of animation.
  await phone.send("Animation.setPlaybackRate", { playbackRate: 0 });
  const hammer = async () => {
    await page.mouse.click(x + width / 2, y + 40, { delay: 50 });
    await page.evaluate(() => {
      for (const animation of document.getAnimations()) {
        animation.currentTime = Number(animation.currentTime) + 100;
      }
    });
  };
  const alarm = page.getByRole("heading", { level: 2, name: "Intrusion" });
  // Taps until the heading of the alarm is gone, then four more times on whatever has taken the
  // button's place. Those extra taps are the ones that could arm the house.
  while (await alarm.isVisible()) await hammer();
  for (let more = 0; more < 4; more++) await hammer();
  // Leaves time for a request caused by the last taps to show up before the lists are checked.
  await nextPoll({ page, simulator });
  // "Disarm" may be sent twice if the hub is slow.
  expect(simulator.sent("Disarm")).not.toEqual([]);
  expect(simulator.sent("Arm")).toEqual([]);
});

test("on a small phone, long names and messages on the home screen aren't cut off or covered", async () => {
  const { page, simulator } = await openApp({ context: { viewport: { width: 320, height: 568 } } });
  // The app is opened without a login, so that the long name, the service mode and the repeater
  // without main power are in place before the first state is loaded.
  const house = simulator.house();
  house.hub.name = "Grossmutterswochenendhausgemeinschaft";
  house.hub.serviceMode = { isServiceMode: true, serviceModeEndTime: null };
  const repeater = addRepeater(house.hub, "Summer house", 10_000_560);
  repeater.additionalData = JSON.stringify({ dashboardPosition: 1 });
  if (repeater.panelState) repeater.panelState.IsMainPowerConnected = false;
  await logIn(page);
  await state(page, "Disarmed");
  house.setOnline(false);
  await page.getByText("Service mode").waitFor();
  await page.getByText("Check the hub and").waitFor();

  // Tests three points near the lower edge, 4 pixels inside the box: for one from 20 to 220, x is
  // 24, 120 and 216. If another element is on top at one of them, the part is covered. A
  // scrollWidth above clientWidth means that text is cut off.
  const isWhole = (el: Element) => {
    const { left, right, bottom } = el.getBoundingClientRect();
    const isOnTop = [left + 4, (left + right) / 2, right - 4].every((x) =>
      el.contains(document.elementFromPoint(x, bottom - 4)),
    );
    return isOnTop && el.scrollWidth <= el.clientWidth;
  };
  const parts = {
    hub: page.getByRole("button", { name: house.hub.name }),
    repeater: page.getByText("Summer house"),
    advice: page.getByText("Check the hub and"),
  };
  for (const [name, part] of Object.entries(parts)) {
    // A soft expectation lets the loop go on after a failure, so one run names all the parts that
    // are cut off or covered.
    expect.soft(await part.evaluate(isWhole), name).toBe(true);
  }
});

/**
 * Returns the pairs of elements that overlap, among the parts of the tutorial and those that it
 * explains.
 */
function findCovered(): string[] {
  // The selectors are inside the function because page.evaluate sends its source to the browser,
  // where constants of this module don't exist.
  const own = ".hint, .tutorial-buttons > *";
  const home = ".js-header :is(h1 .fitted, .icon-button), .arm-figure, .arm-word, .temperature";
  // Dimmed elements are left out, as the current hint doesn't explain them and may lie over them.
  const parts = [...document.querySelectorAll(`${own}, ${home}, .arm-controls, .js-footer`)]
    .filter((el) => !el.closest("[data-dimmed]"))
    .map((el) => ({
      name: el.textContent?.trim() || el.className,
      box: el.getBoundingClientRect(),
    }));
  // Compares each part with the later ones, so a pair is reported once: A, B and C give A/B, A/C
  // and B/C. The comparisons are strict, so boxes that merely touch, one ending at 100 where the
  // other starts, don't count as overlapping.
  return parts.flatMap(({ name, box }, index) =>
    parts
      .slice(index + 1)
      .filter((other) => box.left < other.box.right && other.box.left < box.right)
      .filter((other) => box.top < other.box.bottom && other.box.top < box.bottom)
      .map((other) => `${name} / ${other.name}`),
  );
}

test.each([
  ["with large text", { width: 390, height: 844 }, "200%"],
  ["on a small phone", { width: 320, height: 568 }, "100%"],
])(
  "%s, the tutorial for a new user covers nothing that it explains",
  async (_what, viewport, size) => {
    const { page, errors } = await openApp({ context: { viewport } });
    // Sets the size before the login, so the tutorial is laid out with it from its first hint.
    // Sizes in rem follow the root element.
    await page.evaluate((fontSize) => {
      document.documentElement.style.fontSize = fontSize;
    }, size);
    await logIn(page, accounts.terms.email);
    await tap(page, "Accept License");
    for (const [hint, next] of [
      ["Tap to arm / disarm", "Next"],
      ["Tap to view open notifications", "Next"],
      ["Choose which device reports", "Got it"],
    ] as const) {
      await page.getByText(hint).waitFor();
      // An empty list is expected at each of the three hints, because every step may dim and
      // explain other parts. Waiting for the hint first keeps the check from measuring the step
      // before.
      expect(await page.evaluate(findCovered)).toEqual([]);
      await tap(page, next);
    }
    await page.getByRole("alertdialog", { name: "PIN CODE" }).waitFor();
    expect(await page.locator("[data-dimmed]").count()).toBe(0);
    expect(errors).toEqual([]);
  },
);

test("the late answer to a request doesn't take the user away from an alarm", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#users" });
  await page.getByRole("link", { name: /Pat Demo/ }).click();
  await page.getByRole("link", { name: /User level/ }).click();
  await tap(page, "master");
  // Holds the answer to "ModifyUser" so that the alarm can arrive while the request is still open,
  // as the "Loading" status confirms.
  const answer = holdAnswer({ page, simulator }, "ModifyUser");
  await tap(page, "OK");
  await page.getByRole("status", { name: "Loading" }).waitFor();
  simulator.house().alarm("intrusion", "Front door");
  await tap(page, "View");
  // Makes sure that the home screen is ready for use before the late answer is let through.
  // Otherwise the check of the address could run in the middle of the change of screen.
  await page.getByRole("button", { name: "Disarm" }).click({ trial: true });
  await answer();
  expect(new URL(page.url()).hash).toBe("#dashboard");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
