/*
 * Tests the form for new and known users against a simulated server, from typing to the recorded
 * ModifyUser requests. The helper open prepares an account, loads the users as a poll would and
 * shows the page; save submits it and lets fake time pass. Popups are collected in a shared array
 * that is emptied before each test, and the page variable holds the form that the cleanup removes.
 * Several tests replace or delay polls and answers to fix the order in which they arrive.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { hubState } from "@/services/hub/panel_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { updateAgent } from "@/services/polling/update_agent";
import { dataModel } from "@/services/session/data_model";
import { editedUser } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import { submit, type } from "@/testing/form";
import { useSimulatedHouse } from "@/testing/simulated_house";
import type { PollingReply } from "@/wire/polling";
import type { UserRecord } from "@/wire/users";
import { accounts, password } from "../../../../simulator/world";
import AddNewUser from "./add_new_user";

const house = useSimulatedHouse();
const own = { id: 1, email: accounts.demo.email };
const partner = { id: 2, email: accounts.partner.email };
/**
 * Values that the server may still hold from earlier times, although the form's checks would
 * refuse them if they were typed now.
 */
const odd = { email: "al+home@example.com", name: "Al", phone: "" };
let popups: OpenPopupMessage[] = [];
let page: AddNewUser;

PubSubService.subscribe("openPopup", (popup) => {
  if (popup.popupName !== "spinner") popups.push(popup);
  popup.opened?.({ close() {}, whenGone() {} });
});
const told = () => popups.map(({ options }) => options?.modelParams.title);
const sent = () => house.simulator.sent("ModifyUser");

/** Gives a user's account these fields, and opens the user's page. */
function open({ id, email }: typeof own, fields: object = {}): void {
  const account = house.simulator.account(email);
  Object.assign(account, fields);
  // The login below takes its name from the session, so a changed address of the own account has
  // to be entered there first.
  if (id === own.id) dataModel.session.set({ username: account.email });
  const { username: userName = "" } = dataModel.session.attributes;
  const login = { userName, password, panelId: 1001 };
  const { users } = house.simulator.handle("systemstatus/getState", login) as PollingReply;
  userManager.reset(users ?? []);
  page = new AddNewUser({ params: { id: String(id) } }).render();
  page.onShow();
}

async function save(): Promise<void> {
  submit(page);
  // Fake time has to move on before the request and its answer can take place.
  await vi.advanceTimersByTimeAsync(600);
}

beforeEach(() => {
  vi.spyOn(panelServicePackage, "isActionAllowed").mockReturnValue(true);
  popups = [];
});
afterEach(() => {
  page.remove();
  // Removes limits that a test has set, so that they don't reach the next one.
  panelServicePackage.clear();
});

test.each([
  ["the logged-in user", own],
  ["another user", partner],
])("%s can be saved with old values that wouldn't pass today's checks", async (_who, user) => {
  open(user, odd);
  // Typing a digit and deleting it touches the field but leaves its stored value, which is empty.
  // That must neither raise a fault nor stop the save.
  type(page, "phoneNumber", "5");
  type(page, "phoneNumber", "");
  await save();
  expect(told()).toEqual([]);
  expect(sent()).toMatchObject([{ existingUserName: odd.email, newPhoneNumber: "" }]);
});

test("a user can't be edited before the app knows whether the user is a master or a standard user", () => {
  open(own);
  const { id, email, name } = userManager.getUser(own.id) ?? {};
  const canSave = () => page.find("[type=submit]") !== null;
  const level = () => /master|standard/.exec(page.el.textContent ?? "")?.[0];
  expect([canSave(), level()]).toEqual([true, "master"]);
  page.remove();
  // This record has no roleId, like a user whose level hasn't arrived yet.
  userManager.reset([{ id, email, name } as never]);
  page = new AddNewUser({ params: { id: String(own.id) } }).render();
  page.onShow();
  expect([canSave(), level()]).toEqual([false, undefined]);
  expect(page.find<HTMLInputElement>("#name")).toMatchObject({ value: name, disabled: true });
});

test("if the plan allows only masters, the level of a new user can be chosen, but not that of a known one", () => {
  panelServicePackage.set({
    userRestrictedActions: { MaxMasterUsers: "4", MaxStandardUsers: "0" },
  });
  const level = () => page.find("a[href='#userLevel']")?.textContent?.replace(/\s+/g, " ").trim();
  open(partner);
  // The link to the level page is missing for a known user.
  expect(level()).toBeUndefined();
  page.remove();
  page = new AddNewUser().render();
  expect(level()).toBe("User level standard");
});

test("a user's new e-mail address, name or phone number isn't saved if it is invalid, and a message says so", async () => {
  open(own, odd);
  // Each value breaks the check of one field: a malformed address, a name with spaces around it
  // and a number that is too short.
  const faults = { email: "al++", name: " Al ", phoneNumber: "12" };
  for (const [name, value] of Object.entries(faults)) {
    // Emptied in every round, so that the expected single message belongs to the field at hand.
    popups = [];
    const before = page.find<HTMLInputElement>(`#${name}`)?.value ?? "";
    type(page, name, value);
    await save();
    expect(told()).toHaveLength(1);
    // Puts the valid state back, so the next round again has just one fault.
    type(page, name, before);
  }
  expect(sent()).toEqual([]);
});

test("users who change their own e-mail address are first told that the new one has to be confirmed", async () => {
  open(own);
  type(page, "email", "dana.new@example.com");
  await save();
  expect(popups).toMatchObject([
    { popupName: "dialog", options: { modelParams: { title: "Attention", buttonOk: "OK" } } },
  ]);
  // The request has to wait until the dialog is accepted.
  expect(sent()).toEqual([]);
  // Acts as the tap on "OK", after which the save goes on by itself.
  popups[0]?.acceptCb?.();
  await vi.advanceTimersByTimeAsync(600);
  expect(sent()).toMatchObject([{ newUserName: "dana.new@example.com" }]);
});

test("if a user is saved right after the app returns from the background, other phones' changes are kept", async () => {
  open(partner);
  const [me, pat] = userManager.getUsers() as [UserRecord, UserRecord];
  expect(pat.roleId).toBe(2);
  // Another phone has made the partner a master and set language 5, but this phone's list doesn't
  // know it yet.
  let news = [me, { ...pat, roleId: 1, languageCode: 5 }];
  // Catching up delivers these users during the save, as the first poll after a pause would.
  vi.spyOn(updateAgent, "catchUp").mockImplementation(async () => {
    userManager.reset(news);
    return true;
  });
  editedUser.draft?.change({ languageCode: 3 });
  await save();
  // Both changes survive: level 1 comes from the poll, which this user hadn't touched, while the
  // language chosen here, 3, wins over 5.
  expect(sent()).toMatchObject([{ newUserRole: 1, newLanguageCode: 3 }]);
  // Now the partner is gone from the poll, so the second save must not send anything and the count
  // stays at 1.
  news = [me];
  await save();
  expect(sent()).toHaveLength(1);
});

test("if the server refuses to withdraw a user's rights, the change still counts as unsaved", async () => {
  const additionalData = JSON.stringify({ isSmokeCannon: true });
  house.simulator.house().change("MIMO-4", { additionalData });
  await house.takeDevices();
  open(partner);
  // Switches outside of the document don't react to a click.
  document.body.append(page.el);
  // One click on each switch withdraws both rights, as the request below shows.
  for (const right of page.el.querySelectorAll<HTMLElement>("[role=switch]")) right.click();
  house.simulator.faults.add({ refuse: codes.errors.AccessDenied }, { on: "ModifyUser" });
  await save();
  expect(sent()).toMatchObject([{ newCanViewComfortVideo: false, newCanAccessSmokeCannon: false }]);
  const leave = vi.fn();
  navigationState.checkIfCanNavigate(leave);
  // The callback runs only if nothing holds back the navigation, so a silent spy means that the
  // changes still count as unsaved.
  expect(leave).not.toHaveBeenCalled();
});

test("once a new user has been saved, the form closes without a question about unsaved changes", async () => {
  page = new AddNewUser().render();
  page.onShow();
  const password = "Secret123";
  const kim = { name: "Kim Demo", email: "kim@example.com", phoneNumber: "01632960009" };
  const entries = { ...kim, password, confirmPassword: password };
  for (const [name, value] of Object.entries(entries)) type(page, name, value);
  const leave = vi.fn();
  navigationState.checkIfCanNavigate(leave);
  // The entries are unsaved at this point, so leaving is held back. The same spy is used after the
  // save, where it must have run exactly once.
  expect(leave).not.toHaveBeenCalled();
  await save();
  expect(location.hash).toBe("#emailConfirmation");
  navigationState.checkIfCanNavigate(leave);
  expect(leave).toHaveBeenCalledOnce();
});

test("a standard user who saves another phone number keeps the rights that the server has given, even if a poll is quicker than the answer", async () => {
  open(own);
  // Changes the level in the app's list only; the form then works with a standard user.
  userManager.keepChange(own.id, { roleId: 2 });
  const setRole = vi.spyOn(panelServicePackage, "setUserRoleId");
  type(page, "phoneNumber", "01632960007");
  // Holds back the server's answer until answer() is called, which leaves room for a poll in
  // between.
  const answer = house.simulator.faults.hold("ModifyUser");
  await save();
  // The poll returns a level that somebody else has just given.
  userManager.keepChange(own.id, { phoneNumber: "01632960007", roleId: 1 });
  answer();
  await vi.advanceTimersByTimeAsync(600);
  // The request was built before the poll, so it still carries level 2.
  expect(sent()).toMatchObject([{ newUserRole: 2, newPhoneNumber: "01632960007" }]);
  expect(popups).toMatchObject([
    { options: { modelParams: { message: "The user has been modified successfully" } } },
  ]);
  expect(setRole).not.toHaveBeenCalled();
  // The poll's level 1 is newer than the 2 that was sent, so a late answer must not write the old
  // one back.
  expect(userManager.getUser(own.id)?.roleId).toBe(1);
});

test("if a poll locks the form, a message says why, but only after a save has ended", async () => {
  const toasts: unknown[] = [];
  const { remove } = PubSubService.subscribe("openToast", (toast) => toasts.push(toast));
  // Returns the number of toasts so far, not just those that this change has caused.
  const lock = async (IsSynchronized: boolean) => {
    hubState.set({ IsSynchronized });
    await vi.advanceTimersByTimeAsync(20);
    return toasts.length;
  };
  open(partner);
  // The first lock brings a toast. Reporting the same state again adds none, and neither does
  // unlocking.
  expect([await lock(false), await lock(false), await lock(true)]).toEqual([1, 1, 1]);
  const answer = house.simulator.faults.hold("ModifyUser", { refuse: codes.errors.AccessDenied });
  editedUser.draft?.change({ languageCode: 3 });
  submit(page);
  // The form is locked while the save is still running, so the count stays at 1.
  expect(await lock(false)).toBe(1);
  answer();
  await vi.advanceTimersByTimeAsync(600);
  // With the refusal the save has ended, and the toast that was put off follows as the second one.
  expect(toasts).toHaveLength(2);
  // Hub state and subscriptions are shared, so both are put back at the end.
  await lock(true);
  remove();
});
