/*
 * Edits pages of the app in a browser, leaves them and checks whether a question comes up first,
 * and what is kept or dropped after its answer. A test opens the app at an address, fills
 * something in and goes back through the phone's key, the arrow on the page or a link. It then
 * calls `answer`, or goes straight on where no question is expected. `key` and `arrow` have the
 * same signature, so a loop can run the same steps with both. `isSound` ends each test.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { type App, closeApps, closeBrowser, goTo, openApp } from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * A string must match the whole name, including its case, while a regular expression sets its own
 * limits. `first()` settles for one match, since a click on several would be an error.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: typeof name === "string" }).first();
/**
 * Without `exact`, a string matches any link whose name contains it, in upper or lower case. More
 * than one match makes the click fail.
 */
const follow = (page: Page, name: string | RegExp) => page.getByRole("link", { name }).click();
const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const title = (page: Page, name: string) => page.getByRole("heading", { level: 1, name }).waitFor();

const arrow = (page: Page) => button(page, "Back").click();
const key = (page: Page) => page.evaluate(() => window.pretendPhone.pressBack());

/**
 * The search is limited to the footer, because "Video" would also match longer link names
 * elsewhere on the page.
 */
const toVideo = (page: Page) =>
  page.getByRole("contentinfo").getByRole("link", { name: "Video" }).click();

/** Answers the question about unsaved changes. */
async function answer(page: Page, name: "OK" | "Cancel"): Promise<void> {
  const question = page.getByRole("alertdialog");
  // An alert of another kind has the same role, so the text is checked before a button is pressed.
  await question.getByText("Your changes have not been saved").waitFor();
  await question.getByRole("button", { name }).click();
  // Without this wait, the next step could run into the dialog that is still closing, or a later
  // question could be mistaken for this one.
  await question.waitFor({ state: "detached" });
}

const isSound = ({ simulator, errors }: App) =>
  expect([simulator.complaints, errors]).toEqual([[], []]);

test("going back from a user's notification options asks before changes are lost, but keeps the user's new name", async () => {
  const app = await openApp({ loggedIn: true, address: "#users", phone: {} });
  const { page, simulator } = app;
  await follow(page, /^Dana Demo/);
  await field(page, "Name").fill("Dana Deer");

  const sms = page.getByRole("switch", { name: "SMS" }).first();
  // Both ways back go through the same two rounds, first with "Cancel" and then with "OK". A round
  // starts and ends on the user's form.
  for (const back of [key, arrow]) {
    await follow(page, "Notification options");
    await sms.click();
    await back(page);
    await answer(page, "Cancel");
    // "Cancel" leaves the switch as the click has set it, so it was off before. In the second pass
    // this also proves that the change discarded in the first is gone: a switch still on would now
    // be off.
    expect(await sms.isChecked()).toBe(true);
    await sms.click();
    // The switch is back in its old state, so the app doesn't ask.
    await back(page);
    await field(page, "Name").waitFor();

    await follow(page, "Notification options");
    await sms.click();
    await back(page);
    await answer(page, "OK");
    // "OK" drops only the changes on the options page. The name typed before the loop belongs to
    // the form underneath and outlives all rounds.
    expect(await field(page, "Name").inputValue()).toBe("Dana Deer");
  }

  await follow(page, "Change Password");
  await field(page, "New password").fill("Fresh1234");
  await key(page);
  await answer(page, "OK");
  await follow(page, "Passcode & Tags");
  await follow(page, "Passcode only");
  await page.getByRole("switch", { name: "Passcode only" }).click();
  await arrow(page);
  await answer(page, "OK");
  await title(page, "Passcode & Tags");
  // The passcode setting has just been discarded, so nothing is left to lose here and the key
  // leads on without a question.
  await key(page);
  await title(page, "User info");
  expect(await field(page, "Name").inputValue()).toBe("Dana Deer");
  // Only now is the typed name itself at stake, so leaving the form asks once more.
  await key(page);
  await answer(page, "OK");
  await title(page, "Users");
  expect([simulator.sent("ModifyUser"), simulator.sent("AccessCode")]).toEqual([[], []]);
  isSound(app);
});

test("going back from the change of an expiring password asks before the new password is lost", async () => {
  const app = await openApp({ loggedIn: true, address: "#changeExpiredPassword", phone: {} });
  const { page } = app;
  await field(page, "New password").fill("Fresh1234");
  await key(page);
  await answer(page, "Cancel");
  expect(await field(page, "New password").inputValue()).toBe("Fresh1234");
  await arrow(page);
  await answer(page, "OK");
  await page.getByText("Disarmed").first().waitFor();
  isSound(app);
});

test("going back asks before newly chosen favorites or the changes to a rule's action are lost", async () => {
  const app = await openApp({ loggedIn: true, address: "#favorites", phone: {} });
  const { page, simulator } = app;
  for (const back of [key, arrow]) {
    await follow(page, "Add shortcut");
    await page.getByRole("switch", { name: "Good night" }).click();
    await back(page);
    await answer(page, "OK");
    await follow(page, "Add shortcut");
    const isOn = () => page.getByRole("switch", { name: "Good night" }).isChecked();
    await expect.poll(isOn).toBe(false);
    // Nothing was chosen on this second visit, so no answer is given. A question would keep the
    // link below from being reached.
    await back(page);
    await page.getByRole("link", { name: "Add shortcut" }).waitFor();
  }
  expect(simulator.sent("userStorage/SaveData")).toEqual([]);

  await goTo(page, "#rules");
  await follow(page, /^Late visitor/);
  await follow(page, "Send notification");
  await page.getByRole("textbox").fill("Somebody is at the door");
  await key(page);
  await answer(page, "Cancel");
  expect(await page.getByRole("textbox").inputValue()).toBe("Somebody is at the door");
  await arrow(page);
  await answer(page, "OK");
  await page.getByRole("link", { name: "Send notification" }).waitFor();
  // `count()` doesn't wait, so the rule's page has to be there first. Otherwise 0 could just mean
  // that nothing is drawn yet.
  expect(await page.getByText("Somebody is at the door").count()).toBe(0);
  isSound(app);
});

test("going back asks before entries are lost that a form or a picker hasn't saved yet", async () => {
  const app = await openApp({ loggedIn: true, address: "#zwaves", phone: {} });
  const { page, simulator } = app;
  simulator.house().addSamples();
  const box = page.getByRole("textbox");
  // `box` has no name and stands for whatever text box is on the page. Reading it fails if there
  // are two, so it is used only once a single form is left.
  const typed = async () => (await box.inputValue()) === "12";
  const output = page.getByRole("radio", { name: "Close" });
  // Each entry holds an address, the steps that make an unsaved entry there, and a check that the
  // entry is still present. The steps are functions, so that they start only after their address
  // has been opened.
  const forms: [string, (() => Promise<void>)[], () => Promise<boolean>][] = [
    // The last form may still be there, so the fields are found by their names.
    ["#registerRepeater", [() => field(page, "Serial #").fill("12")], typed],
    ["#controls/add/manualIpCamera", [() => field(page, "UID").fill("12")], typed],
    [
      "#zwaves",
      [
        () => button(page, /^A\/C IR/).click(),
        () => button(page, /settings/i).click(),
        () => page.getByText("Automatic configuration").click(),
        () => box.fill("12"),
      ],
      typed,
    ],
    [
      "#zwaves",
      [
        () => button(page, /^MIMO-4/).click(),
        () => button(page, /^MIMO-4-3/).click(),
        () => output.click(),
      ],
      () => output.isChecked(),
    ],
    [
      "#zwaves",
      [
        () => button(page, /^Kids RGB/).click(),
        () => page.getByRole("slider", { name: "Brightness" }).fill("20"),
      ],
      async () => (await page.getByRole("slider", { name: "Brightness" }).inputValue()) === "20",
    ],
  ];
  for (const [address, steps, isKept] of forms) {
    // Replacing the hash neither reloads the app nor adds an entry to the browser's history, so
    // going back doesn't lead to the form before.
    await page.evaluate((hash) => location.replace(hash), address);
    for (const step of steps) await step();
    // Taken after the steps, because they may have opened further screens, and it is the last of
    // these that must be left.
    const place = page.url();
    await key(page);
    await answer(page, "Cancel");
    // The address is compared with itself only to make a failure tell which form it was.
    expect([address, await isKept()]).toEqual([address, true]);
    await arrow(page);
    await answer(page, "OK");
    await expect.poll(() => page.url()).not.toBe(place);
  }
  isSound(app);
});

test('going back from the languages discards a choice that wasn\'t confirmed with "OK"', async () => {
  const app = await openApp({ loggedIn: true, address: "#settings/languageAndRegion", phone: {} });
  const { page } = app;
  for (const back of [key, arrow]) {
    await follow(page, /^Language/);
    await follow(page, /^App\s*English/);
    await button(page, "Dansk").click();
    await page.getByRole("link", { name: /^App\s*Dansk/ }).waitFor();
    // No question is expected here. That the choice is dropped shows in the second pass, which
    // finds its link only if the app's language is "English" again.
    await back(page);
    await title(page, "Language & Region");
  }
  await follow(page, /^Language/);
  await follow(page, /^App\s*English/);
  await button(page, "Dansk").click();
  // The choice is also forgotten if the user has opened another screen from there.
  await follow(page, /^Notification/);
  await button(page, "English").waitFor();
  await toVideo(page);
  // The list has to be gone before the address changes, so that the link found next comes from a
  // page opened anew.
  await button(page, "English").waitFor({ state: "detached" });
  await page.evaluate(() => location.replace("#settings/language"));
  await page.getByRole("link", { name: /^App\s*English/ }).waitFor();
  isSound(app);
});

test("leaving a module's input page asks about the module's unsaved name, but going back to the module doesn't", async () => {
  const app = await openApp({ loggedIn: true, address: "#controls", phone: {} });
  const { page, simulator } = app;
  simulator.house().addSamples();
  // The lookahead keeps out names that go on with a hyphen: "MIMO-4" matches, "MIMO-4-3" doesn't.
  await follow(page, /^MIMO-4(?!-)/);
  await field(page, "Name").fill("Gate");
  await follow(page, "Input #1");
  await page.getByRole("switch", { name: "IN Assignment" }).waitFor();
  await toVideo(page);
  await answer(page, "Cancel");
  // After "Cancel" the input page is still open. Its arrow leads to the module, where the name is
  // still in its field, so there is nothing to ask.
  await arrow(page);
  await expect.poll(() => field(page, "Name").inputValue()).toBe("Gate");
  isSound(app);
});

test("a camera's page keeps its edits while the user looks at the Wi-Fi networks", async () => {
  const app = await openApp({ loggedIn: true, address: "#controls", phone: {} });
  const { page, simulator } = app;
  simulator.house().addSamples();
  await follow(page, /Garden HD Camera/);
  await field(page, "Name").fill("Gate camera");
  const transmission = page.getByRole("switch", { name: "Video Transmission" });
  await transmission.click();
  await button(page, /^Wi-Fi Network/).click();
  await title(page, "Wi-Fi Networks");
  // The camera's form must have left the page first. Otherwise the check after going back could
  // read the old field and pass although nothing had been brought back.
  await field(page, "Name").waitFor({ state: "detached" });
  await key(page);
  await expect.poll(() => field(page, "Name").inputValue()).toBe("Gate camera");
  // The click above turned the switch off, so `false` is the edited state and not the saved one.
  expect(await transmission.isChecked()).toBe(false);
  // The changes are still unsaved, so the app asks.
  await arrow(page);
  await answer(page, "OK");
  await title(page, "Devices");
  isSound(app);
});

test("the typed number of a hub's SIM card isn't lost when the user chooses a country", async () => {
  const app = await openApp({ loggedIn: true, address: "#settings/places/apnSettings" });
  const { page } = app;
  await field(page, "SIM").fill("43660");
  await follow(page, /^Country/);
  await button(page, "Austria").click();
  // The link shows the new country only when the form is back and has taken it over, so the number
  // is read after the choice and not before.
  await page.getByRole("link", { name: /^Country\s*Austria/ }).waitFor();
  expect(await field(page, "SIM").inputValue()).toBe("43660");
  isSound(app);
});
