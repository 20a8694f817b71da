/*
 * Covers logins that the server accepts only under a condition: terms still to be accepted, an
 * email address to be confirmed, or an expired password to be changed. A test logs in with an
 * account that has such a condition, handles or tries to dodge the screen that appears, and checks
 * where the app ends up and what the simulator received. Some tests change the account in the
 * simulator between two logins, or hold back an answer to look at the app while it waits. Leaving
 * such a screen early has to end at the login.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts, password } from "../simulator/world";
import { closeApps, closeBrowser, goTo, holdAnswer, logIn, openApp } from "./support/app";
import { readStorage } from "./support/secrets";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * The full match matters on the screen for changing a password: "Password" as a mere part of a
 * name would also find "Old password" and "New password".
 */
const entry = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const dialog = (page: Page, name: string) => page.getByRole("alertdialog", { name });

test("a user who hasn't accepted the terms yet can log in by accepting them", async () => {
  // Los Angeles is behind UTC, so a date converted to local time could slip into the month before:
  // midnight UTC on the first of January is 4 p.m. on 31 December there. The month shown below
  // must not shift like that.
  const { page, simulator, errors } = await openApp({
    address: "#login",
    context: { timezoneId: "America/Los_Angeles" },
  });
  await logIn(page, accounts.terms.email);
  await page.getByRole("heading", { name: "EULA & Privacy Notice" }).waitFor();
  await page.getByRole("link", { name: "Last update: January 2026" }).waitFor();
  await page.getByText("Your data", { exact: true }).tap();
  await page.getByText("Your data: invented for the simulator.").waitFor();

  await button(page, "Email").tap();
  await page.getByText(`Email sent to ${accounts.terms.email}`).waitFor();

  await button(page, "Cancel").tap();
  await dialog(page, "Attention").getByRole("button", { name: "Log Out" }).tap();
  await page.waitForURL(/#login$/);

  await logIn(page, accounts.terms.email);
  await button(page, "Cancel").tap();
  // Escape closes the question about logging out and leaves the terms open, so they can still be
  // accepted.
  await page.keyboard.press("Escape");
  await button(page, "Accept License").press("Enter");
  await page.waitForURL(/#dashboard$/);
  // Two logins reached the terms, but just the accepted one may have sent this request. It carries
  // the user's name and password.
  expect(simulator.sent("AcceptEula")).toMatchObject([
    { userName: accounts.terms.email, password },
  ]);
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});

test("the full terms open in a new window that can't access the app's window", async () => {
  const { page } = await openApp({ address: "#login" });
  // The route belongs to the context because the link opens a new page, which a route of the first
  // page wouldn't cover.
  await page.context().route("https://provider.example/**", (route) => route.fulfill({ body: "" }));
  await logIn(page, accounts.terms.email);
  // The wait starts before the tap and is awaited after it; otherwise the event could pass
  // unnoticed.
  const opened = page.context().waitForEvent("page");
  await page.getByRole("link", { name: "Read more" }).first().tap();
  const other = await opened;
  await other.waitForURL("https://provider.example/legal/0");
  expect(await other.evaluate(() => window.opener)).toBeNull();
});

test("a user with an unconfirmed email address can log in only after confirming it", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  const { email } = accounts.unconfirmed;
  await logIn(page, email);
  await page.getByText("Your email is not verified, first confirm your email:").waitFor();
  await page.getByText(email).waitFor();
  await button(page, "request a new email").tap();
  await page.getByText(`Email sent to ${email}`).waitFor();
  expect(simulator.cloud.mails).toMatchObject([{ to: email }]);

  await button(page, "OK").tap();
  await page.waitForURL(/#login$/);
  // Stands for the user following the link in the mail. Until then, "OK" leads back to the login;
  // now the login goes straight to the home screen.
  simulator.account(email).emailConfirmation = 0;
  await logIn(page, email);
  await page.waitForURL(/#dashboard$/);
  expect(simulator.complaints).toEqual([]);
});

test("a wrong email address can be changed before it is confirmed", async () => {
  const app = await openApp({ address: "#login" });
  const { page, simulator } = app;
  await logIn(page, accounts.unconfirmed.email);
  await button(page, "Change").tap();
  // The locator is looked up anew at each use, so it also serves for the dialog that is opened
  // again after the refusal.
  const change = dialog(page, "Change email address");
  // Brings the keyboard for email addresses.
  expect(await change.getByRole("textbox").getAttribute("type")).toBe("email");
  await change.getByRole("textbox").fill("una@");
  await page.keyboard.press("Enter");
  await change.locator(".dialogPopupInputError").waitFor();
  // An address without a domain is refused within the dialog, before any request.
  expect(simulator.sent("ModifyUser")).toEqual([]);
  // Holds back the answer and turns it into a refusal. The test can look at the blocked dialog
  // first and then let the refusal arrive by calling the function.
  const refuse = holdAnswer(app, "ModifyUser", { refuse: 1 });
  await change.getByRole("textbox").fill("una@example.net");
  await page.keyboard.press("Enter");
  // The spinner covers the dialog, too, so that the change isn't sent twice.
  await page.locator("[inert] [name=dialog-input]").waitFor({ state: "attached" });
  await refuse();
  const refusal = dialog(page, "No Response");
  await refusal.getByText("Unknown error occurred (903). Please try again later.").waitFor();
  await refusal.getByRole("button", { name: "OK" }).tap();
  await button(page, "Change").tap();
  await change.getByRole("textbox").fill("Una@example.com");
  await page.keyboard.press("Enter");
  await page.waitForURL(/#login$/);
  // The address was typed with a capital letter, yet the account is found in lower case. The
  // unchanged name shows that the existing account got the new address.
  expect(simulator.account("una@example.com").name).toBe(accounts.unconfirmed.name);
  expect(simulator.complaints).toEqual([]);
});

test("a user who needn't confirm the email address can go on to the home screen", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  // The value 2 makes the confirmation optional: "OK" goes on to the home screen instead of
  // returning to the login.
  simulator.account(accounts.unconfirmed.email).emailConfirmation = 2;
  await logIn(page, accounts.unconfirmed.email);
  await page.getByRole("heading", { name: "Email confirmation required" }).waitFor();
  await button(page, "OK").tap();
  await page.waitForURL(/#dashboard$/);
});

test("the terms can't be skipped by opening another screen's address", async () => {
  const { page, simulator } = await openApp({ address: "#login" });
  await logIn(page, accounts.terms.email);
  await button(page, "Accept License").waitFor();
  // This is the address of another screen within the login. Without a login that has got that far,
  // it must lead to the start.
  await goTo(page, "#emailConfirmationGeneric");
  await button(page, "Log in").waitFor();
  expect(simulator.sent("AcceptEula")).toEqual([]);
});

test("a reload in the middle of a login leads back to the login screen", async () => {
  for (const email of [accounts.terms.email, accounts.unconfirmed.email]) {
    const { page } = await openApp({ address: "#login" });
    await logIn(page, email);
    // The addresses of both screens end in "Generic". Waiting for them makes sure that the reload
    // happens in the middle of the login.
    await page.waitForURL(/Generic$/);
    await page.reload();
    await button(page, "Log in").waitFor();
  }
});

test("while an expired password is being changed, the phone's back key leads to the login", async () => {
  const { page } = await openApp({ address: "#login", phone: {} });
  await logIn(page, accounts.expired.email);
  await button(page, "Reset").tap();
  await entry(page, "Old password").waitFor();
  // The key is pressed once loading is over, so that the finished screen has to react to it.
  await page.getByRole("status", { name: "Loading" }).waitFor({ state: "detached" });
  await page.evaluate(() => window.pretendPhone.pressBack());
  await page.waitForURL(/#login$/);
});

test("a user whose password has expired can change it and log in with the new one", async () => {
  const app = await openApp({ address: "#login" });
  const { page, simulator, errors } = app;
  const { email } = accounts.expired;
  await logIn(page, email);
  await page.getByText("Your password has expired. Please change it.").waitFor();
  await button(page, "Reset").tap();
  await page.waitForURL(/#changePasswordExpired$/);
  expect(await entry(page, "Email Address").inputValue()).toBe(email);
  await page.getByText("between 8 chars and 20 chars").waitFor();

  // The confirmation equals the new password unless a third text is given, which is needed just
  // for the mismatch.
  const submit = async (old: string, chosen: string, repeated = chosen) => {
    await entry(page, "Old password").fill(old);
    await entry(page, "New password").fill(chosen);
    await entry(page, "Confirm password").fill(repeated);
    await page.keyboard.press("Enter");
  };
  // Waits for the message and closes its dialog, so that the form can be used for the next
  // attempt.
  const told = async (title: string, text: string) => {
    await dialog(page, title).getByText(text).waitFor();
    await dialog(page, title).getByRole("button").tap();
  };
  // These three attempts fail in the app itself: no old password, seven characters where eight are
  // needed, and a confirmation with one character too many. The empty list of requests below
  // confirms that.
  await submit("", "Better1234");
  await told("Old Password", "Please write your old password");
  await submit(password, "short1A");
  await told("Password Policy validation", "between 8 chars and 20 chars");
  await submit(password, "Better1234", "Better12345");
  await told("Error", "Confirmation password is incorrect");
  expect(simulator.sent("ChangePassword")).toEqual([]);

  await submit("Wrong1234", "Better1234");
  await told("Error", "Email or password is incorrect");
  // The old password is chosen again. It satisfies the rules for length, so the refusal is about
  // its earlier use.
  await submit(password, password);
  await told("Password Error", "was used in the past");
  // Held before the form is sent, so that its blocked state lasts until the test releases the
  // answer.
  const answer = holdAnswer(app, "ChangePassword");
  await submit(password, "Better1234");
  // Nothing more can be typed until the server has answered.
  await page.locator("[inert] form").waitFor({ state: "attached" });
  await answer();
  await told("Change Passowrd", "Password changed successfully");

  await page.waitForURL(/#login$/);
  // The fields are filled in directly because this login needs the new password instead of the
  // shared one.
  await entry(page, "Email Address").fill(email);
  await entry(page, "Password").fill("Better1234");
  await page.keyboard.press("Enter");
  await page.waitForURL(/#dashboard$/);
  expect(await readStorage(page)).not.toContain("Better1234");
  expect(simulator.complaints).toEqual([]);
  expect(errors).toEqual([]);
});
