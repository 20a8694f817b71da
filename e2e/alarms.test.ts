/*
 * Each test lets an alarm break into something else that the app is doing: a dialog, a logout, a
 * page that loads, a tap. The usual course is to start an action, hold back the server's reply
 * with `holdAnswer`, raise the alarm through `house`, and release the reply only when the alarm is
 * on the screen. The alarm has to keep its place, and what it closed must not come back unasked.
 * The order matters, because a reply released too early would test nothing.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts } from "../simulator/world";
import {
  type App,
  closeApps,
  closeBrowser,
  enterPin,
  goTo,
  holdAnswer,
  holdTimers,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * Without `exact`, Playwright also accepts names that merely contain the words, in upper or lower
 * case.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
/**
 * The home screen's second-level heading names the state of the house, so waiting for it also
 * shows that the app has learned of a change made through `house`.
 */
const state = (page: Page, name: string) =>
  page.getByRole("heading", { level: 2, name, exact: true }).waitFor();
const question = (page: Page, name: string) => page.getByRole("alertdialog", { name, exact: true });
const placeOf = (page: Page) => new URL(page.url()).hash;

async function startTool(page: Page): Promise<void> {
  await tap(page, "Menu");
  await tap(page, "Installation Tool");
}

test("the installation tool closes when an alarm begins or the installation mode ends", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true });
  const house = simulator.house();
  const tool = page.getByRole("dialog", { name: "Installation Tool" });
  await startTool(page);
  // This question comes only at the first start. With the box ticked, the later starts in this
  // test open the tool without it.
  await page.getByRole("checkbox").check();
  await tap(page, "OK");
  await tool.waitFor();
  house.alarm("fire");
  await tap(page, "View");
  await tap(page, "Dismiss");
  await state(page, "Disarmed");
  // The alarm is over and the home screen is back, so a tool that was only hidden would show up
  // again here.
  expect(await tool.count()).toBe(0);

  await startTool(page);
  await tool.waitFor();
  // The mode ends on the hub without any action in the app, which has to notice it and close the
  // tool by itself.
  house.hub.installation = undefined;
  await tool.waitFor({ state: "detached" });

  // The hub answers late, so that the tool would open by itself during the alarm.
  const answer = holdAnswer({ page, simulator }, "SetPanelInstallationMode");
  await startTool(page);
  // The alarm may begin only after the request has arrived. Otherwise there would be no reply on
  // its way for the alarm to overtake.
  await expect.poll(() => simulator.sent("SetPanelInstallationMode")).toHaveLength(2);
  house.alarm("panic");
  await state(page, "Panic");
  await answer();
  await tap(page, "Disarm");
  await state(page, "Disarmed");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('a question such as "Force Arm" that an alarm has closed doesn\'t open again after the alarm', async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true });
  const house = simulator.house();
  house.open("Front door");
  await tap(page, "Arm Away");
  await button(page, "Force Arm").waitFor();
  house.alarm("intrusion", "Kitchen window");
  await tap(page, "Fast response");
  await button(page, "Confirm").waitFor();
  // Somebody else disarms first.
  house.disarm();
  await state(page, "Disarmed");
  // One more poll gives the app the chance to open "Force Arm" again, which makes the count of 0
  // meaningful.
  await nextPoll({ page, simulator });
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  const answer = holdAnswer({ page, simulator }, "Arm");
  await tap(page, "Arm Away");
  // The first request was the one that led to "Force Arm". The second is held, and because the
  // door is still open, its reply would raise the same question during the fire alarm.
  await expect.poll(() => simulator.sent("Arm")).toHaveLength(2);
  house.alarm("fire");
  await button(page, "Dismiss").waitFor();
  await answer();
  await tap(page, "Dismiss");
  await state(page, "Disarmed");
  await nextPoll({ page, simulator });
  expect(await page.getByRole("alertdialog").count()).toBe(0);
  // Two requests to arm and no fast response mean that neither question was ever answered with
  // yes, not even by the alarm closing it.
  expect([simulator.sent("Arm").length, simulator.sent("FastResponse")]).toEqual([2, []]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("if the app is unlocked during an alarm, it asks about the fingerprint only after the house is disarmed", async () => {
  const finger = { "NativeBiometric.isAvailable": { isAvailable: true, biometryType: 3 } };
  const app = await openApp({ loggedIn: true, locked: true, phone: { answers: finger } });
  const { page, simulator, errors } = app;
  simulator.house().alarm("intrusion", "Kitchen window");
  // The app learns of the alarm while it is still locked, so the alarm is already known when the
  // last digit unlocks it.
  await nextPoll(app);
  for (const digit of "1234") await tap(page, digit);
  await state(page, "Intrusion");
  await nextPoll(app);
  // `count` doesn't wait, so the poll before it leaves time for a question that comes too early.
  expect(await page.getByRole("alertdialog").count()).toBe(0);
  await tap(page, "Disarm");
  await state(page, "Disarmed");
  // The question about the fingerprint was only postponed.
  await page.getByRole("alertdialog", { name: /Fingerprint/ }).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

/**
 * The button that confirms is the last one in the question. Both ways to log out end here.
 */
const confirmLogout = (page: Page) => question(page, "Logout").getByRole("button").last().click();

/**
 * The keys are the values of `way` in the table below. Because of `as const` there, TypeScript
 * accepts them as an index.
 */
const leaveBy = {
  Logout: async (page: Page) => {
    await tap(page, "Menu");
    await page.getByRole("button", { name: "Logout" }).click();
    await confirmLogout(page);
  },
  "Add new place": async (page: Page) => {
    await page.getByRole("button", { name: "Add new place" }).click();
    await confirmLogout(page);
  },
};

test.each([
  ["a logout from the history while the server's reply is late", "Logout", "#history", "late"],
  [
    "a logout from the home screen while the server's reply is late",
    "Logout",
    "#dashboard",
    "late",
  ],
  [
    'the logout by "Add new place" while the server\'s reply is late',
    "Add new place",
    "#settings/places",
    "late",
  ],
  [
    'the logout by "Add new place" if the server\'s reply is lost',
    "Add new place",
    "#settings/places",
    "lost",
  ],
] as const)("an alarm cancels %s", async (_what, way, address, reply) => {
  const { page, simulator } = await openApp({ loggedIn: true, phone: {}, address });
  const token = () => simulator.account(accounts.demo.email).pushToken;
  // The phone has to be registered for push messages first. An empty token later proves that the
  // logout has begun, and its return proves that the logout was cancelled.
  await expect.poll(token).toBe("pretended-token");
  // A screen that is still loading would close the menu.
  await page.locator(".js-content > *").first().waitFor();
  // The logout goes on when the reply comes, or at the end of its own time limit.
  const limit = await holdTimers(page, 5000);
  // With a late reply, the logout continues when the held answer is released. With a lost one, no
  // answer will come, and it continues when the held timer of 5000 milliseconds is let go.
  const goOn = reply === "late" ? holdAnswer({ page, simulator }, "SetPushToken") : limit;
  // Only the reply is dropped. The request still takes effect, as the empty token below shows.
  if (reply === "lost") simulator.faults.add({ drop: true }, { on: "SetPushToken" });
  await leaveBy[way](page);
  await expect.poll(token).toBe("");
  simulator.house().alarm("intrusion", "Kitchen window");
  // On the home screen the alarm's own buttons appear at once. From another page, "View" leads
  // there first.
  await button(page, address === "#dashboard" ? "Disarm" : "View").waitFor();
  await goOn();
  if (address !== "#dashboard") await tap(page, "View");
  await state(page, "Intrusion");
  // The logout had already removed the token. Unless it is registered again, the phone would get
  // no push messages although the user is still logged in.
  await expect.poll(token).toBe("pretended-token");
  expect(placeOf(page)).toBe("#dashboard");
  await tap(page, "Disarm");
  await state(page, "Disarmed");
  await leaveBy.Logout(page);
  await button(page, "Log in").waitFor();
  expect([token(), simulator.complaints]).toEqual(["", []]);
});

/**
 * Waits until the controls for arming change. Resolves to the buttons that take a tap right then:
 * on the left, in the middle and on the right.
 */
const findNextButtons = (page: Page) =>
  page.evaluate(() => {
    // The names before the change are read in the same call that watches for the change, so no
    // frame is missed between the two.
    const controls = document.querySelector(".arm-controls") as Element;
    const namesOf = () => controls.textContent?.replace(/\s+/g, "");
    const before = namesOf();
    return new Promise<(string | undefined)[]>((resolve) => {
      const look = () => {
        if (namesOf() === before) return requestAnimationFrame(look);
        const { left, width, top, height } = controls.getBoundingClientRect();
        // The points lie at half the height, at 15, 50 and 85 percent of the width. With a left
        // edge of 10 and a width of 300 they are at 55, 160 and 265. `elementFromPoint` finds what
        // a finger would hit, which may be a part of a button, hence `closest`.
        const touched = [0.15, 0.5, 0.85].map((part) =>
          document.elementFromPoint(left + width * part, top + height / 2)?.closest("button"),
        );
        resolve(touched.map((el) => el?.textContent?.trim()));
      };
      look();
    });
  });

test('when the home screen\'s buttons change, quick taps work only on a "Disarm" that stays in its place', async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  const house = simulator.house();
  await state(page, "Disarmed");
  // The watch starts before the change and isn't awaited until after it. In the other order, the
  // new buttons could be taken for the old ones, and the promise would wait for yet another
  // change.
  const after = async (change: () => unknown) => {
    const buttons = findNextButtons(page);
    await change();
    return buttons;
  };
  const nothing = [undefined, undefined, undefined];
  const middle = [undefined, "Disarm", undefined];
  expect(await after(() => house.alarm("fire"))).toEqual(nothing);
  expect(await after(() => house.disarm())).toEqual(nothing);
  expect(await after(() => house.arm(2))).toEqual(nothing);
  // "Disarm" is in the middle both before and after this change, so a tap there means the same and
  // may count at once. The sides change and take no tap yet.
  expect(await after(() => house.alarm("intrusion", "Kitchen window"))).toEqual(middle);
  expect(await after(() => simulator.handle("Commands/invokeAPI", stopSirens(simulator)))).toEqual(
    middle,
  );

  // A tap still counts if an alarm begins while the button is held.
  const {
    x = 0,
    y = 0,
    width = 0,
    height = 0,
  } = (await button(page, "Disarm").boundingBox()) ?? {};
  // The button is pressed and released by hand, because a normal click would leave no time for the
  // alarm between the two.
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  house.alarm("intrusion", "Kitchen window");
  await state(page, "Intrusion");
  await page.mouse.up();
  await state(page, "Disarmed");
  expect(simulator.sent("Disarm")).toHaveLength(1);
});

/**
 * Builds the request that another phone would send to stop the sirens, with the login and the
 * panel from the app's own latest poll. So the app must have polled before.
 */
const stopSirens = ({ sent }: App["simulator"]) => {
  const { username: email, password, panelId } = sent("getState").at(-1) ?? {};
  return { methodToInvoke: "StopSirens", email, password, panelId, phoneType: "0" };
};

test('after a pause of the app, the home screen offers "Disarm" before the first poll has returned', async () => {
  const app = await openApp({ loggedIn: true, phone: {}, address: "#controls" });
  const { page, simulator } = app;
  simulator.house().alarm("intrusion", "Kitchen window");
  await tap(page, "View");
  await state(page, "Intrusion");
  await goTo(page, "#controls");
  await page.getByText("Garden lights").waitFor();
  // From here on no poll gets a reply, so after the pause the home screen has only the state that
  // was known before.
  simulator.faults.add({ drop: true }, { on: "getState", times: 99 });
  await page.evaluate(() => {
    window.pretendPhone.pause();
    window.pretendPhone.resume();
  });
  await enterPin(page);
  await goTo(page, "#dashboard");
  await tap(page, "Disarm");
  await expect.poll(() => simulator.sent("Disarm")).toHaveLength(1);
});

test('"Call" stays in its place if the hub goes offline during an alarm, and calls the number in the settings', async () => {
  const { page, simulator } = await openApp({ loggedIn: true, phone: {} });
  const house = simulator.house();
  house.remove("Garage");
  house.alarm("intrusion", "Kitchen window");
  // Waits until the button no longer moves.
  await button(page, "Call").scrollIntoViewIfNeeded();
  // The place is measured while "Disarm" is still there and compared after it is gone, when the
  // other buttons could move up.
  const place = await button(page, "Call").boundingBox();
  house.setOnline(false);
  await button(page, "Disarm").waitFor({ state: "detached" });
  expect(await button(page, "Call").boundingBox()).toEqual(place);

  // The number changes after the button has been drawn, so the app has to look it up at the tap.
  await page.evaluate(() => Object.assign(appProperties ?? {}, { callNumber: "112" }));
  await tap(page, "Call");
  const called = () =>
    page.evaluate(() =>
      window.pretendPhone.calls
        .filter(({ call }) => call === "CallNumber.call")
        .map(({ options }) => options.number),
    );
  await expect.poll(called, { message: "the numbers called" }).toEqual(["112"]);
});

test('while the next screen loads in an alarm, no spinner covers "Disarm", but then that screen has its own', async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#rules" });
  await page.getByRole("link", { name: /^Late visitor/ }).click();
  await tap(page, "EDIT");
  await page.getByRole("textbox").fill("Late guest");
  const save = holdAnswer({ page, simulator }, "ModifyRule");
  await tap(page, "Done");
  await tap(page, "OK");
  simulator.house().alarm("intrusion", "Kitchen window");
  await tap(page, "View");
  await state(page, "Intrusion");
  // Nobody may edit the rule until it is saved.
  await page.goBack();
  await page.getByRole("heading", { name: "Triggers" }).waitFor();
  // The count below is taken at once, so the home screen has to be gone before it.
  await page.locator(".js-content .home").waitFor({ state: "detached" });
  expect(await page.locator(".js-main-container > .wait").count()).toBe(1);
  await save();
  await page.getByRole("link", { name: "Intrusion" }).click();

  const load = holdAnswer({ page, simulator }, "GetEventsHistory");
  await tap(page, "Menu");
  await page.getByRole("link", { name: "History" }).click();
  await expect.poll(() => simulator.sent("GetEventsHistory")).toHaveLength(1);
  // Playwright taps a button only when nothing covers it. The history's reply is held until the
  // request to disarm has arrived, so a spinner over the button would make this step time out.
  await tap(page, "Disarm");
  await expect.poll(() => simulator.sent("Disarm")).toHaveLength(1);
  await load();
  await page.getByRole("heading", { level: 1, name: "History" }).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the home screen shows a sample extender only while the tutorial about extenders is open", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#controls/add" });
  const house = simulator.house();
  await tap(page, "Extender");
  await page.getByRole("link", { name: "Skip" }).click();
  await page.getByRole("textbox").fill("REPEAT01");
  await page.getByRole("textbox").press("Enter");
  await tap(page, "OK");
  const sample = page.getByText("Extender-1");
  await page.getByText("Your extender appears").waitFor();
  await sample.waitFor();
  house.alarm("fire");
  await tap(page, "Dismiss");
  await state(page, "Disarmed");
  // The alarm has closed the tutorial, and its sample must not stay behind among the real devices.
  expect(await sample.count()).toBe(0);

  // The tour wasn't finished, so it is shown again.
  await page.getByRole("link", { name: "Favorites" }).click();
  await page.getByRole("link", { name: "Close" }).click();
  await sample.waitFor();
  await tap(page, "Got it");
  await sample.waitFor({ state: "detached" });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
