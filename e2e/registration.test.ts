/*
 * Walks through the registration of hubs for new and existing accounts, then through adding an
 * extender and sending mobile data settings. The tests check both ends: what the page shows, and
 * which requests the simulator has received. Many steps interrupt the flow on purpose with held
 * answers, failing requests, reloads, history jumps or a second tab, and such a fault has to be
 * set up before the tap that sends the request. The serial number typed in the first step is
 * carried along in the browser's storage, so several tests also check that it is gone once the
 * registration is over.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { timeZones } from "../simulator/places";
import { accounts, password } from "../simulator/world";
import {
  type App,
  closeApps,
  closeBrowser,
  goTo,
  holdAnswer,
  logIn,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

const fill = (page: Page, name: string, text: string) =>
  page.getByRole("textbox", { name, exact: true }).fill(text);
/**
 * Takes the first match, since the same words may occur more than once on the page and a wait on
 * several elements would fail.
 */
const see = (page: Page, words: string | RegExp) => page.getByText(words).first().waitFor();
/**
 * Compares the whole hash including "#", so an address with a further part, such as
 * "#controls/add", doesn't pass for "#controls".
 */
const at = (page: Page, address: string) => page.waitForURL((url) => url.hash === address);

/** Waits for a message with these words, and closes it. */
async function closeMessage(page: Page, words: string): Promise<void> {
  // The locator matches any message, whatever its text. Waiting until it is detached keeps the
  // next call from finding the message that is just closing.
  const message = page.getByRole("alertdialog");
  await message.getByText(words).waitFor();
  await message.getByRole("button").first().click();
  await message.waitFor({ state: "detached" });
}

async function enterSerial(page: Page, serial: string): Promise<void> {
  await fill(page, "Serial #", serial);
  await tap(page, "Next");
}

/** Taps "Next". Until the server has answered this request, nothing more can be typed. */
async function submit(app: App, request: string): Promise<void> {
  // The answer has to be held before the tap, or it could arrive before the form is seen in its
  // blocked state.
  const answer = holdAnswer(app, request);
  await tap(app.page, "Next");
  // The form counts as blocked when an ancestor is inert. Only after this has been seen is the
  // answer let through.
  await app.page.locator("[inert] form").waitFor({ state: "attached" });
  await answer();
}

/** Chooses a country with several time zones: the only one of a country is chosen automatically. */
async function chooseCountryAndZone(page: Page): Promise<void> {
  await page.getByRole("link", { name: /^Country/ }).click();
  await tap(page, "United States");
  await page.getByRole("link", { name: /^Time Zone/ }).click();
  await tap(page, "Chicago");
  await at(page, "#hubConfiguration");
}

/**
 * Keeps the requests whose path starts with "Panels/Add" or "Panels/Set", in the order they
 * arrived. An empty list thus means that no request to add or set up a hub has been sent.
 */
const paths = ({ simulator }: App) =>
  simulator.requests.map(({ path }) => path).filter((path) => /^Panels\/(Add|Set)/.test(path));

test("a new hub is registered with a new account, gets a sensor and is armed", async () => {
  const app = await openApp({ address: "#login" });
  const { page, simulator, errors } = app;
  await page.getByRole("link", { name: "Register" }).click();
  // Found by its address and not by its name, because the text changes from "Skip" to "Register
  // Now" during the tutorial.
  const wayOn = page.locator("a[href='#ftrStepOne']");
  const colour = () => wayOn.evaluate((el) => getComputedStyle(el).backgroundColor);
  expect([await wayOn.innerText(), await colour()]).toEqual(["Skip", "rgba(0, 0, 0, 0)"]);
  // Each attempt of the poll clicks the tutorial once more and then reads the link, so the test
  // doesn't depend on the number of steps.
  await expect
    .poll(async () => {
      await page.getByRole("region", { name: "Set up the hub" }).click();
      return wayOn.innerText();
    })
    .toBe("Register Now");
  await expect.poll(colour).not.toBe("rgba(0, 0, 0, 0)");
  await page.getByRole("link", { name: "Register Now" }).click();
  await enterSerial(page, "HOME1001");
  await see(page, "Serial Number Not Valid");
  await enterSerial(page, "NEWHUB01");
  await tap(page, "New User");
  await tap(page, "Cancel");
  await tap(page, "New User");
  await tap(page, "Email");
  await tap(page, "Accept License");

  const entries = {
    "Email Address": "Nora@example.com",
    Password: "Sommer2026",
    "Confirm Password": "Sommer2026",
    "Your Name": "Nora Owner",
    "(prefix)-Phone Number": "+44-1632960009",
  };
  // The form is still empty here, and the app complains about the e-mail first.
  await tap(page, "Next");
  await closeMessage(page, "Invalid e-mail");
  for (const [name, text] of Object.entries(entries)) await fill(page, name, text);
  const faults = [
    ["Password", "sommer", "Password length has to be between 8 chars"],
    ["Confirm Password", "Winter2026", "Confirmation password is incorrect"],
    ["Your Name", "No", "minimum 3 characters"],
    ["(prefix)-Phone Number", "12 34", "Invalid phone number"],
  ] as const;
  // Breaks one field at a time and repairs it at the end of the round. Two wrong fields at once
  // would leave open which of them caused the message.
  for (const [name, text, words] of faults) {
    await fill(page, name, text);
    await tap(page, "Next");
    await closeMessage(page, words);
    await fill(page, name, entries[name]);
  }
  // The form still contains what was typed before the user went back to the terms.
  await tap(page, "Back");
  await tap(page, "Accept License");
  // This address has a valid form but belongs to an existing account, so it passes the checks
  // before it and brings up a different message.
  await fill(page, "Email Address", accounts.demo.email);
  await tap(page, "Next");
  await closeMessage(page, "A user with this email already exists");
  await fill(page, "Email Address", entries["Email Address"]);
  await submit(app, "IsUserEmailConfirmed");
  await see(page, "nora@example.com");
  await tap(page, "Next");
  await closeMessage(page, "needs to be confirmed");
  // Comes after the first attempt, so that the same button is seen both to refuse an unconfirmed
  // address and to accept it once confirmed.
  simulator.house().confirmAddress();
  await tap(page, "Next");

  await see(page, "Hub Configuration");
  await tap(page, "Next");
  await closeMessage(page, "Please fill in all the fields");
  await fill(page, "Hub/Place Name", "Lake house");
  await tap(page, /^Time Zone/);
  await closeMessage(page, "Select a country before");
  await tap(page, "Next");
  await closeMessage(page, "Please select a country");
  await chooseCountryAndZone(page);
  // Up to this point, the account and the hub exist only as entries in the app. The tap on "Next"
  // sends them.
  expect(paths(app)).toEqual([]);
  await tap(page, "Next");
  await see(page, "Congratulations Nora Owner");
  await see(page, "Lake house");
  const account = { userName: "nora@example.com", password: "Sommer2026" };
  // New hubs are at the end of the simulator's list, so the last one is the hub just registered.
  const [hub] = simulator.cloud.hubs.slice(-1);
  const chicago = timeZones.find(({ Name }) => Name === "Chicago");
  expect(simulator.sent("AddNewUserToNewPanel")).toEqual([
    {
      panelSerialNumber: "NEWHUB01",
      name: "Nora Owner",
      phoneNumber: "+44-1632960009",
      languageCode: 1,
      ...account,
      SendEulaEmail: true,
      methodToInvoke: "AddNewUserToNewPanel",
    },
  ]);
  // The name and the time zone go in a second request, which needs the id that the hub got from
  // the first. The time zone's id is sent as a string.
  expect(simulator.sent("SetPanelData")).toEqual([
    {
      panelId: hub?.id,
      ...account,
      timeZoneSettings: { timeZoneId: String(chicago?.TimeZoneId) },
      panelGeneralSettings: { panelName: "Lake house" },
    },
  ]);

  await tap(page, "Continue");
  await at(page, "#dashboard");
  await page.getByRole("heading", { name: "Lake house" }).waitFor();
  await see(page, "Disarmed");
  await tap(page, "Skip");
  await see(page, "The default PIN is");
  await tap(page, "Cancel");
  await goTo(page, "#controls/add");
  await tap(page, "Motion Detector");
  const house = simulator.houseInUse();
  await see(page, "Scanning for device");
  // The device is woken only after the app has said that it is scanning, so that the scan is there
  // to find it.
  house.wakeNewDevice();
  await see(page, "added successfully");
  await tap(page, "OK");
  await at(page, "#controls");
  await page.getByRole("link", { name: "Main" }).click();
  await tap(page, "Arm Away");
  await expect.poll(() => house.hub.state.ArmType).not.toBe(3);
  // Neither the new password nor the serial number may remain in the browser's storage after the
  // registration.
  expect(await readStorage(page)).not.toMatch(/Sommer|NEWHUB/);
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("a new hub can be added to an existing account, even if its name can't be saved", async () => {
  const app = await openApp({ address: "#hubConfiguration" });
  const { page, simulator, errors } = app;
  // This page needs a hub's serial number, so the app opens the first step instead.
  await at(page, "#ftrStepOne");
  // Some keyboards let a ninth character through.
  await page.getByRole("textbox", { name: "Serial #" }).evaluate((input) => {
    Object.assign(input, { value: "NEWHUB02 " });
    input.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await tap(page, "Next");
  await page.locator("[aria-invalid]").waitFor();
  // The field is marked as invalid without asking the server.
  expect(simulator.requests).toEqual([]);
  await fill(page, "Serial #", "NEWHUB02");
  await submit(app, "IsPanelReadyForRegistration");
  await tap(page, "Existing User");
  await fill(page, "Email Address", accounts.demo.email);
  await tap(page, "Next");
  await closeMessage(page, "Password is missing");
  await fill(page, "Password", "wrong");
  await tap(page, "Next");
  await closeMessage(page, "Email or password is incorrect");
  await fill(page, "Password", password);
  await submit(app, "ValidateCredentials");
  await fill(page, "Hub/Place Name", "Office");
  // Going back from the hub's name leads to the login form again, where the address and the
  // password have to be typed anew.
  await tap(page, "Back");
  await fill(page, "Email Address", accounts.demo.email);
  await fill(page, "Password", password);
  await tap(page, "Next");
  await chooseCountryAndZone(page);
  // While the request runs, only the browser's own back button can leave the page.
  const answer = simulator.faults.hold("AddExistingUserToNewPanel");
  simulator.faults.add({ status: 503 }, { on: "SetPanelData" });
  await tap(page, "Next");
  // The header may be inert itself or lie inside something inert, and the selector accepts both.
  await page.locator("header[inert], [inert] header").first().waitFor();
  await page.goBack();
  answer();
  // The hub has been added although its name couldn't be saved, so the message is followed by the
  // congratulations and not by a way back.
  await closeMessage(page, "Hub configuration failed.");
  await see(page, "Congratulations Dana Demo");
  const account = { userName: accounts.demo.email, password };
  expect(simulator.sent("AddExistingUserToNewPanel")).toEqual([
    { ...account, panelSerialNumber: "NEWHUB02", methodToInvoke: "AddExistingUserToNewPanel" },
  ]);
  await tap(page, "Continue");
  await at(page, "#dashboard");
  // The account has other hubs, too, but the app shows the new one.
  await tap(page, "Skip");
  // The hub in use is read after another poll, since it shows in the requests which hub the app
  // has chosen.
  await nextPoll(app);
  expect(simulator.houseInUse().hub.serialNumber).toBe("NEWHUB02");
  // The registration isn't open to a user who is logged in.
  await goTo(page, "#ftrStepOne");
  await at(page, "#dashboard");
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

/** Registers a hub for an existing account, up to the hub's name and place. */
async function registerForDemo(page: Page, serial: string): Promise<void> {
  await page.getByRole("link", { name: "Register" }).click();
  await page.getByRole("link", { name: "Skip" }).click();
  await enterSerial(page, serial);
  await tap(page, "Existing User");
  await nameHubOfDemo(page);
}

async function nameHubOfDemo(page: Page): Promise<void> {
  await fill(page, "Email Address", accounts.demo.email);
  await fill(page, "Password", password);
  await tap(page, "Next");
  await fill(page, "Hub/Place Name", "Office");
  await chooseCountryAndZone(page);
}

/**
 * Puts both storages into one string, so a search finds a text in a key as well as in a value.
 */
const readStorage = (page: Page) =>
  page.evaluate(() => JSON.stringify([localStorage, sessionStorage]));
const isAtLogin = (page: Page) => page.getByRole("button", { name: "Log in" }).waitFor();

test("going back to the login ends a registration, and going forward neither resumes it nor logs in", async () => {
  const app = await openApp({ address: "#login" });
  const { page, simulator, errors } = app;
  await isAtLogin(page);
  const walk = (steps: number) => page.evaluate((by) => history.go(by), steps);
  const length = () => page.evaluate(() => history.length);
  // The number of history entries is measured instead of assumed. If it grows from 2 to 9, going
  // back by 7 leads to the login, and going forward by 7 leads to the last step again.
  const start = await length();

  await registerForDemo(page, "NEWHUB01");
  const toConfiguration = (await length()) - start;
  await walk(-toConfiguration);
  await isAtLogin(page);
  expect(await readStorage(page)).not.toContain("NEWHUB");
  await walk(toConfiguration);
  await see(page, "Serial #");
  expect(new URL(page.url()).hash).toBe("#ftrStepOne");
  expect(paths(app)).toEqual([]);

  // Only the hash of the address changes, so the app isn't loaded again and the history grows by
  // one entry. The second count starts from there.
  await page.goto(`${page.url().split("#")[0]}#login`);
  await isAtLogin(page);
  const again = await length();
  await registerForDemo(page, "NEWHUB01");
  await tap(page, "Next");
  await see(page, "Congratulations");
  const toEnd = (await length()) - again;
  await walk(-toEnd);
  await isAtLogin(page);
  await walk(toEnd);
  // There is no event to wait for when nothing should happen. The pause gives the app time to log
  // in or to move on by mistake before the checks.
  await page.waitForTimeout(1000);
  await isAtLogin(page);
  expect(await page.getByRole("button", { name: "Continue" }).count()).toBe(0);
  // Without a request for the state, no login has taken place, not even one that the page doesn't
  // show.
  expect(simulator.sent("getState")).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("two tabs can register different hubs at once, even after a reload or a lost answer", async () => {
  const { page: first, simulator, server, errors } = await openApp({ address: "#login" });
  await registerForDemo(first, "NEWHUB01");
  // Pages of one context share localStorage, but each has its own sessionStorage. That makes them
  // a fair test of whether the two registrations get mixed up.
  const second = await first.context().newPage();
  await second.goto(`${server.url}#login`);
  await isAtLogin(second);
  await second.goto(`${server.url}#ftrStepOne`);
  await enterSerial(second, "NEWHUB02");
  await tap(second, "New User");
  await see(second, "Accept License");
  // The reload closes the terms, but the app still knows the hub.
  await second.reload();
  await tap(second, "Existing User");

  // The first tab's request gets a 503. No second tap on "Next" follows, so the app has to get
  // past the failure by itself.
  simulator.faults.add({ status: 503 }, { on: "AddExistingUserToNewPanel" });
  await tap(first, "Next");
  await see(first, "Congratulations Dana Demo");
  await fill(second, "Email Address", accounts.terms.email);
  await fill(second, "Password", password);
  await tap(second, "Next");
  await tap(second, "Accept License");
  await fill(second, "Hub/Place Name", "Shop");
  await chooseCountryAndZone(second);
  await tap(second, "Next");
  await see(second, "Congratulations Tim Terms");
  // The last two hubs in the order in which they were added. Each must have the name from its own
  // tab.
  const hubs = simulator.cloud.hubs.slice(-2);
  expect(hubs.map(({ serialNumber, name }) => [serialNumber, name])).toEqual([
    ["NEWHUB01", "Office"],
    ["NEWHUB02", "Shop"],
  ]);

  // The login can be repeated, whichever of its requests has failed.
  for (const on of ["getState", "GetEula"]) {
    simulator.faults.add({ status: 503 }, { on });
    await tap(second, "Continue");
    await closeMessage(second, "(503)");
  }
  await tap(second, "Continue");
  await tap(second, "Accept License");
  await second.getByRole("heading", { name: "Shop" }).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a registration that a reload interrupts can be finished, even if the hub has been added already", async () => {
  const app = await openApp({ address: "#login" });
  const { page, simulator, errors } = app;
  await registerForDemo(page, "NEWHUB01");
  simulator.faults.add({ drop: true }, { on: "AddExistingUserToNewPanel" });
  await tap(page, "Next");
  // The reload has to wait until the simulator has received the request. Earlier, it would only
  // test a registration that was never sent.
  await expect.poll(() => paths(app)).toEqual(["Panels/AddExistingUserToNewPanel"]);
  await page.reload();
  // The serial number isn't typed again: the app still knows the hub after the reload and offers
  // the choice of user at once.
  await tap(page, "Existing User");
  await nameHubOfDemo(page);
  await tap(page, "Next");
  await see(page, "Congratulations Dana Demo");
  // The last hub carries the name from the second round, so the repeated request has led to a
  // finished registration.
  expect(simulator.cloud.hubs.at(-1)).toMatchObject({ serialNumber: "NEWHUB01", name: "Office" });
  await tap(page, "Continue");
  await at(page, "#dashboard");
  expect(await readStorage(page)).not.toContain("NEWHUB");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("leaving a registration for the login clears the password that was typed in its form", async () => {
  const { page, errors } = await openApp({ address: "#ftrStepOne" });
  await enterSerial(page, "NEWHUB01");
  await tap(page, "New User");
  await tap(page, "Accept License");
  await fill(page, "Email Address", "nora@example.com");
  await fill(page, "Password", "Sommer2026");
  await tap(page, "Back");
  await tap(page, "Accept License");
  const typed = page.getByRole("textbox", { name: "Password", exact: true });
  // First shows that the form does keep its entries between its own steps. Without this, the empty
  // field at the end would prove little.
  expect(await typed.inputValue()).toBe("Sommer2026");
  await goTo(page, "#login");
  await isAtLogin(page);
  await page.goBack();
  await see(page, "Serial #");
  // The form is empty even when it is opened for another hub.
  await page.evaluate(() => {
    sessionStorage.setItem("panelSerialNumber", "NEWHUB02");
    location.hash = "#registerNewUser";
  });
  await typed.waitFor();
  expect(await typed.inputValue()).toBe("");
  expect(errors).toEqual([]);
});

test("a new hub gets its name even if the user returns to the login before the server has answered", async () => {
  const app = await openApp({ address: "#login" });
  const { page, simulator, errors } = app;
  await registerForDemo(page, "NEWHUB01");
  // The request stays unanswered while the user leaves. It must have reached the simulator before
  // that, hence the poll before going to the login.
  const answer = simulator.faults.hold("AddExistingUserToNewPanel");
  await tap(page, "Next");
  await expect.poll(() => paths(app)).toEqual(["Panels/AddExistingUserToNewPanel"]);
  await goTo(page, "#login");
  await isAtLogin(page);
  answer();
  // The name is sent in a request that follows the held one, so "Office" shows that the app went
  // on with it after the user had left.
  await expect.poll(() => simulator.cloud.hubs.at(-1)?.name).toBe("Office");
  await page.waitForTimeout(500);
  expect(new URL(page.url()).hash).toBe("#login");
  expect(await page.getByRole("alertdialog").count()).toBe(0);
  await logIn(page, accounts.neighbour.email);
  await at(page, "#dashboard");
  // The first request for the state must carry the new user's address, not the one typed in the
  // registration that went on in the background.
  expect(simulator.sent("getState")[0]).toEqual({ userName: accounts.neighbour.email, password });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("an extender is added by its serial number", async () => {
  const app = await openApp({ loggedIn: true, address: "#setupRepeaterTutorial" });
  const { page, simulator, errors } = app;
  // Set before a serial number is entered, since it affects how long the simulated hub takes for
  // its steps.
  simulator.house().hub.stepTime = 0;
  await see(page, "Set up the extender");
  await page.getByRole("link", { name: "Skip" }).click();
  await enterSerial(page, "NOSUCH01");
  await see(page, "Serial Number Not Valid");
  await enterSerial(page, "NEWHUB03");
  await closeMessage(page, "You can’t add a hub as a extender");
  await enterSerial(page, "REPEAT01");
  await see(page, "added successfully");
  expect(simulator.sent("Panels/AddDevice").at(-1)).toEqual({
    userName: accounts.demo.email,
    password,
    panelId: 1001,
    deviceType: 208,
    ownerUserId: 0,
    partition: 0,
    securityMode: 0,
    isChime: false,
    isNormallyOpen: false,
    isPulseDevice: false,
    utDeviceType: 0,
    addDeviceParameters: { deviceType: 208, serialNumber: "REPEAT01" },
  });
  await fill(page, "Name", "Attic");
  await tap(page, "OK");
  await at(page, "#dashboard");
  expect(simulator.house().device("Attic").Type).toBe(208);
  // The counterpart to the next test: an extender that was added to the end must not be removed
  // again.
  expect(simulator.sent("AbortRepeaterAddition")).toEqual([]);
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("leaving the screen while an extender is being added removes the extender from the hub again", async () => {
  const app = await openApp({ loggedIn: true, address: "#registerRepeater" });
  const { page, simulator, errors } = app;
  const { hub } = simulator.house();
  hub.stepTime = 4;
  const before = hub.devices.length;
  await enterSerial(page, "REPEAT01");
  await page.getByRole("dialog", { name: "Extender" }).waitFor();
  expect(hub.devices).toHaveLength(before + 1);
  // Read while the extender is still in the hub's list, because the request to remove it has to
  // name this serial number.
  const repeaterPanelId = hub.devices.at(-1)?.serialNumber;
  // An alarm or a push message may open another screen. The user then stays there.
  await goTo(page, "#history");
  await expect
    .poll(() => simulator.sent("AbortRepeaterAddition"))
    .toEqual([
      {
        userName: accounts.demo.email,
        password,
        panelId: 1001,
        repeaterPanelId,
      },
    ]);
  expect(new URL(page.url()).hash).toBe("#history");
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("a hub without a connection gets its mobile data settings by text message", async () => {
  const { page, simulator, errors } = await openApp({ address: "#ftrApnSettings" });
  await tap(page, /^Operator/);
  await closeMessage(page, "Select a country before setting the operator");
  await page.getByRole("link", { name: /^Country/ }).click();
  await tap(page, "Germany");
  await page.getByRole("link", { name: /^Operator/ }).click();
  await tap(page, /Vodafone/);
  await see(page, "APN SETTINGS");
  // Takes the value that the app has filled in for the chosen operator. The check at the end that
  // it isn't empty matters, since otherwise a form that fills in nothing would pass, too.
  const apnAddress = await page.getByRole("textbox", { name: "APN Name" }).inputValue();
  await fill(page, "APN User", "box");
  await fill(page, "SIM", "491520000000");
  await tap(page, "Send SMS to Hub");
  await closeMessage(page, "Serial Number is required");
  await fill(page, "Place (Hub) serial number", "NEWHUB01");
  await tap(page, "Send SMS to Hub");
  await closeMessage(page, "Processing in the Hub may take up to 5 minutes");
  await at(page, "#ftrStepOne");
  expect(simulator.sent("SetPanelApnMobile")).toEqual([
    {
      phoneNumber: "491520000000",
      apnAddress,
      apnUser: "box",
      apnPassword: expect.any(String),
      serialNumber: "NEWHUB01",
    },
  ]);
  expect(apnAddress).not.toBe("");
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});
