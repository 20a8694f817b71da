/*
 * Drives the app in a browser against a simulated house, and checks which changes wait for the PIN
 * when the PIN is required only to disarm. Each test begins with openUnlocked, works through the
 * pages as a user would, and then reads from the simulator which requests have arrived. Where a
 * change needs the PIN, saveWithPin tries it twice: once cancelled and once confirmed. The tests
 * end by checking that the app has reported no errors.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import {
  type App,
  closeApps,
  closeBrowser,
  enterPin,
  goTo,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * The name must match exactly: by default Playwright also accepts part of a name in any case, so
 * "Password" would find "Confirm password" as well.
 */
const fill = (page: Page, name: string, value: string) =>
  page.getByRole("textbox", { name, exact: true }).fill(value);
const prompt = (page: Page) => page.getByRole("dialog", { name: "Enter your PIN" });

/** Opens the app on a phone whose PIN guards disarming and nothing else. */
async function openUnlocked(): Promise<App> {
  // The app starts on the page for the protection level, because the level has to be chosen before
  // a test can begin.
  const app = await openApp({ loggedIn: true, address: "#settings/protection-level", phone: {} });
  await tap(app.page, "Medium PIN code required only to disarm");
  await enterPin(app.page);
  // Leaving for the settings shows that the level was accepted. A test that moved on sooner could
  // still run under the old level.
  await app.page.waitForURL(/#settings$/);
  return app;
}

/** Tries to save without the PIN, which must send nothing, and then saves with it. */
async function saveWithPin({ page, simulator }: App, request: string, save: () => Promise<void>) {
  // Reads every input on the page in document order, so one comparison covers the whole form
  // whichever page is being saved.
  const entries = () =>
    page.locator("input").evaluateAll((all) => all.map((el) => (el as HTMLInputElement).value));
  // Counts from what was sent earlier, since a test may already have caused the same request. When
  // the email address is changed below, one ModifyUser is there already, so the helper expects one
  // at first and two at the end.
  const before = simulator.sent(request).length;
  await save();
  await prompt(page).waitFor();
  const typed = await entries();
  await prompt(page).getByRole("button", { name: "Cancel" }).click();
  await prompt(page).waitFor({ state: "detached" });
  expect(await entries()).toEqual(typed);
  expect(simulator.sent(request)).toHaveLength(before);
  // The same steps run a second time, so a callback must be able to start from wherever cancelling
  // the prompt leaves the page.
  await save();
  await enterPin(page);
  await expect.poll(() => simulator.sent(request)).toHaveLength(before + 1);
}

test("without the PIN, nobody can add a user or change a user's email address", async () => {
  const app = await openUnlocked();
  const { page, simulator, errors } = app;
  await goTo(page, "#users/create/new");
  await fill(page, "Name", "Thea Thief");
  await fill(page, "Email", "thea@example.com");
  await fill(page, "Password", "Thea1234");
  await fill(page, "Confirm password", "Thea1234");
  await fill(page, "Mobile Number", "01632960009");
  await saveWithPin(app, "AddNewUserToExistingPanel", () => tap(page, "OK"));
  await page.getByText("Your user has been added successfully").waitFor();

  await goTo(page, "#users/create/existing");
  await fill(page, "Email", "neighbour@example.com");
  await saveWithPin(app, "AddExistingUserToExistingPanel", () => tap(page, "OK"));
  await tap(page, "Continue");

  await goTo(page, "#users/editUser&1");
  await fill(page, "Mobile Number", "01632960009");
  await tap(page, "OK");
  // This needs no PIN, since a phone number doesn't help anybody to disarm.
  await expect.poll(() => simulator.sent("ModifyUser")).toHaveLength(1);
  await tap(page, "OK");
  await goTo(page, "#users/editUser&1");
  await fill(page, "Email", "thea.too@example.com");
  // An email address takes two confirmations, the form's and the dialog's, and the prompt for the
  // PIN comes only after both.
  await saveWithPin(app, "ModifyUser", async () => {
    await tap(page, "OK");
    await page.getByRole("alertdialog").getByRole("button", { name: "OK" }).click();
  });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("without the PIN, nobody can set a passcode or add a tag or a remote control", async () => {
  const app = await openUnlocked();
  const { page, simulator, errors } = app;
  await goTo(page, "#passCodeView&2");
  await page.getByRole("switch").click();
  await fill(page, "Passcode", "4711");
  await saveWithPin(app, "SetQb7AccessCode", () => tap(page, "OK"));
  await page.waitForURL(/#settings/);

  const tag = simulator.house().device("Dana's tag").PkId;
  await goTo(page, `#controls/device/${tag}`);
  await page.getByRole("switch", { name: "Passcode", exact: true }).click();
  await fill(page, "Passcode", "2580");
  await saveWithPin(app, "ModifyTag", () => tap(page, "OK"));
  await page.waitForURL(/#controls$/);

  for (const kind of ["Tag", "Remote Control"]) {
    await goTo(page, "#controls/add");
    // The choice of kind is part of the steps, so cancelling must lead back to where a kind can be
    // chosen again.
    await saveWithPin(app, "Panels/AddDevice", async () => {
      await tap(page, kind);
      await tap(page, "Home");
      await tap(page, "Pat Demo standard");
    });
    await tap(page, "Cancel");
  }

  const keyFob = simulator.house().device("Dana's key fob").PkId;
  await goTo(page, `#controls/connectToPanel/${keyFob}`);
  await saveWithPin(app, "RemoveDevice", async () => {
    await tap(page, "Garage");
    await tap(page, "Continue");
  });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("without the PIN, a stored passcode shows only dots, and saving the page doesn't change it", async () => {
  const app = await openUnlocked();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  house.change("Dana's tag", { accessCode: "2580" });
  // The code was changed in the house and not in the app, which learns of it from a poll.
  await nextPoll(app);
  const field = page.getByRole("textbox", { name: "Passcode", exact: true });
  const onOff = page.getByRole("switch", { name: /^Passcode/ });
  // The last entry is what pressing OK on an untouched page sends: nothing for the user's
  // passcode, but one ModifyTag for the tag, which carries its stored code.
  for (const [address, request, accessCode, sent] of [
    ["#passCodeView&4", "SetQb7AccessCode", "123456", []],
    [
      `#controls/device/${house.device("Dana's tag").PkId}`,
      "ModifyTag",
      "2580",
      [{ accessCode: "2580" }],
    ],
  ] as const) {
    const dots = "•".repeat(accessCode.length);
    await goTo(page, address);
    await expect.poll(() => field.inputValue()).toBe(dots);
    expect(await page.content()).not.toContain(accessCode);
    // The dots stand for the code as a whole, so the first key that changes them clears them all.
    // With 2580 stored, End, 0 and 7 leave "07", not four dots followed by "07".
    for (const [keys, typed] of [
      [["Backspace"], ""],
      [["End", "Backspace"], ""],
      [["End", "0", "7"], "07"],
    ] as const) {
      await field.click();
      for (const key of keys) await page.keyboard.press(key);
      expect(await field.inputValue()).toBe(typed);
      // Switching the passcode off and on again brings the dots back, so each row of keys starts
      // from the same field.
      await onOff.click();
      await onOff.click();
      expect(await field.inputValue()).toBe(dots);
    }
    await tap(page, "Enter your PIN");
    await prompt(page).getByRole("button", { name: "Cancel" }).click();
    await prompt(page).waitFor({ state: "detached" });
    expect(await field.inputValue()).toBe(dots);
    // No prompt is answered here: saving untouched dots must go through without the PIN.
    await tap(page, "OK");
    await page.waitForURL((url) => url.hash !== address);
    // The lengths of the lists must match too, so an empty list means that no request was sent.
    // For the tag, dots sent in place of 2580 would fail here.
    expect(simulator.sent(request)).toMatchObject(sent);
    // The locator would also find the field of the page that is being left, so that one has to go
    // before the address is opened again.
    await field.waitFor({ state: "detached" });

    await goTo(page, address);
    await tap(page, "Enter your PIN");
    await enterPin(page);
    await expect.poll(() => field.inputValue()).toBe(accessCode);
    // The PIN reveals the code only until the app is paused; after resuming, the dots are back.
    await page.evaluate(() => {
      window.pretendPhone.pause();
      window.pretendPhone.resume();
    });
    expect(await field.inputValue()).toBe(dots);
    // Somebody who guesses the stored code mustn't learn that it is right: the app treats it like
    // any other new code.
    await goTo(page, "#settings");
    await field.waitFor({ state: "detached" });
    await goTo(page, address);
    await expect.poll(() => field.inputValue()).toBe(dots);
    await field.fill(accessCode);
    // The question on leaving shows that the typed code counts as an unsaved change although it
    // equals the stored one. Cancel stays on the page, so OK can then ask for the PIN.
    await tap(page, "Back");
    await page.getByRole("alertdialog").getByRole("button", { name: "Cancel" }).click();
    await tap(page, "OK");
    await prompt(page).getByRole("button", { name: "Cancel" }).click();
    // Still the number from the untouched save, 0 for the user and 1 for the tag, as the prompt
    // was cancelled.
    expect(simulator.sent(request)).toHaveLength(sent.length);
  }
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a PIN entered during an alarm disarms the house, but doesn't save a passcode that waited for the PIN", async () => {
  const { page, simulator, errors } = await openUnlocked();
  await goTo(page, "#passCodeView&2");
  await page.getByRole("switch").click();
  await fill(page, "Passcode", "4711");
  await tap(page, "OK");
  await prompt(page).waitFor();
  // The alarm begins while the passcode is still waiting behind the prompt, so the PIN entered
  // next could be taken for either action.
  simulator.house().alarm("intrusion", "Front door");
  await tap(page, "View");
  await tap(page, "Disarm");
  // The prompt for the PIN to disarm stays open, even if another alarm begins.
  simulator.house().alarm("fire");
  await enterPin(page);
  await expect.poll(() => simulator.sent("Disarm")).toHaveLength(1);
  // Checked only after Disarm has arrived, when the PIN has already had its effect.
  expect(simulator.sent("SetQb7AccessCode")).toEqual([]);
  expect(errors).toEqual([]);
});
