/*
 * Operates simulated Z-Wave devices through the app: a lock, a garage door, a dimmer, a
 * thermostat, a colour lamp, a power strip, a smoke cannon and an infrared remote, and also
 * follows the link to IFTTT. Most tests set how the hub or its devices will respond, act on the
 * page, and then compare the screen with the commands that reached the simulator. Those commands
 * accumulate during a test, so their order and number show whether a tap or gesture sent too much.
 * An empty list is checked after a further poll wherever a late command could otherwise slip by.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { settingsForTests } from "../simulator/settings";
import type { ZwaveAction } from "../src/wire/zwave";
import {
  type App,
  closeApps,
  closeBrowser,
  goTo,
  holdTimers,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * Takes the first match, because the same words may stand in several places, and waiting on
 * several matches would be an error.
 */
const see = (page: Page, words: string | RegExp) => page.getByText(words).first().waitFor();
const goBack = (page: Page) => tap(page, "Back");

/** Returns the commands that Z-Wave devices were sent, such as "SWITCH_BINARY_SET 255". */
const commands = ({ simulator }: App) =>
  simulator
    .sent("ExecuteActions")
    .flatMap(({ actions }) =>
      (JSON.parse(String(actions)).ZwaveActions as ZwaveAction[]).map(
        ({ ActionName, ActionValues }) =>
          [ActionName, ...(ActionValues ?? []).map(({ ActionValue }) => ActionValue)].join(" "),
      ),
    );

async function openList() {
  const app = await openApp({ loggedIn: true, address: "#zwaves" });
  // Without delay between its steps, the simulated hub doesn't slow the tests down. Waiting for a
  // device's name then makes sure that the list is filled before anyone taps on it.
  app.simulator.house().hub.stepTime = 0;
  await see(app.page, "Garden lights");
  return app;
}

test("a device shows the state that it reports, and beside it the state that the user has requested", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const { hub } = simulator.house();
  await tap(page, /^Front door lock/);
  await see(page, "Locked");

  // A refusal must raise a dialog and leave the reported state as it was.
  hub.nodesMood = "refusing";
  await tap(page, "Unlock");
  await page.getByRole("alertdialog").waitFor();
  await tap(page, "OK");
  await see(page, "Locked");

  hub.nodesMood = "silent";
  // After this time, the app no longer expects the lock to react.
  await holdTimers(page, settingsForTests.doorLockToggleTimeout);
  await tap(page, "Unlock");
  // The button offers the opposite of what was last requested, so it now reads "Lock", although
  // the lock has never confirmed and is still shown as locked.
  await page.getByRole("button", { name: "Lock", exact: true }).waitFor();
  await see(page, "Locked");
  const wish = page.getByRole("status").getByText("Unlock", { exact: true });
  // The requested state must take up real room on the screen, and not merely exist in a collapsed
  // element.
  expect((await wish.boundingBox())?.width).toBeGreaterThan(20);
  await goBack(page);
  const row = page.getByRole("button", { name: /^Front door lock/ });
  await row.getByText("Locked", { exact: true }).waitFor();
  await row.getByRole("status").waitFor();
  hub.nodesMood = "willing";
  await row.tap();
  await tap(page, "Lock");
  await tap(page, "Unlock");
  await see(page, "Unlocked");
  // Only the last two commands count here, since the refused and the unanswered attempts to unlock
  // are in the list as well. Locking sends 255 and unlocking 0.
  expect(commands(app).slice(-2)).toEqual([
    "DOOR_LOCK_OPERATION_SET 255",
    "DOOR_LOCK_OPERATION_SET 0",
  ]);

  await goBack(page);
  await tap(page, /^Dining table/);
  const slider = page.getByRole("slider");
  await slider.fill("80");
  await see(page, "80%");
  // Polled because the slider shows its new value independently of when the command arrives.
  await expect.poll(() => commands(app).at(-1)).toBe("SWITCH_MULTILEVEL_SET 80 4");
  await goBack(page);
  await page.getByRole("button", { name: /^Dining table.*80%/ }).waitFor();
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("a lock no longer looks locked once the hub is offline", async () => {
  const { page, simulator, errors } = await openList();
  const row = page.getByRole("button", { name: /^Front door lock/ });
  await row.getByText("Locked", { exact: true }).waitFor();
  simulator.house().setOnline(false);
  // Nothing is reloaded here: the open list itself has to drop the outdated state once the hub is
  // gone.
  await row.getByText("Locked", { exact: true }).waitFor({ state: "detached" });
  await row.tap();
  await see(page, "Connection lost");
  expect(await page.locator(".control-state.is-active").count()).toBe(0);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

/**
 * Drags a finger over the screen, from a point by a distance. By the phone's clock, this takes a
 * fifth of a second, however slow the page is.
 */
async function drag(page: Page, from: { x: number; y: number }, by: { x?: number; y?: number }) {
  // Sends touches through the browser's own input, so that they can scroll the page. Events
  // dispatched by a script would reach listeners but never scroll.
  const phone = await page.context().newCDPSession(page);
  const start = Date.now();
  // The part runs from 0 to 1 and sets both place and time, in seconds as the protocol wants. At
  // step 3 of 15 it is 0.2: a fifth of the way, 40 ms after the start. Without a part the finger
  // is lifted, at 200 ms and with no touch points left.
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", part?: number) =>
    phone.send("Input.dispatchTouchEvent", {
      type,
      timestamp: (start + 200 * (part ?? 1)) / 1000,
      touchPoints:
        part === undefined
          ? []
          : [{ x: from.x + (by.x ?? 0) * part, y: from.y + (by.y ?? 0) * part }],
    });
  await touch("touchStart", 0);
  for (let step = 1; step <= 15; step += 1) await touch("touchMove", step / 15);
  await touch("touchEnd");
}

/**
 * Starts in the middle of a screen 390 wide. The length is positive and turned into an upward
 * movement, so 60 ends at a height of 440.
 */
const swipeUp = (page: Page, length: number) => drag(page, { x: 195, y: 500 }, { y: -length });

test("a short swipe doesn't open a garage door, and a door that may be moving takes no second command", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await tap(page, /^GARAGE DOOR/);
  await see(page, "Closed");
  // The list may still be sliding out, and would get the swipe.
  await page.getByText("Garden lights").waitFor({ state: "detached" });
  await swipeUp(page, 60);
  // On a small phone that is held on its side, the same swipe scrolls.
  await page.setViewportSize({ width: 667, height: 375 });
  // This drag is as long as the one that opens the door further down, yet it must send nothing
  // while the screen is this low.
  await drag(page, { x: 195, y: 280 }, { y: -150 });
  await page.setViewportSize({ width: 390, height: 844 });
  // Gives an unwanted command time to arrive before the list is declared empty.
  await nextPoll(app);
  expect(commands(app)).toEqual([]);

  // The door won't report anything, so the app is left with a failed answer and no news of whether
  // the door moves.
  simulator.house().hub.nodesMood = "silent";
  simulator.faults.add({ status: 500 }, { on: "ExecuteActions" });
  await swipeUp(page, 150);
  await see(page, "No Connection");
  await tap(page, "OK");
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
  // The door may have received the command, although the answer was an error.
  await tap(page, "Close");
  await see(page, "Device is busy");
  // One command in all: the swipe's. The tap on "Close" added none.
  expect(commands(app)).toEqual(['BARRIER_OPERATOR_SET {"targetValue":255}']);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a swipe that begins on a lamp's slider or a thermostat's arrow scrolls the page and changes nothing", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  // The low window makes the page taller than the screen, so that there is something to scroll.
  await page.setViewportSize({ width: 390, height: 500 });
  // Opens the device, drags upwards from just inside the element's right end, and expects the
  // element to move up by more than 20 pixels. On the slider, that starting point is far from the
  // current value, so a touch taken as input would show.
  const scrollFrom = async (name: string, el: Locator) => {
    await goTo(page, `#zwaves/${simulator.house().device(name).PkId}`);
    // Measuring while the screen is still sliding in would give a position that is outdated when
    // the finger lands.
    await (await el.elementHandle())?.waitForElementState("stable");
    const { x = 0, y = 0, width = 0 } = (await el.boundingBox()) ?? {};
    await drag(page, { x: x + width - 20, y: y + 20 }, { y: -100 });
    await expect.poll(async () => (await el.boundingBox())?.y).toBeLessThan(y - 20);
  };
  const slider = page.getByRole("slider");
  await scrollFrom("Dining table", slider);
  expect(await slider.inputValue()).toBe("40");
  const up = page.getByRole("button", { name: "Up" });
  await scrollFrom("Heating", up);
  // A single tap has to arrive at exactly 22°; had the drag counted as a tap too, the figure would
  // be higher.
  await up.tap();
  await see(page, "22°");
  await nextPoll(app);
  expect(commands(app)).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("dragging on the colour wheel changes the colour, and doesn't open the menu", async () => {
  const { page, simulator, errors } = await openList();
  await tap(page, /^Kids RGB/);
  const wheel = page.locator(".IroWheel");
  const handle = page.locator(".IroHandle");
  await wheel.waitFor();
  const menu = page.getByRole("navigation", { name: "Menu" });
  const { x = 0, y = 0, height = 0 } = (await wheel.boundingBox()) ?? {};
  const before = await handle.getAttribute("style");
  await drag(page, { x: x + 40, y: y + height / 2 }, { x: 150 });
  await expect.poll(() => handle.getAttribute("style")).not.toBe(before);
  expect(await menu.isVisible()).toBe(false);
  // The counterpart to the drag above: the same movement, begun 130 pixels above the wheel, does
  // open the menu. So it was the wheel that kept the menu shut before.
  await drag(page, { x: x + 40, y: y - 130 }, { x: 150 });
  await menu.waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a power strip's outlets are switched in the list, together or one by one", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  simulator.house().addRules();
  await tap(page, /^Desk/);
  // The first switch is for the whole strip, the second for its first outlet.
  const [all, first] = [page.getByRole("switch").nth(0), page.getByRole("switch").nth(1)];
  await all.tap();
  await expect.poll(() => first.isChecked()).toBe(true);
  // The outlet is busy until its new state is settled, so the next tap waits for that.
  await expect.poll(() => first.getAttribute("aria-busy")).toBeNull();
  await first.tap();
  await expect.poll(() => first.getAttribute("aria-busy")).toBeNull();
  // Switching off one outlet must not turn off the switch for the whole strip.
  expect([await all.isChecked(), await first.isChecked()]).toEqual([true, false]);
  expect(commands(app)).toEqual(["SWITCH_BINARY_SET 255", "SWITCH_BINARY_SET 0"]);

  // The device vanishes while its outlets are on screen, and the app has to fall back to the list.
  simulator.house().remove("Desk");
  await see(page, "Garden lights");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a smoke cannon can't be fired without an alarm", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  const attributes = [
    { name: "GENERIC_DEVICE_TYPE", value: "GENERIC_TYPE_SWITCH_BINARY" },
    { name: "SUPPORTED_CLASS", value: "COMMAND_CLASS_SWITCH_BINARY" },
    { name: "SWITCH_BINARY_Value", value: "255" },
  ];
  house.change("MIMO-4", { additionalData: JSON.stringify({ isSmokeCannon: true }) });
  house.change("MIMO-4-3", { attributes });
  // The right to use the cannon is given to every member, so the refusals below stem from the
  // missing alarm and not from a missing permission.
  for (const member of house.hub.members) member.canAccessSmokeCannon = true;
  await tap(page, /^MIMO-4/);
  await tap(page, /^MIMO-4-3.*Closed/);
  await see(page, "You can only arm the canon");
  await tap(page, "OK");
  await tap(page, "Smoke Cannon");
  await see(page, "You can only fire the cannon");
  await tap(page, "OK");

  house.alarm("intrusion", "Kitchen window");
  await page.getByRole("alertdialog").waitFor();
  await page.getByRole("alertdialog").getByRole("button").first().tap();
  await goTo(page, "#zwaves");
  await tap(page, /^MIMO-4/);
  await tap(page, /^MIMO-4-4/);
  await page.getByRole("radio", { name: "Close" }).tap();
  // The alarm ends after the choice is made but before it is confirmed. The poll lets the app
  // learn of it, and "OK" must then check the condition again instead of relying on the earlier
  // one.
  house.disarm();
  await nextPoll(app);
  await tap(page, "OK");
  await see(page, "You can only fire the cannon");
  expect(commands(app)).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("an infrared remote for air conditioners can be set up by a code or by learning from the remote control", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  // Reads the notes that the app saved last, which travel as JSON text inside the request.
  const notes = () =>
    JSON.parse(String(simulator.sent("UpdateDeviceAdditionalData").at(-1)?.additionalData));
  await tap(page, /^A\/C IR/);
  await tap(page, /settings/i);
  await page.getByRole("link", { name: /^Automatic/ }).tap();
  // The leading zero must survive, so the code is expected as text, both in the saved notes and in
  // the command.
  await page.getByRole("textbox").fill("012");
  await tap(page, "Apply");
  await see(page, "Press OK to operate the AC");
  await expect.poll(notes).toEqual({ isConfigured: true, method: 0, value: "012" });
  expect(commands(app)).toEqual(["CONFIGURATION_SET 27 2 0 012", "CONFIGURATION_GET 27"]);
  await tap(page, "OK");

  await tap(page, /settings/i);
  await tap(page, /^Manual/);
  await see(page, "Not configured");
  await page.getByRole("link", { name: /^Off/ }).tap();
  await see(page, "Switch the AC remote control to ON");
  await tap(page, "Next");
  await tap(page, "Next");
  // The fault strikes the command sent by the next tap. After the message is closed, the same step
  // is repeated and has to work.
  simulator.faults.add({ status: 500 }, { on: "ExecuteActions" });
  await tap(page, "Next");
  await see(page, "failed to complete");
  await tap(page, "Close");
  await tap(page, "Next");
  await see(page, 'Press "OFF" button');
  await tap(page, "Finish");
  await page.getByRole("link", { name: /^Off Configured/ }).waitFor();
  // The saved value is 16777216, a number in which bit 24 alone is set, written as text. With just
  // "Off" learned, the remote doesn't count as configured yet.
  await expect.poll(notes).toEqual({ isConfigured: false, method: 1, value: String(2 ** 24) });
  // Two such commands are right: the one that failed, which the simulator records as well, and its
  // repetition.
  expect(commands(app).filter((command) => command.includes(" 25 "))).toHaveLength(2);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('"IFTTT" opens an address in which the special characters of the access token are escaped', async () => {
  const { page, simulator, errors } = await openList();
  // Answers the requests to the applets page from within the test, so no network is needed.
  await page
    .context()
    .route("https://applets.example/**", (route) => route.fulfill({ body: "Applets" }));
  // The wait begins before the tap, because a page that opened earlier than that would be missed.
  const opened = page.context().waitForEvent("page");
  await tap(page, /^IFTTT/);
  const applets = await opened;
  await applets.getByText("Applets").waitFor();
  // Spaces become %20 and the ampersand %26. Unescaped, the ampersand would end the token and
  // start another parameter.
  expect(applets.url()).toMatch(/&accessToken=token%20of%20demo@example.com%20%26%20more$/);

  simulator.faults.add({ status: 500 }, { on: "ifttt/login" });
  await tap(page, /^IFTTT/);
  await see(page, "Service unavailable");
  await tap(page, "OK");
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
