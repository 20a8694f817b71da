/*
 * Runs the services for a hub's users together against a simulated server, with a fake clock that
 * brings the polls. `enter` logs in and fills the list from a first reply, `poll` lets a later one
 * arrive, and `afterEach` ends the session so that no list, draft or mark reaches the next test.
 * Most tests change the simulated house or send a request, wait for a poll, and then compare the
 * list, the events or the bodies that were sent. Others pass records to `updateData` directly, to
 * control exactly which fields a reply has.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { hubsService } from "@/services/hub/hubs_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { Role } from "@/services/plan/roles";
import { dataHandler } from "@/services/polling/data_handler";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { isAccepted } from "@/services/requests/sync";
import { dataModel } from "@/services/session/data_model";
import { endSession } from "@/services/session/lifetime";
import type { PollingReply } from "@/wire/polling";
import type { UserRecord } from "@/wire/users";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { describeChange, editedUser, getUserNotificationOptions } from "./edited_user";
import { readNotificationText, writeNotificationText } from "./notification_settings";
import { getUserPasscodeLength, isUserAccessCodeEnabled, setQb7AccessCode } from "./passcodes";
import { changePassword, changePasswordForUser, loadPasswordPolicy } from "./passwords";
import { userManager } from "./user_manager";
import {
  AddNewUserToExistingPanel,
  addExistingUserToExistingPanel,
  deleteUserFromPanel,
  editUserToExistingPanel,
} from "./user_requests";

const demo = accounts.demo.email;
const events: string[] = [];
let simulator: Simulator;
let popups: string[] = [];

// The handler and the listeners are connected once for all tests, so whatever they collect has to
// be reset between tests.
dataHandler.connect({ users: userManager, servicePlan: panelServicePackage });
dataHandler.start();
userManager.on("all", (name: string) => events.push(name));
// The callback looks up `popups` at each call, so it follows the new array that `beforeEach`
// assigns.
PubSubService.subscribe("openPopup", ({ popupName }) => popups.push(popupName));

const names = () => userManager.getUsers().map(({ name }) => name);

/** Waits for the next poll, and returns the events that it triggered, except "change". */
async function poll() {
  events.length = 0;
  // The async variant also lets promises settle between timers. The reply to a poll would
  // otherwise not have been handled when the events are read.
  await vi.advanceTimersByTimeAsync(6000);
  return events.filter((name) => name !== "change");
}

/**
 * The first reply is taken from the simulator directly and not through `fetch`, so the list is
 * filled as soon as this returns. The capitals in the session's address make the tests cover a
 * login that is spelled differently from the user's record.
 */
function enter(panelId: number) {
  dataModel.session.set({ username: demo.toUpperCase(), password, panelId });
  const account = { userName: demo, password, panelId };
  updateAgent.initPolling(simulator.handle("systemstatus/getState", account) as PollingReply);
}

// `enter` comes last because the polling it starts needs the fake clock and the simulated `fetch`.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-05-04T08:00:00Z") });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  popups = [];
  enter(1001);
});
// Polling stops before the session ends, so that no further poll fills the list again. Anything
// that the simulator has noted in `complaints` fails the test, even if the test itself doesn't
// look at it.
afterEach(() => {
  updateAgent.stopPolling();
  endSession();
  expect(simulator.complaints).toEqual([]);
  vi.useRealTimers();
});

describe("the list of the hub's users", () => {
  test("polls add, change and remove users, and a hub switch empties the list", async () => {
    expect(names()).toEqual(["Dana Demo", "Pat Demo", "Installer", "Guard"]);
    expect(events).toContain("change");
    expect(userManager.getCurrentUser()?.name).toBe("Dana Demo");

    const house = simulator.house();
    house.addUser("kim@example.com", "Kim Demo", "master");
    await poll();
    expect(names()).toHaveLength(5);
    // Dana and Kim are the masters. The second count is 3 of the 5 rows, so being listed isn't
    // enough to count as an app user.
    expect([userManager.getMasterUsers().length, userManager.getAppUsers().length]).toEqual([2, 3]);

    // The id stays the same, so the record replaces Pat's row in spite of the new address. The
    // lookup below uses lower case on purpose.
    simulator.account("partner@example.com").email = "Pat@example.com";
    await poll();
    expect(names()).toHaveLength(5);
    expect(userManager.getUserByEmail("pat@example.com")?.name).toBe("Pat Demo");

    // The app takes a user off the list before a poll reports the removal.
    userManager.deleteUserById(userManager.getUserByEmail("kim@example.com")?.id ?? 0);
    house.removeUser("kim@example.com");
    house.removeUser("Pat@example.com");
    // The poll reports two removals, one of them of a user who is off the list already, and still
    // triggers just one event.
    expect(await poll()).toEqual(["newUserHasDelete"]);
    expect(names()).toEqual(["Dana Demo", "Installer", "Guard"]);

    // The draft has unsaved edits, which `begin` would otherwise preserve. The hub switch has to
    // drop it all the same, since it belongs to the old hub.
    editedUser.begin("new").change({ name: "Half typed", password: "secret" });
    hubsService.switchHub();
    expect(names()).toEqual([]);
    expect(editedUser.draft).toBeUndefined();
    updateAgent.resetPolling();
    enter(1002);
    expect(names()).toEqual(["Dana Demo"]);
  });

  // The timing matters here. The poll has to leave before 4000 ms, and its delay of 2000 ms makes
  // the answer arrive after the two changes but before 5500 ms. That answer knows the new names,
  // but still has Pat's old phone number and language.
  test("a poll that was sent before two changes of a user, but is answered after them, brings back none of the old values, but all other news", async () => {
    const { email } = accounts.partner;
    const pat = simulator.account(email);
    const id = userManager.getUserByEmail(email)?.id ?? 0;
    simulator.account(demo).name = "Dana Next";
    pat.name = "Pat Next";
    simulator.faults.add({ delay: 2000 }, { on: "getState" });
    await vi.advanceTimersByTimeAsync(4000);
    // The server has accepted these changes.
    Object.assign(pat, { phone: "01632960009", languageCode: 2 });
    // Two separate calls, because the second must add to the fields that are kept from the first
    // and not replace them.
    userManager.keepChange(id, { phoneNumber: pat.phone });
    userManager.keepChange(id, { languageCode: pat.languageCode });
    await vi.advanceTimersByTimeAsync(1500);
    expect(names()).toEqual(["Dana Next", "Pat Next", "Installer", "Guard"]);
    const changed = { phoneNumber: "01632960009", languageCode: 2 };
    expect(userManager.getUser(id)).toMatchObject(changed);
    // Only Pat's phone number is kept back, so Dana's must still be the one from the server.
    expect(userManager.getUserByEmail(demo)?.phoneNumber).toBe(simulator.account(demo).phone);
    // The next poll counts as a whole, since it was sent after the changes.
    Object.assign(pat, { phone: "01632960001" });
    // A kept value must not last forever: this poll left after the changes, so its phone number
    // replaces the kept one.
    await poll();
    expect(userManager.getUser(id)).toMatchObject({ ...changed, phoneNumber: "01632960001" });
  });

  test("a user who was removed and added again is listed only once", async () => {
    const [, pat] = userManager.getUsers();
    // No row has the id 99, so the address decides, whatever its case. Pat's row is replaced and
    // the count stays at 4.
    userManager.updateData([{ ...pat, id: 99, email: "PARTNER@example.com" } as never], [], false);
    expect(names()).toHaveLength(4);
    expect(userManager.getUser(99)?.name).toBe("Pat Demo");
  });
});

test("users without an e-mail address are all listed, and never taken for the logged-in user", () => {
  const [dana, pat] = userManager.getUsers();
  // Both records lack an address. If two missing addresses counted as equal, user 8 would replace
  // user 7 and the list would have 5 rows, not 6.
  const users = [7, 8].map((id) => ({ ...pat, id, email: null }) as never);
  userManager.updateData(users, [], false);
  expect(names()).toHaveLength(6);
  // The users without an address come first, so a lookup that accepted them would find one of them
  // before Dana.
  pollingRecord.pollingModel.set({ users: [...users, dana as never] }, { silent: true });
  expect(pollingRecord.getCurrentUser()).toBe(dana);
});

test.each([
  ["a poll with changes", false],
  ["a full poll", true],
])("a user's fields that are missing in %s keep their values", (_reply, overwrite) => {
  const [dana] = userManager.getUsers() as [UserRecord];
  // Takes three fields out of the record, as in a reply that doesn't mention them. `rest` has all
  // the others.
  const { roleId, languageCode, userNotificationsSettings, ...rest } = dana;
  userManager.updateData([{ ...rest, name: "Dana Deer" } as UserRecord], [], overwrite);
  const known = userManager.getUser(dana.id) as UserRecord;
  expect(known).toEqual({ ...dana, name: "Dana Deer" });
  // `describeChange` returns `undefined` without a level, so this also shows that Dana can still
  // be saved.
  expect(describeChange(known, {})).toMatchObject({ newUserRole: 1 });
  // Null has to count as missing, too. If it replaced the level, there would be no master left in
  // the count below.
  const nulls = { roleId: null, userNotificationsSettings: null };
  userManager.updateData([{ ...rest, ...nulls } as never], [], overwrite);
  expect(userManager.getUser(dana.id)).toMatchObject({ userNotificationsSettings });
  expect(userManager.getMasterUsers()).toHaveLength(1);
});

// The counterpart to the test above: fields are carried over only for the same id. Here the
// address matches but the id is new, so the level stays unknown and `describeChange` gives no
// request, whatever the edits are.
test("a user who was removed and added again doesn't keep the old user level, such as master", () => {
  const [, pat] = userManager.getUsers() as [UserRecord, UserRecord];
  const { roleId, ...rest } = pat;
  userManager.updateData([{ ...rest, id: 99 }], [], false);
  const known = userManager.getUser(99) as UserRecord;
  expect([known.roleId, describeChange(known, { name: "Pat" })]).toEqual([undefined, undefined]);
});

describe("editing a user", () => {
  test("while a user is being edited, polls update only the fields that weren't edited", async () => {
    const [, pat] = userManager.getUsers();
    // Begins with the id as a string and later asks for it as a number. Both mean the same user,
    // and as the draft has an edit by then, the second call returns it and doesn't start a new
    // one.
    const draft = editedUser.begin(String(pat?.id));
    draft.change({ languageCode: 7 });
    expect(editedUser.begin(Number(pat?.id))).toBe(draft);
    // The edit stays in the draft; the record in the list is untouched.
    expect(pat?.languageCode).toBe(1);
    simulator.account("partner@example.com").name = "Patricia";
    await poll();
    // The test calls this itself after the poll. It brings in the new name, but leaves the edited
    // language and doesn't count the name as an edit.
    editedUser.followPoll();
    expect(draft.value).toMatchObject({ name: "Patricia", languageCode: 7 });
    expect(draft.edits).toEqual({ languageCode: 7 });
  });

  test("another user's rights can be changed, but not that user's name or phone number", () => {
    const [dana, pat, , guard] = userManager.getUsers() as UserRecord[];
    if (!dana || !pat || !guard) throw new Error("The house lacks its users");
    const edits = { name: "New", phoneNumber: "1234567", canViewComfortVideo: false };
    // The guard isn't the logged-in user, so the name is left out and the other personal fields
    // are "". The right to see videos can be withdrawn, since the guard isn't a master.
    expect(describeChange(guard, edits)).toMatchObject({
      existingUserName: guard.email,
      newName: undefined,
      newUserName: "",
      newPhoneNumber: "",
      newUserRole: 5,
      newCanViewComfortVideo: false,
    });
    // The same edits for the logged-in user do reach the request. The address isn't among them, so
    // the present one is sent.
    expect(describeChange(dana, edits)).toMatchObject({
      newName: "New",
      newUserName: dana.email,
      newPhoneNumber: "1234567",
      newUserRole: 1,
    });
  });

  // The columns are the level, the plan's default for masters, the expected text and, in one row,
  // the user's own choice. The default for standard users is "5:2" throughout, so that result
  // shows which default was taken. An empty default means no notifications, whereas null leads to
  // the built-in ones.
  test.each([
    [
      "a master user gets the plan's default notifications for masters",
      "master",
      "4:1;6:2,3",
      "4:1;6:2,3",
    ],
    ["a master user gets no notifications if the plan's default is empty", 1, "", ""],
    [
      "a standard user gets the plan's default notifications for standard users",
      "standard",
      "4:1",
      "5:2",
    ],
    [
      "a user whose user level isn't known gets the default notifications for standard users",
      undefined,
      undefined,
      "5:2",
    ],
    ["a user's own choice replaces the plan's default notifications", 1, "4:1", "6:3", "6:3"],
    ["a default of null in the plan counts as missing", 1, null, "4:1,3;5:1,3;6:3"],
  ] as const)("%s", (_title, roleId, text, expected, own?: string) => {
    const settings = {
      DefaultMasterNotificationSettings: text as string,
      DefaultStandardNotificationSettings: "5:2",
    };
    panelServicePackage.set({ settings });
    const userNotificationsSettings = own ? readNotificationText(own) : undefined;
    const options = getUserNotificationOptions({ roleId, userNotificationsSettings });
    expect(writeNotificationText(options)).toBe(expected);
  });
});

// A request carries all fields, not just the edited one. If the list still had the old level, the
// change of the phone number would send it and undo the promotion to master.
test("a second change of a user doesn't undo the first, even if no poll has returned the first yet", () => {
  const [, pat] = userManager.getUsers();
  if (!pat) throw new Error("The house lacks its users");
  userManager.keepChange(pat.id, { roleId: 1 });
  const known = userManager.getUser(pat.id) ?? pat;
  expect(describeChange(known, { phoneNumber: "1" })).toMatchObject({ newUserRole: 1 });
  expect(userManager.getMasterUsers()).toHaveLength(2);
});

describe("requests", () => {
  const rights = { canViewComfortVideo: true, canAccessSmokeCannon: false };
  const account = { userName: demo.toUpperCase(), password, panelId: 1001 };
  // The requests name the account's address differently: `username` when an account is created or
  // a user is modified, `userName` when an existing account is added. `login` is what they share,
  // the password and the hub.
  const { userName: username, ...login } = account;

  test("a user can be added with a new account or with an existing account", async () => {
    // The `username` passed here is the new person's name and is sent as `name`. In the body,
    // `username` is the logged-in account. The level "standard" becomes 2 and the language "1"
    // becomes the number 1.
    await AddNewUserToExistingPanel({
      ...rights,
      email: "kim@example.com",
      password: "Secret123",
      username: "Kim Demo",
      phoneNumber: "+441632960009",
      userRole: "standard",
      languageCode: "1",
    });
    // No language is passed, so 1 is sent, and the settings are sent as the text "9:3".
    await addExistingUserToExistingPanel({
      ...rights,
      existingUserName: accounts.neighbour.email,
      userRole: 1,
      userNotificationsSettings: [{ eventGroupTypeId: 9, notificationMethodsId: 3 }],
    });
    await poll();
    expect(names().slice(-2)).toEqual(["Kim Demo", "Nell Next"]);
    const common = { languageCode: 1, ...rights };
    expect(simulator.sent("AddNewUserToExistingPanel")).toEqual([
      {
        newUserName: "kim@example.com",
        newPassword: "Secret123",
        name: "Kim Demo",
        phoneNumber: "+441632960009",
        userRole: 2,
        panelUserNotificationSettings: "",
        ...common,
        ...login,
        username,
      },
    ]);
    expect(simulator.sent("AddExistingUserToExistingPanel")).toEqual([
      {
        existingUserName: accounts.neighbour.email,
        userRole: 1,
        panelUserNotificationSettings: "9:3",
        ...common,
        ...account,
      },
    ]);
  });

  describe("adding a user again", () => {
    const kim = { ...rights, username: "Kim Demo", password: "Secret123", phoneNumber: "" };
    const addKim = (userRole: Role = "standard") =>
      AddNewUserToExistingPanel({ ...kim, email: "kim@example.com", userRole, languageCode: 1 });
    const addNell = (userRole: Role = "standard") =>
      addExistingUserToExistingPanel({
        ...rights,
        existingUserName: accounts.neighbour.email,
        userRole,
      });

    // In each case the server adds the user, but the app can't tell from the answer. A second try
    // fails until a poll lists the user. It then succeeds only with the same level, and can itself
    // lose its answer without spoiling the next. After one success the attempt is settled, so a
    // further try is refused as usual.
    test.each([
      ["after a lost answer for a new account", addKim, { status: 502 }],
      ["after a lost answer for an existing account", addNell, { status: 502 }],
      ["after an answer without a response code", addKim, { omit: "Response" }],
    ])("%s, a second try succeeds once a poll shows the user", async (_case, add, fault) => {
      simulator.faults.add(fault, { on: "ToExistingPanel" });
      expect(isAccepted(await add())).toBe(false);
      await vi.advanceTimersByTimeAsync(1000);
      expect(isAccepted(await add())).toBe(false);
      await poll();
      expect(isAccepted(await add("master"))).toBe(false);
      simulator.faults.add(fault, { on: "ToExistingPanel" });
      expect(isAccepted(await add())).toBe(false);
      await vi.advanceTimersByTimeAsync(1000);
      expect(isAccepted(await add())).toBe(true);
      await vi.advanceTimersByTimeAsync(1000);
      expect(isAccepted(await add())).toBe(false);
    });

    // Each round makes a single detail differ from what was sent, first the level, then the name,
    // then the phone number, and restores it afterwards. A failure can therefore only come from
    // that detail.
    test("after a lost answer, a second try fails if the listed user has other details", async () => {
      const lose = () => {
        simulator.faults.add({ status: 502 }, { on: "ToExistingPanel" });
        return addKim();
      };
      await lose();
      const [member] = simulator.house().hub.members.slice(-1);
      const account = simulator.account("kim@example.com");
      if (member) member.roleId = 1;
      await poll();
      expect(isAccepted(await addKim())).toBe(false);
      if (member) member.roleId = 2;
      for (const other of [{ name: "Kimberly" }, { phone: "01632960009" }]) {
        const { name, phone } = account;
        Object.assign(account, other);
        await poll();
        expect(isAccepted(await addKim())).toBe(false);
        Object.assign(account, { name, phone });
      }
      // All details match again by now, so the last refusal shows that the end of the session
      // makes the app forget the lost attempt.
      endSession();
      enter(1001);
      await poll();
      expect(isAccepted(await addKim())).toBe(false);
    });
  });

  test("without a session, a change of a user is sent with the account that the caller passes", async () => {
    const change = {
      existingUserName: accounts.partner.email,
      newName: "",
      newUserName: "PAT@example.com",
      newPassword: "",
      newLanguageCode: 1,
      newUserRole: "standard" as const,
      newPhoneNumber: "",
      newCanViewComfortVideo: false,
      newCanAccessSmokeCannon: true,
    };
    dataModel.session.clear();
    // With the session cleared, the account can only come from the arguments. The hub's id is
    // passed as text and sent as a number, the new address is sent in lower case, and the empty
    // name is left out.
    const outcome = await editUserToExistingPanel({ ...change, ...account, panelId: "1001" });
    const [body] = simulator.sent("ModifyUser");
    expect(body).toMatchObject({
      ...login,
      username,
      newUserName: "pat@example.com",
      newUserRole: 2,
      newCanViewComfortVideo: false,
      newCanAccessSmokeCannon: true,
    });
    expect(body).not.toHaveProperty("newName");
    expect(outcome).toMatchObject({ reply: { Response: 0 } });
  });

  test("a user is marked as being removed until a poll confirms the removal or the server refuses it", async () => {
    // The server refuses to remove an unknown user, so the mark is gone as soon as the answer is
    // there. For Pat below, it outlasts the answer and goes with the poll.
    await deleteUserFromPanel("nobody@example.com");
    expect(userManager.getDeleteCandidUserId()).toBeUndefined();
    await deleteUserFromPanel(accounts.partner.email);
    expect(userManager.getDeleteCandidUserId()).toBe(accounts.partner.email);
    expect(await poll()).toContain("newUserHasDelete");
    expect(userManager.getDeleteCandidUserId()).toBeUndefined();

    // After a pause, a full poll doesn't say who was removed.
    const [dana, guard] = [userManager.getCurrentUser(), userManager.getUsers().at(-1)];
    await deleteUserFromPanel(guard?.email ?? "");
    events.length = 0;
    // The full list has only Dana, so the guard's absence is the only sign of the removal. It must
    // trigger the event and clear the mark just like an explicit removal.
    userManager.updateData([dana as UserRecord], [], true);
    expect(events).toContain("newUserHasDelete");
    expect(userManager.getDeleteCandidUserId()).toBeUndefined();
  });

  test("the password can be changed, but not back to an old password", async () => {
    expect(await changePassword("Another123")).toMatchObject({ reply: { Response: 0 } });
    expect(popups).toEqual([]);
    // Goes back to the first password, which the server refuses because it was used before. This
    // refusal is explained in a popup, unlike the successful change above.
    await changePasswordForUser(demo, "Another123", password);
    expect(popups).toContain("message");
    // As after an expired password: the session has no current name, so the policy is requested
    // for the old one.
    dataModel.session.set({ username: "", old_username: demo });
    await loadPasswordPolicy();
    expect(simulator.sent("GetPasswordPolicy")).toEqual([{ userName: demo }]);
  });
});

test('users of the level "guard" have a keypad code of their own, all other users share the code of the hub', async () => {
  const [dana, , , guard] = userManager.getUsers();
  if (!dana || !guard) throw new Error("The house lacks its users");
  // The length for Dana is that of the hub's code, 4 for "4711". The guard's length of 6 comes
  // from the panel's settings and doesn't depend on this value.
  panelConfigurationsService.updateData([{ type: 3, value: "4711" }]);
  expect(isUserAccessCodeEnabled(guard)).toBe(true);
  expect(isUserAccessCodeEnabled(dana)).toBe(false);
  expect([dana, guard].map(getUserPasscodeLength)).toEqual([4, 6]);
  await setQb7AccessCode({ accessCode: "654321", userId: guard.id });
  await poll();
  expect(userManager.getUser(guard.id)?.accessCode).toBe("654321");
});
