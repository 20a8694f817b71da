/*
 * Builds, edits, runs and deletes a hub's rules through the app's editor, and compares what the
 * simulator receives with the format the hub expects. Almost every step follows one pattern: open
 * a screen by tapping or by its address, confirm it, wait with isBack until the editor has slid
 * in, and save with the editor's "OK". A change thus stays in the app until that last tap, and
 * only then does a request such as ModifyRule carry it. The tests run at the same time, each with
 * an app and a simulator of its own, so they can change the same rules without disturbing each
 * other.
 */
import type { Page } from "playwright-core";
import { afterAll, expect, test } from "vitest";
import { closeApps, closeBrowser, goTo, logIn, nextPoll, openApp, tap } from "./support/app";

// Closed once at the end and not after each test: these tests run concurrently, and the first to
// finish would otherwise close the apps of the others.
afterAll(closeApps);
afterAll(closeBrowser);

const openRules = (address = "#rules") => openApp({ loggedIn: true, address });
/**
 * Looks for the button inside the message only, because the screen behind it may have a button
 * with the same name, such as "OK".
 */
const answer = (page: Page, name: string) =>
  page.getByRole("alertdialog").getByRole("button", { name }).click();
/**
 * A plain string also matches a part of a link's name. That is enough for a rule's row, whose name
 * goes on with its status.
 */
const follow = (page: Page, name: string | RegExp) =>
  page.getByRole("link", { name }).first().click();
/**
 * The text must match exactly, so "Good night" doesn't also find a row whose text merely contains
 * it.
 */
const row = (page: Page, name: string) =>
  page.getByRole("listitem").filter({ has: page.getByText(name, { exact: true }) });
/** Waits for a rule in the list, where its status is at the end of the row. */
const isListed = (page: Page, name: string, status: string) =>
  page.getByRole("link", { name: new RegExp(`^${name} .* ${status}$`) }).waitFor();
const shows = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
/** Waits until the last screen has slid out. */
const isAlone = (page: Page) =>
  page.locator(".js-content > :nth-child(2)").waitFor({ state: "detached" });
/** Waits until the editor is back. */
async function isBack(page: Page): Promise<void> {
  await page.getByRole("heading", { name: "Triggers" }).waitFor();
  await isAlone(page);
}
const isGone = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).waitFor({ state: "detached" });

/**
 * Needs an open editor, and leaves it open with the new trigger in it. Nothing has been saved by
 * then.
 */
async function startWithFrontDoor(page: Page): Promise<void> {
  await tap(page, "Add trigger");
  await follow(page, "Events");
  await follow(page, /^Open\/Close$/);
  await tap(page, "Front door");
  await page.getByRole("radio", { name: "Opened" }).click();
  await tap(page, "OK");
  await isBack(page);
}

// Takes expect from the test's own context, so that assertions of tests running at the same time
// are counted for the right one.
test.concurrent("a rule is built, run, paused, changed and deleted", async ({ expect }) => {
  const { page, simulator, errors } = await openRules();
  await tap(page, "Add Smart Rule");
  // Differs from the existing rule "Good night" only in a capital letter. The app refuses it
  // further below, so names are compared without regard to case.
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Good Night");

  await startWithFrontDoor(page);
  await tap(page, "Add trigger");
  await page.getByLabel("End date").fill("2030-01-01");
  for (const day of ["Tue", "Wed", "Thu", "Fri", "Sat"]) await tap(page, day);
  // From 00:00 to 06:00 are 6 hours, which the rule contains as a Duration of 360 minutes. The end
  // time also becomes part of UntilDate, after the chosen end date.
  await page.getByLabel("Start time").fill("00:00");
  await page.getByLabel("End time").fill("06:00");
  await tap(page, "OK");
  await isBack(page);

  await tap(page, "Add action");
  await follow(page, /^Switch On\/Off/);
  await tap(page, "Garden lights");
  await page.getByRole("radio", { name: "ON" }).click();
  await tap(page, "OK");
  await isBack(page);
  await tap(page, "Add action");
  await follow(page, "Send notification");
  // The line break is sent as a space: the rule below contains "The door is open".
  await page.getByRole("textbox").fill("The door\nis open");
  await tap(page, "OK");
  await isBack(page);

  await tap(page, "OK");
  await shows(page, "Another rule has the same name");
  await tap(page, "Close");
  // The app finds the duplicate name itself, before anything is sent.
  expect(simulator.sent("AddRule")).toHaveLength(0);
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Night door");
  await tap(page, "OK");
  await isListed(page, "Night door", "Active");
  const saved = page.locator(".is-lit", { hasText: "Night door" });
  // The lower edge of the saved row as a share of the window's height: 700 of 800 pixels give
  // 0.875. Below 0.9, the row is fully above the window's bottom edge. It is polled because the
  // list may still be scrolling.
  const getPlace = () => saved.evaluate((el) => el.getBoundingClientRect().bottom / innerHeight);
  await expect.poll(getPlace).toBeLessThan(0.9);
  const garden = simulator.house().device("Garden lights");
  const door = simulator.house().device("Front door");
  // The compared fields may be a part of what is sent, but the lists must agree in length and
  // order. The schedule comes first although the door was added before it.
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
  // If only the switch has changed, the app sends the status alone. The checks below make sure
  // that the rule isn't sent as a whole.
  await page.getByRole("switch", { name: "Night door" }).click();
  await tap(page, "OK");
  await isListed(page, "Night door", "Inactive");
  expect(simulator.sent("UpdateRuleStatus")).toMatchObject([{ status: 2 }]);
  expect(simulator.sent("ModifyRule")).toHaveLength(0);

  await follow(page, "Night door");
  await tap(page, "EDIT");
  // The check for a duplicate name also applies to an existing rule, and to saving with the Enter
  // key.
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Good night");
  await page.keyboard.press("Enter");
  await shows(page, "Another rule has the same name");
  await tap(page, "Close");
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Door at night");
  // The first tap only brings up a button that confirms the deletion, and the second tap deletes.
  // Afterwards no such button may be left over for another row.
  await tap(page, "Delete Send notification");
  await tap(page, "Delete");
  expect(await page.getByRole("button", { name: "Delete", exact: true }).count()).toBe(0);
  await tap(page, "Done");
  await tap(page, "OK");
  await isListed(page, "Door at night", "Inactive");
  // The rule was switched off before, and the edit must not switch it on again: Status is still 2.
  // Of the two actions, the one for the switch remains.
  expect(simulator.sent("ModifyRule")).toMatchObject([
    { Rule: { Name: "Door at night", Status: 2, Actions: [{ TypeId: 2 }] } },
  ]);

  await tap(page, "Delete");
  await tap(page, "Delete Door at night");
  // The confirming button is looked up within the row, because the list has a "Delete" of its own
  // that starts this mode.
  await row(page, "Door at night").getByRole("button", { name: "Delete", exact: true }).click();
  await isGone(page, "Door at night");
  await tap(page, "Done");
  expect(simulator.sent("DeleteRule")).toHaveLength(1);
  // Compares both lists in one step, so a failure shows the simulator's complaints together with
  // the page's errors.
  expect([simulator.complaints, errors]).toEqual([[], []]);
}, 240_000);

/** Its screen has no "OK": it closes as soon as the user chooses an option. */
const garageDoor = "GARAGE DOOR CONTROLLER-8";

/**
 * Each kind of device trigger: its device, the option to choose, and what the rule then contains.
 */
const triggers: [code: string, device: string, choice: string | undefined, sent: object][] = [
  ["b3", "Living room", undefined, { TypeId: 0, Event: 3 }],
  ["b5", "Garden lights", "OFF", { TypeId: 1, Actions: expect.stringContaining("REPORT") }],
  ["b5", "Dining table", "ON", { TypeId: 6, SmartHomeTriggerType: 0, ParamEquation: 4 }],
  ["b6", "Kitchen window", "Closed", { TypeId: 0, Event: 1 }],
  ["b7", "Living room", "Lower", { TypeId: 0, Event: 4, ParamEquation: 1, DataHysteresis: 2 }],
  ["b8", "Front door lock", "Lock", { TypeId: 1, Actions: expect.stringContaining('"255"') }],
  ["b9", "Kitchen smoke detector", undefined, { TypeId: 0, Event: 5 }],
  ["b12", "MIMO-4-1", undefined, { TypeId: 6, SmartHomeTriggerType: 1 }],
  ["b15", "GLASS BREAK DETECTOR-7", undefined, { TypeId: 1 }],
  ["b16", garageDoor, "Close", { Actions: expect.stringContaining('state\\": 0') }],
  [
    "b17",
    "LOCK SENSOR-2",
    "Unlocked",
    { TypeId: 1, Actions: expect.stringContaining('mevent\\":2') },
  ],
];

/**
 * Opens a rule by its address. After a save, the list scrolls to the saved rule, so a tap could hit
 * another one.
 */
async function goToRule(page: Page, id: number): Promise<void> {
  // Otherwise the last rule's editor could be taken for this one.
  await isAlone(page);
  await goTo(page, `#rules/${id}`);
  await isBack(page);
}

/** Chooses an option on the screen of a device, and confirms it. */
async function choose(page: Page, device: string, option: string): Promise<void> {
  // The locator is looked up anew at each use, so the second check below sees the option as it is
  // after the page has moved.
  const radio = page.getByRole("radio", { name: option, exact: true });
  await radio.click();
  if (device === garageDoor) return;
  // The app ignores a tap if the page moves under the finger. The user then taps again.
  if (!(await radio.isChecked())) await radio.click();
  await tap(page, "OK");
}

test.concurrent("each kind of device trigger can be set on its screen, and is sent in the hub's format", async ({
  expect,
}) => {
  const { page, simulator, errors } = await openRules("#rules/14");
  // Each round edits the same rule, and the trigger it sets replaces the one from the round
  // before. That is why the sent list is expected to have exactly one entry.
  for (const [code, device, choice, sent] of triggers) {
    await goTo(page, `#rules/14/triggers/devices/${code}`);
    await tap(page, device);
    // A kind without a choice has no further screen: the tap on the device already leads back to
    // the editor.
    if (choice) await choose(page, device, choice);
    await isBack(page);
    await row(page, device).waitFor();
    await tap(page, "OK");
    // The button belongs to the list, which comes back once the rule is saved. Only then is the
    // last request the one from this round.
    await page.getByRole("button", { name: "Add Smart Rule" }).waitFor();
    const { PkId } = simulator.house().device(device);
    expect(simulator.sent("ModifyRule").at(-1)).toMatchObject({
      Rule: { Triggers: [{ DevicePkId: PkId, ...sent }] },
    });
  }
  expect([simulator.complaints, errors]).toEqual([[], []]);
}, 240_000);

test.concurrent("each kind of action can be set on its screen, and is sent in the hub's format", async ({
  expect,
}) => {
  const { page, simulator, errors } = await openRules("#rules/1");
  // Opens the screen for one kind of action by its address. The device is left out where the
  // screen lists its devices with switches, as for the cameras.
  const add = async (code: string, device?: string) => {
    await goTo(page, `#rules/1/actions/devices/${code}`);
    if (device) await tap(page, device);
  };

  await goTo(page, "#rules/1/actions/arm-modes");
  await tap(page, "Disarm");
  await isBack(page);
  await add("c3", "Heating");
  await tap(page, "Up");
  await tap(page, "Apply");
  await isBack(page);
  await add("c5", "Front door lock");
  // Confirming without a choice must be refused, and the screen must stay open so that the user
  // can still choose.
  await tap(page, "OK");
  await shows(page, "You have to choose an option before continue");
  await tap(page, "Close");
  await choose(page, "Front door lock", "Unlock");
  await isBack(page);
  await add("c6", "Dining table");
  await page.getByRole("slider").fill("30");
  // The 600 entered here is expected as 255 in the rule that is sent, next to the brightness of
  // 30.
  await page.getByLabel("Dimming Duration").fill("600");
  await tap(page, "Apply");
  await isBack(page);
  await add("c8");
  await page.getByRole("switch", { name: "Hall camera" }).setChecked(true);
  await tap(page, "OK");
  await isBack(page);
  await add("c9", "Siren");
  await choose(page, "Siren", "Once");
  await isBack(page);
  await add("c11", "Garden lights");
  // 25 hours are over the limit and are refused. With 1 hour and 5 minutes, the editor shows
  // "(1H:5m)" and the rule contains 1 * 60 + 5 = 65 minutes.
  await page.getByLabel("hours").fill("25");
  await tap(page, "Accept");
  await shows(page, "Enter a duration less than 24 hours");
  await tap(page, "Close");
  await page.getByLabel("hours").fill("1");
  await page.getByLabel("min").fill("5");
  await tap(page, "Accept");
  await isBack(page);
  await shows(page, /\(1H:5m\)\s+Garden lights/);
  await add("c15", "Kids RGB Led Bulb");
  await page.getByRole("radio", { name: "ON" }).click();
  // The colour has a screen of its own, so there are two taps on "OK": the first returns to the
  // device, the second to the editor.
  await tap(page, "Color");
  await page.getByRole("radio", { name: "Red" }).click();
  await page.getByRole("slider").fill("50");
  await tap(page, "OK");
  // No time is typed after this switch is turned on. The 10 expected in the rule is what the app
  // fills in.
  await page.getByRole("switch", { name: "Turn on for" }).click();
  await tap(page, "OK");
  await isBack(page);
  await add("c21", garageDoor);
  await choose(page, garageDoor, "Open");
  await isBack(page);

  // Until here, the nine actions exist only in the editor. This tap sends them together, in one
  // request.
  await tap(page, "OK");
  await isListed(page, "Good night", "Active");
  // The commands for a device are sent as a string of JSON inside the rule, so they are searched
  // for pieces of text and not compared as objects.
  const contains = (text: string) => expect.stringContaining(text);
  // A colour's part with the id 2 is red.
  const redAtHalf = /SWITCH_COLOR_SET.*Id\W+2\W+value\W+255.*ActionValue\W+50\W/;
  // In the order in which the actions were added above. The pattern for the colour uses \W+
  // between its words to skip quotes, colons and backslashes, however deeply the JSON is nested.
  const Actions = [
    { TypeId: 0, SystemState: 0 },
    { TypeId: 2, Actions: contains("THERMOSTAT_SETPOINT_SET") },
    { TypeId: 2, Actions: contains('{"ActionKey":"Door Lock Mode","ActionValue":"00"}') },
    {
      TypeId: 2,
      Actions: contains('"ActionValue":30},{"ActionKey":"Dimming Duration","ActionValue":255}'),
    },
    { TypeId: 1, Action: 0, ActionParameters: 15 },
    { TypeId: 1, Action: 1, ActionParameters: 0 },
    { TypeId: 3, Duration: 65 },
    { TypeId: 3, Duration: 10, FirstActionData: expect.stringMatching(redAtHalf) },
    { TypeId: 2, Actions: contains('targetValue\\": 255') },
  ];
  expect(simulator.sent("ModifyRule").at(-1)).toMatchObject({ Rule: { Actions } });
  expect([simulator.complaints, errors]).toEqual([[], []]);
}, 240_000);

test.concurrent("the app asks before a rule's unsaved edits are lost, and refused edits don't change the rule", async ({
  expect,
}) => {
  const { page, simulator, errors } = await openRules();
  await tap(page, "Add Smart Rule");
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("Half a rule");
  await tap(page, "Back");
  await shows(page, "Your changes will be lost");
  await answer(page, "OK");
  await row(page, "Late visitor").waitFor();
  expect(await row(page, "Half a rule").count()).toBe(0);

  await follow(page, "Late visitor");
  await isBack(page);
  await follow(page, "Garden lights");
  await page.getByRole("radio", { name: "OFF" }).click();
  await tap(page, "OK");
  await isBack(page);
  // Has to be set before the tap on "OK", so that this save is the one to be refused.
  simulator.faults.add({ refuse: 80 }, { on: "ModifyRule" });
  await tap(page, "OK");
  await shows(page, /maximum number of Z-Wave Switches/);
  await tap(page, "Close");
  await tap(page, "Back");
  // The warning differs from the one for a new rule above, since here a rule exists that keeps its
  // saved state.
  await shows(page, "Your changes have not been saved");
  await answer(page, "OK");
  await isListed(page, "Late visitor", "Active");
  await follow(page, "Late visitor");
  await follow(page, "Garden lights");
  // Opens the same device again and finds "ON": neither the choice of "OFF" nor the refused save
  // has left a trace in the app's copy of the rule.
  await expect.poll(() => page.getByRole("radio", { name: "ON" }).isChecked()).toBe(true);

  // An id that no rule has leads back to the list.
  await goTo(page, "#rules/no-such-rule");
  await row(page, "Late visitor").waitFor();
  // The one request is the refused save. Discarding the edits sends nothing.
  expect([simulator.sent("ModifyRule").length, errors]).toEqual([1, []]);
});

test.concurrent("a new rule isn't lost after a refusal, and isn't added twice after a lost answer", async ({
  expect,
}) => {
  const app = await openRules();
  const { page, simulator, errors } = app;
  await tap(page, "Add Smart Rule");
  await page.getByRole("textbox", { name: "Smart Rule Name" }).fill("At the door");
  await startWithFrontDoor(page);
  await tap(page, "Add action");
  await follow(page, "Send notification");
  await page.getByRole("textbox").fill("Somebody comes");
  await tap(page, "OK");
  await isBack(page);

  simulator.faults.add({ refuse: 115 }, { on: "AddRule" });
  await tap(page, "OK");
  // "Upgrade" would leave the editor, so the app warns that the rule will be lost. "Cancel" keeps
  // it, and the next save works with the same entries.
  await answer(page, "Upgrade");
  await shows(page, "Your changes will be lost");
  await answer(page, "Cancel");
  simulator.faults.add({ status: 502 }, { on: "AddRule" });
  await tap(page, "OK");
  await shows(page, /internet connection/);
  await answer(page, "OK");
  // The failed save has reached the hub all the same. After the next poll, the app can see that
  // the rule is there, and the following "OK" must not add it again.
  await nextPoll(app);
  await tap(page, "OK");
  await isListed(page, "At the door", "Active");
  expect(await row(page, "At the door").count()).toBe(1);
  // The refused attempt and the one with the lost answer. A third request would have created a
  // duplicate.
  expect(simulator.sent("AddRule")).toHaveLength(2);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test.concurrent("actions that fit only certain triggers can be set, and are sent in the hub's format", async ({
  expect,
}) => {
  const { page, simulator, errors } = await openRules();
  // Opens a rule, lets the given steps change one part of it, and saves. It returns the last
  // request only after the rule is listed as active, so that it belongs to this save.
  const change = async (name: string, part: string, set: () => Promise<void>) => {
    await goToRule(page, simulator.house().rule(name).Id);
    await follow(page, part);
    await set();
    await isBack(page);
    await tap(page, "OK");
    await isListed(page, name, "Active");
    return simulator.sent("ModifyRule").at(-1);
  };
  // Builds the expected list of actions. An empty object fits any action, so it holds a place
  // without checking what is there.
  const holds = (...Actions: object[]) => ({ Rule: { Actions } });

  const random = await change("Nobody is away", "Garden lights", () => tap(page, "Accept"));
  expect(random).toMatchObject(holds({ TypeId: 4 }));
  const output = await change("Shut the gate", "MIMO-4-3", () => choose(page, "MIMO-4-3", "Open"));
  expect(output).toMatchObject(holds({ Actions: expect.stringContaining('\\"parameter\\":[0]') }));
  // The rule has three actions and only the middle one is changed. The 99 goes into the data for
  // the device, and the 30 minutes become the Duration.
  const timed = await change("Welcome", "Dining table", async () => {
    await page.getByRole("slider").fill("99");
    await page.getByLabel("min").fill("30");
    await tap(page, "OK");
  });
  const bright = expect.stringMatching(/ActionValue\W+99\W/);
  expect(timed).toMatchObject(holds({}, { TypeId: 3, Duration: 30, FirstActionData: bright }, {}));

  // This kind has no device and nothing to choose. Opening its address adds the action and leads
  // straight back to the editor.
  await goTo(page, "#rules/6/actions/devices/c14");
  await isBack(page);
  await tap(page, "OK");
  await isListed(page, "Early flight", "Active");
  expect(simulator.sent("ModifyRule").at(-1)).toMatchObject(
    holds({ TypeId: 0 }, { TypeId: 5, Operation: 0 }),
  );
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test.concurrent("a rule is saved unchanged if the user only opens and confirms its screens", async ({
  expect,
}) => {
  const { page, simulator, errors } = await openRules();
  // Together, these rules use every screen.
  const samples = simulator
    .house()
    .hub.rules.filter(({ Id }) => [3, 5, 7, 8, 9, 10, 11].includes(Id));
  // Works on a copy, because the simulator's own rules may change with each save and would then be
  // compared with themselves.
  for (const { Id, Name, Triggers, Actions } of structuredClone(samples)) {
    await goToRule(page, Id);
    // Opens each screen and accepts what it shows. Lists are left out, since they have nothing to
    // accept.
    const steps = page.locator(".js-content a[href]:not([href*=change]):not([href$=arm-modes])");
    // Collects the addresses as plain text first. The links disappear as soon as the first screen
    // opens, and so couldn't be followed one after another.
    for (const address of await steps.evaluateAll((links) =>
      links.map((link) => link.getAttribute("href") ?? ""),
    )) {
      await goTo(page, address);
      // The editor has an "OK", too. Until it has gone, the tap below could save the rule instead
      // of confirming the screen.
      await page.getByRole("heading", { name: "Triggers" }).waitFor({ state: "detached" });
      // This screen closes when an option is chosen and has nothing to confirm, so the option that
      // is already selected is clicked again.
      if (address.includes("c21")) await page.getByRole("radio", { checked: true }).click();
      else await tap(page, /^(OK|Apply|Accept)$/);
      await isBack(page);
    }
    // Entering and leaving the edit mode without a change must not alter the rule either.
    await tap(page, "EDIT");
    await tap(page, "Done");
    await tap(page, "OK");
    await page.getByRole("button", { name: "Add Smart Rule" }).waitFor();
    // The app doesn't send back the field that the hub has added to each device.
    const parts = JSON.stringify([Triggers, Actions]).replaceAll(',"isSynchronized":true', "");
    const [triggers, actions] = JSON.parse(parts);
    const { ruleId, Rule } = simulator.sent("ModifyRule").at(-1) as {
      ruleId: number;
      Rule: object;
    };
    // Stricter than the checks with toMatchObject: further fields are allowed beside these three,
    // but within the triggers and actions each value has to be equal.
    expect([ruleId, Rule]).toEqual([
      Id,
      expect.objectContaining({ Name, Triggers: triggers, Actions: actions }),
    ]);
  }
  expect([simulator.complaints, errors]).toEqual([[], []]);
}, 240_000);

test.concurrent('the rules show a spinner until they are known, and "PENDING" until the hub has saved them', async () => {
  const { page, simulator } = await openApp();
  // Set before the login, so the app reaches the dashboard without having received a state. The
  // high number keeps the refusals coming until they are cleared below.
  simulator.faults.add({ refuse: 22 }, { on: "getState", times: 99 });
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  await goTo(page, "#rules");
  await page.locator(".js-content .waiting").waitFor();
  simulator.faults.clear();
  await isListed(page, "Late visitor", "Active");

  // Changes the rule in the simulator and not through the app, which therefore learns of it from a
  // later state. The list and the editor both have to show it.
  simulator.house().rule("Late visitor").Status = 0;
  await shows(page, "PENDING");
  await goTo(page, "#rules/3");
  await isBack(page);
  await shows(page, "PENDING");
});

test.concurrent("if a rule fails to run, one message says so", async ({ expect }) => {
  const { page, simulator, errors } = await openRules("#rules/1");
  await tap(page, "Test rule");
  // The run has to be under way before its end can be awaited.
  await expect.poll(() => simulator.sent("ExecuteRule")).toHaveLength(1);
  const house = simulator.house();
  // Waits for the end of the run, since the hub's own result would overwrite the failure set below.
  await expect
    .poll(() => house.rule("Good night").LastExecutionStopped, { timeout: 20_000 })
    .toBeTruthy();
  house.failRule("Good night", 5);
  await shows(page, /The action for Rule 'Good night' couldn't be completed/);
  await answer(page, "Close");
  // If the failure were reported twice, another message would still be there after the first was
  // closed, and this wait would fail.
  await page.getByRole("alertdialog").waitFor({ state: "detached" });
  expect(errors).toEqual([]);
});
