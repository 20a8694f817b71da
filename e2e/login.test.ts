/*
 * Drives the app in a browser through its login screen and the paths that start there: logins of
 * users and staff, refusals, forgotten passwords and PINs, a factory reset and the way to another
 * server. A test opens an app of its own with a simulator as the server, prepares accounts or
 * faults there, works the screen by roles and visible texts, and then compares what the simulator
 * received with what was expected. Preparation has to come before the step it affects, because the
 * app reads its settings while loading and a fault has to be in place before its request arrives.
 * Negative checks such as an empty list of requests come after a wait for something visible, since
 * they don't wait themselves.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { settings } from "../simulator/settings";
import { accounts, digestPin, password } from "../simulator/world";
import { codes } from "../src/codes";
import type { AppProperties } from "../src/lib/app_properties";
import { closeApps, closeBrowser, goTo, holdAnswer, logIn, openApp } from "./support/app";
import { collectTraces, readStorage } from "./support/secrets";

// As hooks, these run even if a test fails halfway. The apps are closed after each test, the
// browser once at the end of the file.
afterEach(closeApps);
afterAll(closeBrowser);

/**
 * Without "exact", Playwright accepts any name that contains the text, in upper or lower case. An
 * action on a locator that matches two elements throws, so the names of fields and buttons must
 * match in full.
 */
const entry = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
/**
 * The name may be just a part of the dialog's title here.
 */
const dialog = (page: Page, name: string) => page.getByRole("alertdialog", { name });

/** Reloads the app with other settings of the build. */
async function changeSettings(page: Page, changes: Partial<AppProperties>): Promise<void> {
  // The route has to be registered before the reload, because the script is fetched while the page
  // loads. It stays registered, so a later reload of the same page gets the changes as well.
  await page.route("**/properties.js", async (route) => {
    const response = await route.fetch();
    // The statement is appended to the script, so appProperties exists by the time it runs.
    // Object.assign replaces the given settings and leaves the others as they were.
    const change = `Object.assign(appProperties, ${JSON.stringify(changes)});`;
    const body = `${await response.text()}\n${change}`;
    // Passing the fetched response keeps its status and headers; only the body is replaced.
    await route.fulfill({ response, body });
  });
  await page.reload();
}

/** Stores the record that the PIN lock leaves when a user has forgotten the PIN. */
function forgetPin(page: Page, username: string): Promise<void> {
  // The function runs in the page, where variables of the test don't exist, so the record is built
  // here and passed as an argument. It is JSON in Base64, holding just the user name. Local
  // storage belongs to the page's origin, so the app must be open already.
  return page.evaluate(
    (record) => localStorage.setItem("resetPincodeUserData", record),
    btoa(JSON.stringify({ username })),
  );
}

test("a user can log in with the keyboard alone, and the password is neither stored nor logged", async () => {
  const { page, simulator, errors } = await openApp({ address: "#login" });
  const traces = collectTraces(page);
  // Pressing a key on a locator focuses the element first. Tab then moves on from the email field
  // and Shift+Tab moves back, so the typing below depends on the tab order working in both
  // directions.
  await entry(page, "Email Address").press("Tab");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.type(accounts.demo.email);
  await page.keyboard.press("Tab");
  await page.keyboard.type(password);
  await page.keyboard.press("Enter");
  await page.waitForURL(/#dashboard$/);

  // The first getState is the login itself. Its body must hold these two members and no others.
  expect(simulator.sent("getState")[0]).toEqual({ userName: accounts.demo.email, password });
  expect(await readStorage(page)).not.toContain(password);
  expect(traces.join("\n")).not.toContain(password);
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("the address of the login leads to the home screen if the user is logged in already", async () => {
  const { page } = await openApp({ address: "#login", loggedIn: true });
  await page.waitForURL(/#dashboard$/);
});

test("the browser's back button leaves the app without logging the user out", async () => {
  // After a reload, this address leads to the login.
  const { page } = await openApp({ address: "#changePasswordExpired" });
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  // Logging out and in again puts a second pass through the login into the history, which going
  // back has to get through as well.
  await goTo(page, "#logout");
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  // Every poll takes one more step back, so the test needn't know how many entries the app has
  // left in the history. The page is about:blank once the app has been left.
  const goBack = async () => {
    await page.goBack();
    return page.url();
  };
  await expect.poll(goBack).toBe("about:blank");
  // Coming back to the app brings up the PIN dialog rather than the login, which shows that the
  // user is still logged in.
  await page.goForward();
  await page.getByRole("dialog", { name: "PIN" }).waitFor();
});

test("the login's fields are marked for password managers", async () => {
  const { page } = await openApp({ address: "#login" });
  // The inputs are listed in document order, and a missing attribute would appear as null. The
  // comparison therefore also fails if a field is added or the two change places.
  const hints = await page
    .locator("form input")
    .evaluateAll((inputs) =>
      inputs.map((input) => [input.getAttribute("type"), input.getAttribute("autocomplete")]),
    );
  expect(hints).toEqual([
    ["email", "username"],
    ["password", "current-password"],
  ]);
});

test("missing or invalid entries in the login are named, and nothing is sent", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  const alert = page.getByRole("alert");
  // Collects the ids of elements that have the attribute, whatever its value. An element with
  // aria-invalid="false" would be listed too, so the app has to remove the attribute from a valid
  // field.
  const marked = () =>
    page.locator("[aria-invalid]").evaluateAll((inputs) => inputs.map(({ id }) => id));

  await button(page, "Log in").tap();
  await alert.getByText("Password is missing").waitFor();
  // Both empty fields are marked, although the message names just the password. Tapping the other
  // field then switches the message to that one.
  expect(await marked()).toEqual(["email", "password"]);
  await entry(page, "Email Address").tap();
  await alert.getByText("Email is missing").waitFor();

  // With an open keyboard there is little room. A field that is tapped must still stay under the
  // finger.
  await page.setViewportSize({ width: 390, height: 260 });
  await button(page, "Log in").tap();
  const secret = entry(page, "Password");
  // A tap scrolls its target into view by itself, which would change the position. Scrolling
  // beforehand means that any difference between the two boxes comes from the app's reaction to
  // the tap.
  await secret.scrollIntoViewIfNeeded();
  const place = await secret.boundingBox();
  await secret.tap();
  await alert.getByText("Password is missing").waitFor();
  expect(await secret.boundingBox()).toEqual(place);

  // A password without an e-mail address must lead to an error message, too.
  await entry(page, "Password").fill(password);
  // Typing into the password field clears the mark of the email field as well, although that one
  // is still empty. The next attempt has to set it anew.
  await expect.poll(marked).toEqual([]);
  await page.keyboard.press("Enter");
  await alert.getByText("Email is missing").waitFor();

  // The domain has no dot, so this counts as an invalid format and not as a missing entry.
  await entry(page, "Email Address").fill("demo@example");
  await page.keyboard.press("Enter");
  await alert.getByText("Email format is invalid").waitFor();
  // The list covers the whole test, so none of the failed attempts above may have sent anything.
  expect(simulator.requests).toEqual([]);
});

// A row gives the case for the title, the changes to an otherwise valid login, and the expected
// message. Rows with "email" or "secret" are refused because of the simulator's accounts; those
// with "refuse" log in with valid data and get the given error code.
test.each([
  [
    "a wrong password",
    { email: accounts.demo.email, secret: "Wrong1234" },
    "Email or password is incorrect",
  ],
  ["a locked account", { email: accounts.locked.email }, "Your account is locked. Try again later"],
  [
    "an account without a hub",
    { email: accounts.homeless.email },
    "You don't have any associated hubs",
  ],
  [
    "a suspended account",
    { refuse: codes.errors.ServiceSuspended },
    "Your account is suspended. Please contact your service provider",
  ],
  [
    "a hub in installation mode",
    { refuse: codes.errors.InPanelInstallationMode },
    "Installation in progress, try again soon.",
  ],
  [
    "an unexpected error code",
    { refuse: codes.errors.InvalidFileName },
    "Unknown error occurred. Please try again later.",
  ],
])(
  "a login that fails because of %s shows a message and keeps the email address",
  async (_case, {
    email = accounts.demo.email,
    secret = password,
    refuse,
  }: { email?: string; secret?: string; refuse?: number }, message) => {
    const { page, simulator } = await openApp({ address: "#login" });
    // The fault must be in place before Enter sends the login. Rows without a code add none.
    if (refuse) simulator.faults.add({ refuse }, { on: "getState" });
    await entry(page, "Email Address").fill(email);
    await entry(page, "Password").fill(secret);
    await page.keyboard.press("Enter");
    await page.getByText(message).waitFor();

    // Counting doesn't wait, so this check relies on the message above having appeared first. The
    // spinner must be gone by then.
    expect(await page.getByRole("status", { name: "Loading" }).count()).toBe(0);
    expect(await entry(page, "Email Address").inputValue()).toBe(email);
    expect(page.url()).toMatch(/#login$/);
    expect(simulator.complaints).toEqual([]);
  },
);

test.each(["installer", "guard"])(
  'staff with the role "%s" can log in to a customer\'s hub',
  async (who) => {
    const { page, simulator } = await openApp({ address: "#login" });
    const traces = collectTraces(page);
    await forgetPin(page, `${who}.hub@example.com`);
    // The login for staff opens after two quick taps, or after pressing Enter twice.
    if (who === "guard") {
      await button(page, "Welcome Home").focus();
      await page.keyboard.type("\n\n");
    } else await button(page, "Welcome Home").dblclick();

    // The first attempt has a wrong account id. Afterwards only the id is filled in again, so the
    // form must have kept the email address and the password.
    await entry(page, "Account Id").fill("4711");
    await logIn(page, `${who}@provider.example`);
    await dialog(page, "No Response").getByText("Please enter a valid Account id").waitFor();
    await button(page, "Close").tap();
    await entry(page, "Account Id").fill("1001");
    await page.keyboard.press("Enter");
    await page.waitForURL(/#dashboard$/);

    // The last ValidateUser belongs to the second attempt, with the account id 1001.
    expect(simulator.sent("ValidateUser").at(-1)).toEqual({
      Email: `${who}@provider.example`,
      Password: password,
      PanelId: "1001",
      MobileGroupToken: settings.serviceProviderType,
    });
    // After the staff's own login, the app goes on with the name of the hub's user, which is also
    // the name in the PIN record.
    expect(simulator.sent("getState")[0]).toMatchObject({ userName: `${who}.hub@example.com` });
    // The forgotten PIN is replaced in this login, too, and just once. Polling is needed because
    // the request may follow after the home screen has opened.
    await expect.poll(() => simulator.sent("SaveData").length).toBe(1);
    expect(await readStorage(page)).not.toContain(password);
    expect(traces.join("\n")).not.toContain(password);
    expect(simulator.complaints).toEqual([]);
  },
);

test('after a wrong password in the login for staff, "Back" leads to the login for users', async () => {
  const { page } = await openApp({ address: "#login" });
  await button(page, "Welcome Home").dblclick();
  await entry(page, "Account Id").fill("1001");
  await logIn(page, "nobody@provider.example");
  await page.getByRole("alert").getByText("Your login information is incorrect").waitFor();
  await button(page, "Back").tap();
  // Both forms have fields for the email address and the password. Without this wait, logIn could
  // fill in the staff's form while it is still on the screen.
  await entry(page, "Account Id").waitFor({ state: "detached" });
  await logIn(page);
  await page.waitForURL(/#dashboard$/);
});

test("staff who decline the terms are logged out at the server, but not by the phone's back key during the login", async () => {
  const app = await openApp({ address: "#login", phone: {} });
  const { page, simulator } = app;
  // Makes the login stop at the terms, where the staff can decline.
  simulator.account("installer.hub@example.com").readTerms = false;
  await button(page, "Welcome Home").dblclick();
  await entry(page, "Account Id").fill("1001");
  const pressBack = () => page.evaluate(() => window.pretendPhone.pressBack());
  // Presses the back key at the moment when the code of the terms' screen is requested, and lets
  // the request through only afterwards.
  await page.route("**/eula_and_privacy_notice*", async (route) => {
    await pressBack();
    await route.continue();
  });
  // The answer has to be held before the login starts. The back key is then pressed while getState
  // is under way, and calling the returned function lets the login continue.
  const answer = holdAnswer(app, "getState");
  await logIn(page, "installer@provider.example");
  await expect.poll(() => simulator.sent("getState").length).toBe(1);
  await pressBack();
  await answer();
  await button(page, "Cancel").waitFor();
  // Two presses of the back key have happened by now, one during getState and one while the terms
  // were loading. Neither may have caused a logout.
  expect(simulator.sent("VendorStaff/Logout")).toEqual([]);
  await button(page, "Cancel").tap();
  await button(page, "Log Out").tap();
  await page.waitForURL(/#login$/);
  // An array must match in length as well, so exactly one logout is expected, with the account id
  // that was entered.
  await expect
    .poll(() => simulator.sent("VendorStaff/Logout"))
    .toMatchObject([{ PanelId: "1001" }]);
});

test("going back in the middle of a login cancels it, and going forward doesn't resume it", async () => {
  const { page, simulator, errors } = await openApp({ address: "#login" });
  // With this value, "OK" on the confirmation screen would lead on to the home screen, so there is
  // a login that going forward could wrongly resume.
  simulator.account(accounts.unconfirmed.email).emailConfirmation = 2;
  for (const [{ email }, goOn] of [
    [accounts.terms, "Accept License"],
    [accounts.unconfirmed, "OK"],
  ] as const) {
    await logIn(page, email);
    await button(page, goOn).waitFor();
    await page.goBack();
    await entry(page, "Password").waitFor();
    await page.goForward();
    // Going forward would return to the screen that was left. The app has to end up at the login
    // instead, with an empty password field.
    await page.waitForURL(/#login$/);
    expect(await entry(page, "Password").inputValue()).toBe("");
  }

  // The user goes back while the code of the terms' screen is still loading.
  const notice = "**/eula_and_privacy_notice*";
  // A handler that does nothing leaves the request pending, so the screen never finishes loading.
  // The reload makes the app fetch code again that it already loaded in the loop.
  await page.route(notice, () => {});
  await page.reload();
  await logIn(page, accounts.terms.email);
  await page.waitForURL(/#eula/);
  await page.goBack();
  await page.getByRole("status", { name: "Loading" }).waitFor({ state: "detached" });
  // The registration below shows the terms as well and needs this code.
  await page.unroute(notice);

  // Registering a new user leads to a screen with the same "Accept License" button. Accepting
  // there must continue the registration; if the cancelled login were still remembered, AcceptEula
  // would be sent for it.
  await page.getByRole("link", { name: "Register" }).tap();
  await page.getByRole("link", { name: "Skip" }).tap();
  await entry(page, "Serial #").fill("NEWHUB01");
  await button(page, "Next").tap();
  await button(page, "New User").tap();
  await button(page, "Accept License").tap();
  await page.waitForURL(/#registerNewUser$/);
  expect(simulator.sent("AcceptEula")).toEqual([]);
  expect(errors).toEqual([]);
});

test("staff can reset a hub to its factory settings, and the app asks before it does so", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  // This reloads the page, so it has to come before anything is opened or filled in.
  await changeSettings(page, { isResetPanelToFactoryEnabled: true });
  await button(page, "Welcome Home").dblclick();
  await entry(page, "Account Id").fill("1001");
  await button(page, "Reset To Factory").tap();
  expect(await entry(page, "Hub Serial Number").inputValue()).toBe("");
  await entry(page, "Email Address").fill("installer@provider.example");
  await entry(page, "Password").fill(password);
  // Seven characters, one too few; RESET004 below has the required eight.
  await entry(page, "Hub Serial Number").fill("RESET00");
  await page.keyboard.press("Enter");
  await page.getByRole("alert").getByText("Serial Number Should Be 8 Charters").waitFor();

  await entry(page, "Hub Serial Number").fill("RESET004");
  await page.keyboard.press("Enter");
  // Enter has only brought up the question. The request may go out once the dialog that names the
  // hub is confirmed.
  expect(simulator.sent("ResetPanelToFactory")).toEqual([]);
  await dialog(page, "Hub RESET004").getByRole("button", { name: "OK" }).tap();
  await page.getByText("Hub has been reset successfully").waitFor();
  expect(simulator.cloud.freeSerials).toContain("RESET004");
  expect(simulator.complaints).toEqual([]);
});

test("a forgotten password is reset by mail", async () => {
  const { page, simulator, server } = await openApp({ address: "#login" });
  // With no address entered, the button just shows a hint. The second tap, with an address, asks
  // for confirmation before the mail is requested.
  await button(page, "Forgot Password").tap();
  await page.getByText("Enter your email address and tap Forgot Password again.").waitFor();
  await button(page, "OK").tap();
  await entry(page, "Email Address").fill(accounts.demo.email);
  await button(page, "Forgot Password").tap();
  await dialog(page, "Reset Password").getByRole("button", { name: "OK" }).tap();
  await page.getByText("A message with a reset password link has been sent").waitFor();

  const [mail] = simulator.cloud.mails;
  // The link ends with "&" because the mail appends the reset's own part directly, here
  // "simulated-reset". The domain parameter repeats the server's address.
  const link = `${server.url}${settings.resetPasswordPath}resetpassword?domain=${server.url}&lang=en-US&`;
  expect(mail?.to).toBe(accounts.demo.email);
  expect(mail?.subject).toBe(`${settings.productName} Password Reset`);
  expect(mail?.body).toContain(`<a href=${link}simulated-reset>Reset Password</a>`);

  await button(page, "OK").tap();
  await entry(page, "Email Address").fill("stranger@example.com");
  await button(page, "Forgot Password").tap();
  await dialog(page, "Reset Password").getByRole("button", { name: "OK" }).tap();
  await page.getByText("Error sending password email.").waitFor();

  // A second error must be shown, too, whatever message the first one left on the screen.
  await button(page, "OK").tap();
  // The email field keeps the stranger's address, so the loop needn't fill it in. A fault is added
  // right before its request, which ties each message to its code.
  for (const [refuse, message] of [
    [codes.errors.Lockout, "Your account is locked. Try again later"],
    [codes.errors.InvalidFileName, "Unknown error occurred. Please try again later."],
  ] as const) {
    simulator.faults.add({ refuse }, { on: "SendResetEmail" });
    await button(page, "Forgot Password").tap();
    await dialog(page, "Reset Password").getByRole("button", { name: "OK" }).tap();
    await page.getByText(message).waitFor();
  }
});

test("a forgotten PIN is replaced by the default one once the server has accepted the login", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  await forgetPin(page, accounts.demo.email);
  await entry(page, "Email Address").fill(accounts.demo.email);
  await entry(page, "Password").fill("Wrong1234");
  await page.keyboard.press("Enter");
  await page.getByRole("alert").waitFor();
  // The refused login must leave the PIN alone, as anyone could otherwise reset it by entering an
  // address.
  expect(simulator.sent("SaveData")).toEqual([]);

  await logIn(page);
  await expect.poll(() => simulator.sent("SaveData").length).toBe(1);
  // The value sent is a JSON text with the digest of the default PIN, not the PIN itself.
  const pincode = digestPin(settings.defaultPinCode);
  expect(simulator.sent("SaveData")[0]).toMatchObject({
    userName: accounts.demo.email,
    password,
    value: JSON.stringify({ pincode }),
  });
});

test("a forgotten PIN is reset only for its own user, even if another user logs in first", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  // Both accounts now refer to the same storages object, so the user name in the record is what
  // has to keep them apart.
  const { storages } = simulator.account(accounts.demo.email);
  simulator.account(accounts.terms.email).storages = storages;
  // The record is in capitals while the logins use the address as it is. The reset at the end thus
  // also shows that case doesn't matter.
  await forgetPin(page, accounts.terms.email.toUpperCase());
  await logIn(page, accounts.terms.email);
  await button(page, "Accept License").waitFor();
  // The first login of the PIN's owner is given up at the terms, and the second one fails below.
  // Neither may use up the record or pass it on to the next user.
  await page.goBack();

  // The hub is offline, so the login's answer may lack its id. The list of hubs then fails to load.
  simulator.faults.add({ refuse: codes.errors.PanelNotConnected }, { on: "getState" });
  simulator.faults.add({ status: 500 }, { on: "GetUserPanels" });
  // Lets the second login get past the terms, so that the offline hub is what stops it.
  simulator.account(accounts.terms.email).readTerms = true;
  await logIn(page, accounts.terms.email);
  await dialog(page, "No Connection").getByRole("button").tap();

  await logIn(page);
  await page.waitForURL(/#dashboard$/);
  // A getState with lastUpdateTime is a regular poll, not a login. Waiting for two of them gives
  // the app time to send a wrong SaveData before its absence is checked.
  const polls = () => simulator.sent("getState").filter((body) => "lastUpdateTime" in body).length;
  await expect.poll(polls).toBeGreaterThan(1);
  expect(simulator.sent("SaveData")).toEqual([]);

  await goTo(page, "#logout");
  await logIn(page, accounts.terms.email);
  await page.getByText(`The default PIN is ${settings.defaultPinCode}`).waitFor();
  // There is one SaveData in the whole test, sent for the owner of the record.
  expect(simulator.sent("SaveData")).toMatchObject([{ userName: accounts.terms.email, password }]);
});

test('"Change DNS" opens the page where another server can be chosen', async () => {
  // The query stands before the hash, so it survives the reload in changeSettings.
  const { page } = await openApp({ address: "?showChangeDnsLink=true#login" });
  const changeDnsServerUrl = "https://assets.example/change-dns";
  await changeSettings(page, { changeDnsServerUrl, versionChangeDns: "1.0.3" });
  // Answers the other server's address with an empty page, so the test needs no network for it.
  await page.route(`${changeDnsServerUrl}/**`, (route) => route.fulfill({ body: "" }));
  await button(page, "Change DNS").tap();
  await page.waitForURL(
    `${changeDnsServerUrl}/1.0.3/index.html?autoRedirect=false&assetsFolderVersion=desktop`,
  );
});
