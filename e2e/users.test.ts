/*
 * Goes through what can be done with users and with one's own account: adding, editing and
 * deleting, a new password, a new email address. The tests work on the page as a user would, and
 * change the simulator's data or faults behind the app's back. What the app learns that way
 * arrives with a poll, so a test calls `nextPoll` or waits for a text that only the new data can
 * bring. At the end it compares the requests the simulator has received, and expects neither
 * complaints nor page errors. Faults and held answers must be set up before the tap that sends the
 * request.
 */
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { accounts } from "../simulator/world";
import {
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

const openList = () => openApp({ loggedIn: true, address: "#users" });
const follow = (page: Page, name: string | RegExp) => page.getByRole("link", { name }).click();
/**
 * `exact` is needed because "Password" would otherwise match "Confirm password" too, and filling
 * two fields at once is an error. The old content is replaced, not added to.
 */
const fill = (page: Page, name: string, value: string) =>
  page.getByRole("textbox", { name, exact: true }).fill(value);

test("a new user can be added, given a passcode and other notifications, and deleted", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await tap(page, "Add user");
  await follow(page, "New User");
  // The form takes the cursor to its first field once it has slid in.
  await page.locator("[name=name]:focus").waitFor();
  await fill(page, "Name", "Kim Demo");
  await fill(page, "Email", "Kim@example.com");
  // A password that is too long isn't cut, but refused.
  await fill(page, "Password", "Kim12345678901234567890");
  // Both fields hold the same 23 characters, so only the length can be the reason for the refusal,
  // not a difference between them.
  await fill(page, "Confirm password", "Kim12345678901234567890");
  await tap(page, "OK");
  const policy = page.getByRole("alertdialog", { name: "Password Policy validation" });
  await policy.getByRole("button").click();
  await fill(page, "Password", "Kim12345");
  await fill(page, "Confirm password", "Kim12345");
  // As an address book writes it.
  await fill(page, "Mobile Number", "(01632) 960009");
  await follow(page, /User level/);
  await tap(page, "master");
  // The link shows the chosen level once the form is back, so "OK" below belongs to the form and
  // not to the choice of level.
  await page.getByRole("link", { name: /User level\s+master/ }).waitFor();
  // The server adds the user, but its answer is an error.
  simulator.faults.add({ status: 502 }, { on: "AddNewUserToExistingPanel" });
  await tap(page, "OK");
  await page.getByRole("alertdialog").getByRole("button", { name: "OK" }).click();
  // The form has to outlast a poll between the two attempts, since the second "OK" sends the same
  // fields again.
  await nextPoll(app);
  // The answer leads on even if the form was closed and opened again meanwhile.
  const answer = holdAnswer(app, "AddNewUserToExistingPanel");
  await tap(page, "OK");
  // The form may be closed only after the request has gone out. The count is 2 because the attempt
  // that ended in an error was received as well.
  await expect.poll(() => simulator.sent("AddNewUserToExistingPanel").length).toBe(2);
  await tap(page, "Back");
  await follow(page, "New User");
  // A form in an inert part of the page is one that takes no input any more. The held answer is
  // let through while it is still in the document beside the new one, so the app has to get the
  // right form to react.
  await page.locator("[inert] form").waitFor({ state: "attached" });
  await answer();
  await page.getByText("Your user has been added successfully").waitFor();
  const kimsAccount = {
    newUserName: "kim@example.com",
    name: "Kim Demo",
    phoneNumber: "(01632)960009",
    userRole: 1,
    canViewComfortVideo: true,
    panelUserNotificationSettings: "4:1,3;5:1,3;6:3",
  };
  // Matching a list also checks its length, so exactly two requests were sent, and the second was
  // the same as the first in these fields.
  expect(simulator.sent("AddNewUserToExistingPanel")).toMatchObject([kimsAccount, kimsAccount]);
  // Without a confirmed address there are no notifications by mail.
  expect(simulator.house().confirmAddress()).toBe("kim@example.com");
  await nextPoll(app);
  await tap(page, "OK");

  await follow(page, /Kim Demo/);
  await follow(page, "Notification options");
  await page.getByRole("switch", { name: "SMS" }).first().click();
  await tap(page, "OK");
  await follow(page, "Passcode & Tags");
  await follow(page, "Passcode only");
  await page.getByRole("switch").click();
  // The locator is looked up again and again, so the wait ends only when no element of this class
  // is left, and the passcode is typed into a page at rest.
  await page.locator(".trans").first().waitFor({ state: "detached" });
  await fill(page, "Passcode", "0000");
  await tap(page, "OK");
  await page.getByText("Access code cannot be only zeros").waitFor();
  await fill(page, "Passcode", "4711");
  await tap(page, "OK");
  // The code is saved at once, the other fields together with the form.
  await page.getByText("Enabled").waitFor();
  await page.getByRole("button", { name: "Back" }).click();
  await page.getByRole("textbox", { name: "Mobile Number" }).waitFor();
  await tap(page, "OK");
  await page.getByText("The user has been modified successfully").waitFor();
  await tap(page, "OK");
  // Read from the simulator's own data, to show that the passcode has arrived and that saving the
  // form afterwards has changed neither it nor the level.
  const kim = simulator.house().hub.members.find(({ account }) => account.name === "Kim Demo");
  expect(kim).toMatchObject({ accessCode: "4711", roleId: 1 });
  // One switch has changed one group: "4:1,3" from the time the user was added is now "4:1,2,3",
  // and the other two groups are as before.
  expect(simulator.sent("ModifyUser")).toMatchObject([
    { newPanelUserNotificationSettings: "4:1,2,3;5:1,3;6:3", newUserName: "", newPassword: "" },
  ]);

  // The first "Delete" brings up a delete button for each entry, the second tap picks the user,
  // and the last one confirms.
  await tap(page, "Delete");
  await tap(page, "Delete Kim Demo");
  await tap(page, "Delete");
  await page.getByText("Kim Demo").waitFor({ state: "detached" });
  expect(simulator.sent("deleteUser")).toMatchObject([{ userNameToRemove: "kim@example.com" }]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("users and their tags can be removed while an extender is offline, but not while it is only late", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  const house = simulator.house();
  const { panelState } = house.device("Garage");
  // The reader and the tag get the `PanelId` of the extender, which ties them to it. What happens
  // to the extender then decides whether the tag can be removed.
  const inGarage = { PanelId: panelState?.PanelId };
  house.add("tagReader", "Garage reader", inGarage);
  house.add("tag", "Pat's tag", inGarage);
  // Changes the simulator's own object in place, so the next poll reports the extender as late. It
  // is not offline yet.
  Object.assign(panelState ?? {}, { IsSynchronized: false });
  await nextPoll(app);
  await goTo(page, "#controls");
  // The list of users has a button of the same name.
  await page.getByText("Hall camera").waitFor();
  await tap(page, "Delete");
  // The siren's button proves that the delete buttons are on the page. Only then does a count of 0
  // mean that the tag can't be removed, rather than that nothing is drawn yet.
  await page.getByRole("button", { name: "Delete Siren" }).waitFor();
  expect(await page.getByRole("button", { name: "Delete Pat's tag" }).count()).toBe(0);
  house.setRepeaterOnline("Garage", false);
  await tap(page, "Delete Pat's tag");
  await tap(page, "Delete");
  await page.getByText("Pat's tag").waitFor({ state: "detached" });

  await goTo(page, "#users");
  await page.getByText("Pat Demo").waitFor();
  await tap(page, "Delete");
  await tap(page, "Delete Pat Demo");
  // The email address appears once the user has been picked, so the next "Delete" is the one that
  // confirms.
  await page.getByText(accounts.partner.email).waitFor();
  await tap(page, "Delete");
  await page.getByText("Pat Demo").waitFor({ state: "detached" });
  expect(await page.getByRole("button", { name: "Add user" }).count()).toBe(0);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("after an existing account was added, a message says so, even if the form was closed and opened again before a poll shows the user", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  await tap(page, "Add user");
  await follow(page, "Existing User");
  await fill(page, "Email", accounts.neighbour.email);
  // The function that comes back lets the held answer through when it is called. Holding has to
  // start before "OK", or the answer could slip past.
  const answer = holdAnswer(app, "AddExistingUserToExistingPanel");
  // Holds back the next poll, which would also show the new user.
  const poll = holdAnswer(app, "getState");
  await tap(page, "OK");
  await expect.poll(() => simulator.sent("AddExistingUserToExistingPanel").length).toBe(1);
  await answer();
  // The app has its answer by now, but the poll is still held back. The form is closed and opened
  // again in just this gap, and the message must come up in the new one.
  await tap(page, "Back");
  await follow(page, "Existing User");
  await page.locator("[inert] form").waitFor({ state: "attached" });
  await poll();
  await page.getByText(`User ${accounts.neighbour.email} has been added successfully`).waitFor();
  await tap(page, "Continue");
  await page.getByRole("link", { name: /^Nell Next/ }).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a password is changed only with the old one, a message says why a new one is refused, and the user has to log in again", async () => {
  const { page, simulator, errors } = await openApp({
    loggedIn: true,
    address: "#changeExpiredPassword",
  });
  simulator.account(accounts.demo.email).formerPasswords.push("Former123");
  // By default the old password is the right one and the new one is repeated correctly. A call
  // names only what it gets wrong: `change("Former123")` fails for the new password alone.
  const change = async (password: string, old = "Demo1234", repeated = password) => {
    await fill(page, "Old password", old);
    await fill(page, "New password", password);
    await fill(page, "Confirm password", repeated);
    await tap(page, "OK");
  };
  await change("Fresh1234", "Demo1234", "Fresh1235");
  await page.getByRole("alertdialog").getByRole("button").click();
  await change("Fresh1234", "Guess1234");
  // Chosen by its text, so that the dialog of the attempt before, which may still be closing,
  // isn't answered by mistake.
  const refusal = page.getByRole("alertdialog").filter({ hasText: "Password is incorrect" });
  await refusal.getByRole("button").click();
  await change("Former123");
  await page.getByText("The password you selected was used in the past").waitFor();
  await tap(page, "Close");
  // A password with a space is refused, since it couldn't be used to log in.
  await change("Fresh 1234");
  const policy = page.getByRole("alertdialog", { name: "Password Policy validation" });
  await policy.getByRole("button").click();
  await change("Fresh1234");
  await page.getByText("Password changed successfully").waitFor();
  await tap(page, "OK");
  await page.getByRole("button", { name: "Log in" }).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("changing one's own email address ends the session, and the next login asks to confirm it", async () => {
  const { page, simulator, errors } = await openList();
  await follow(page, /^Dana Demo/);
  await fill(page, "Email", "Dana.New@example.com");
  await tap(page, "OK");
  // Two messages follow each other and both have an "OK" button. The text makes sure that each is
  // answered in its turn.
  const answer = async (text: string) => {
    const message = page.getByRole("alertdialog").filter({ hasText: text });
    await message.getByRole("button", { name: "OK" }).click();
  };
  await answer("User email address needs to be confirmed");
  await answer("Your session has ended");
  await page.getByRole("button", { name: "Log in" }).waitFor();
  // The address was typed with capital letters, and the login with small ones must still find the
  // account.
  await logIn(page, "dana.new@example.com");
  await page.getByText("Your email is not verified").waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a hub switch in the middle of an edit leaves both hubs' users as they were", async () => {
  const { page, simulator, errors } = await openApp({
    loggedIn: true,
    address: "#users",
    phone: {},
  });
  await follow(page, /Dana Demo/);
  await fill(page, "Name", "Somebody Else");
  const data = { panelId: simulator.house("Cottage").hub.id, body: "Someone is at the door" };
  // The function runs inside the page and can't see the test's variables, so the message is handed
  // over as an argument.
  await page.evaluate((message) => window.pretendPhone.push({ data: message }, true), data);
  await page.getByRole("heading", { name: "Cottage" }).waitFor();
  await page.getByText("Disarmed").first().waitFor();
  await goTo(page, "#users");
  // The entry has the old name, so the edit was given up with the switch. The count below then
  // rules out that users of the other hub have joined the list.
  await page.getByRole("listitem").filter({ hasText: "Dana Demo" }).waitFor();
  expect(await page.getByRole("main").getByRole("listitem").count()).toBe(1);
  expect(simulator.sent("ModifyUser")).toEqual([]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a user's edits aren't lost while the app asks to confirm the email address, and then the user can choose notifications by mail", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  // The shorter name is a marker. The link looked for next begins with "Dana master" only after a
  // poll has brought both changes.
  Object.assign(simulator.account(accounts.demo.email), { emailConfirmation: 1, name: "Dana" });
  await follow(page, /^Dana master/);
  await fill(page, "Name", "Dana Deer");
  await follow(page, "Notification options");
  const mail = page.getByRole("switch", { name: "Email" }).first();
  expect(await mail.isChecked()).toBe(false);
  await mail.click();
  await page.getByText("We sent a confirmation email").waitFor();
  simulator.account(accounts.demo.email).emailConfirmation = 0;
  // The app learns of the confirmation while its message is still open, so the poll arrives in the
  // middle of the edit.
  await nextPoll(app);
  await tap(page, "OK");
  await page.getByRole("switch", { name: "SMS" }).first().click();
  // Only hands the options over to the user's form. The one request expected at the end holds both
  // the name and the notifications, sent by the form's own "OK".
  await tap(page, "OK");
  await expect
    .poll(() => page.getByRole("textbox", { name: "Name", exact: true }).inputValue())
    .toBe("Dana Deer");
  await tap(page, "OK");
  await page.getByText("The user has been modified successfully").waitFor();
  expect(simulator.sent("ModifyUser")).toMatchObject([
    { newName: "Dana Deer", newPanelUserNotificationSettings: "4:1,2,3;5:1,3;6:3" },
  ]);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("if the polls don't say whether a user is a master, saving never changes the user's level", async () => {
  const app = await openList();
  const { page, simulator, errors } = app;
  // The number is high enough for the fault to last through all polls of the test. The new name
  // set next shows when such a poll has arrived.
  simulator.faults.add({ omit: "roleId" }, { on: "getState", times: 1000 });
  simulator.account(accounts.demo.email).name = "Dana Deer";
  await follow(page, /^Dana Deer\s+master/);
  await fill(page, "Name", "Dana Doe");
  await tap(page, "OK");
  await page.getByText("The user has been modified successfully").waitFor();
  expect(simulator.sent("ModifyUser")).toMatchObject([{ newName: "Dana Doe", newUserRole: 1 }]);
  await tap(page, "OK");

  // The last user's form may still be sliding out.
  await page.getByText("User level").waitFor({ state: "detached" });
  simulator.house().addUser("kim@example.com", "Kim Demo", "master");
  // The pattern ends right after the name, so it matches only while no level is shown. The
  // simulator knows this user as a master, the app doesn't.
  await follow(page, /^Kim Demo$/);
  await page.getByText("User level").waitFor();
  // With the level unknown the form offers no "OK", so nothing wrong can be saved. The last user's
  // form had to be gone first, as its button would have been counted.
  expect(await page.getByRole("button", { name: "OK" }).count()).toBe(0);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
