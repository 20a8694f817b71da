/*
 * Runs the emergency contacts service against a simulated server and checks both what it shows and
 * which lists it sends. Before each test the hub's state is cleared and refilled with Ann, Ben and
 * Cleo at places 1 to 3 of a plan with four places. Some tests hand a list straight to
 * `updateData`, as a poll would, while others run polls and hold back or delay answers to set the
 * order of events. After each test, the simulator must have had no complaints.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { wait } from "@/lib/wait";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { dataHandler } from "@/services/polling/data_handler";
import { updateAgent } from "@/services/polling/update_agent";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import type { EmergencyContact } from "@/wire/contacts";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { describeContact, emergencyContacts } from "./emergency_contacts";

let simulator: Simulator;

dataHandler.connect({ emergencyContacts });
dataHandler.start();

/**
 * The place may be a number or a text, since the service has to match both. The empty last name
 * makes `describeContact` return just the first name.
 */
const contact = (firstName: string, order: number | string) => ({
  firstName,
  lastName: "",
  email: null,
  mobile: null,
  homePhone: null,
  workPhone: null,
  order,
  panelId: 1001,
  callBeforeEmergencyServices: true,
  /** A field that the app doesn't know. It has to be sent back. */
  extra: firstName.length,
});
const list = () => emergencyContacts.getEmergencyContactList();
/**
 * Has one entry for each slot, so the position shows the place: "-" at index 1 means that place 2
 * is free.
 */
const names = () => list().map((slot) => describeContact(slot) ?? "-");
/**
 * Returns one list for each save, with the place in front of the name, such as "3 Cleo".
 */
const sent = () =>
  simulator
    .sent("UpdateContacts")
    .map(({ Contacts }) =>
      (Contacts as EmergencyContact[]).map(({ firstName, order }) => `${order} ${firstName}`),
    );
/**
 * Returns the slot as it is at the moment of the call. Later moves or polls don't update it.
 */
const find = (name: string) => {
  const slot = list().find((each) => describeContact(each) === name);
  if (!slot) throw new Error(`${name} isn't there`);
  return slot;
};

/** The server reports each change so many milliseconds late. */
async function pollThreeContacts({ lag = 0 } = {}) {
  const house = simulator.house();
  house.hub.contacts = ["Ann", "Ben", "Cleo"].map((name, at) => contact(name, at + 1));
  // Converts the milliseconds of `lag` to the seconds used here: 5000 becomes 5.
  if (lag) house.reportLate(lag / 1000);
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  return house.hub;
}

/**
 * Begins a full poll, and holds back its answer if that is to come late. The returned function waits
 * until the poll has ended.
 */
function beginFullPoll(isLate: boolean) {
  // The hold has to be in place before the poll begins, or the answer could slip through.
  const answer = simulator.faults.hold("getState");
  const poll = updateAgent.pollAfresh();
  if (!isLate) answer();
  return () => {
    answer();
    return poll;
  };
}

afterEach(() => {
  // Comes before the check, so that polling is also reset when the check fails.
  updateAgent.resetPolling();
  expect(simulator.complaints).toEqual([]);
});
beforeEach(() => {
  simulator = createSimulator();
  vi.spyOn(console, "log").mockReturnValue();
  vi.stubGlobal("fetch", simulator.fetch);
  endHub();
  dataModel.session.set({ username: accounts.demo.email, password, panelId: 1001 });
  panelServicePackage.set({ userRestrictedActions: { MaxEmergencyContact: "4" } });
  // Has to follow `endHub`, after which the service no longer knows any contacts. The array is a
  // new one for each test, because `updateData` ignores the array that it received last.
  emergencyContacts.updateData(["Ann", "Ben", "Cleo"].map((name, at) => contact(name, at + 1)));
});

test("a contact isn't listed if the plan has too few places, or if another contact has the same place", () => {
  // Ann and Ben both claim place 3, once as text and once as number, and the first one found wins.
  // Cleo's place 5 is beyond the four slots, and the null entry is filtered out.
  const odd = [null as never, contact("Ann", "3"), contact("Ben", 3), contact("Cleo", 5)];
  emergencyContacts.updateData(odd);
  expect(names()).toEqual(["-", "-", "Ann", "-"]);
  panelServicePackage.set({ userRestrictedActions: { MaxEmergencyContact: "" } });
  expect(names()).toEqual([]);
});

test("a new order of the contacts is saved only when the user has finished moving them, and only once", async () => {
  emergencyContacts.move(2, 0);
  // The places go from 1, 2, 3, 4 to 3, 1, 2, 4 with the first move, and to 3, 4, 1, 2 with this
  // one. Place 4 is free, so the second slot is empty.
  emergencyContacts.move(3, 1);
  expect(names()).toEqual(["Cleo", "-", "Ann", "Ben"]);
  expect(sent()).toEqual([]);
  await emergencyContacts.reorderEmergencyContacts();
  // The first call has cleared `moved`, so there is nothing left to send.
  await emergencyContacts.reorderEmergencyContacts();
  expect(sent()).toEqual([["1 Cleo", "3 Ann", "4 Ben"]]);
  expect(simulator.sent("UpdateContacts")[0]).toMatchObject({ Contacts: [{ extra: 4 }, {}, {}] });
});

test("deleting a contact doesn't move the others, and isn't undone by a poll without changes", async () => {
  const stale = ["Ann", "Ben", "Cleo"].map((name, at) => contact(name, at + 1));
  emergencyContacts.updateData(stale);
  await emergencyContacts.deleteContact(find("Ben"));
  expect(sent()).toEqual([["1 Ann", "3 Cleo"]]);
  // Has to be the same array as before, not an equal one: that is how a poll without changes is
  // recognized.
  emergencyContacts.updateData(stale);
  expect(names()).toEqual(["Ann", "-", "Cleo", "-"]);
});

test("a poll that was sent before a contact was deleted, but is answered after that, doesn't bring the contact back", async () => {
  await pollThreeContacts();
  const endPoll = beginFullPoll(true);
  // The delay makes the time in `#savedAt` later than the start of the poll, so the poll counts as
  // older than the deletion.
  simulator.faults.add({ delay: 20 }, { on: "UpdateContacts" });
  await emergencyContacts.deleteContact(find("Ben"));
  await endPoll();
  expect(names()).toEqual(["Ann", "-", "Cleo", "-"]);
});

test.each([
  ["before that answer", false],
  ["after that answer", true],
])(
  "a contact that somebody else adds while a deletion waits for its answer isn't lost if the poll with it is answered %s",
  async (_when, isLate) => {
    const hub = await pollThreeContacts();
    const answer = simulator.faults.hold("UpdateContacts");
    const deleting = emergencyContacts.deleteContact(find("Ben"));
    // Two contacts are left once the server has carried out the deletion, while the app is still
    // waiting for the answer.
    await vi.waitFor(() => expect(hub.contacts).toHaveLength(2));
    hub.contacts = [...hub.contacts, contact("Dora", 4)];
    const endPoll = beginFullPoll(isLate);
    await wait(20);
    answer();
    await deleting;
    await endPoll();
    // The accepted list holds only Ann and Cleo. Dora comes back because the list with her matches
    // none in `#before`, which makes this poll ask for everything.
    await updateAgent.requestUpdate();
    expect(names()).toEqual(["Ann", "-", "Cleo", "Dora"]);
  },
);

test.each([
  ["before", false],
  ["after", true],
])(
  "if the server reports changes late, deleted contacts don't come back with a full poll that is answered %s the deletions",
  async (_when, isLate) => {
    // The lag is far longer than the test takes, so a full poll still returns all three contacts.
    await pollThreeContacts({ lag: 5000 });
    const endPoll = beginFullPoll(isLate);
    simulator.faults.add({ delay: 20 }, { on: "UpdateContacts" });
    await emergencyContacts.deleteContact(find("Ben"));
    await emergencyContacts.deleteContact(find("Cleo"));
    await endPoll();
    // If the old list had been mistaken for somebody else's change, this poll would ask for
    // everything and bring Ben and Cleo back.
    await updateAgent.requestUpdate();
    expect(names()).toEqual(["Ann", "-", "-", "-"]);
  },
);

test("if the server reports a deletion only during the next one, no deleted contact comes back", async () => {
  const lag = 100;
  const hub = await pollThreeContacts({ lag });
  // The service now keeps the id as text in the contacts that it sends, so its list and the
  // server's differ in type and match only after `withTextIds`.
  dataModel.session.set({ panelId: "1001" });
  await emergencyContacts.deleteContact(find("Ben"));
  // The server may store the id as a number.
  for (const each of hub.contacts) each.panelId = 1001;
  await updateAgent.requestUpdate();
  // Twice the lag is enough for the next poll to report that Ben is gone, while the deletion of
  // Cleo is still waiting.
  await wait(2 * lag);
  const answer = simulator.faults.hold("UpdateContacts");
  const deleting = emergencyContacts.deleteContact(find("Cleo"));
  await updateAgent.requestUpdate();
  answer();
  await deleting;
  // The list of Ann and Cleo was on show before the second deletion, so it counts as old.
  // Otherwise this poll would ask for everything while the server still reports Cleo.
  await updateAgent.requestUpdate();
  expect(names()).toEqual(["Ann", "-", "-", "-"]);
});

test("if the user leaves the list while a contact is being deleted, that contact isn't saved again", async () => {
  emergencyContacts.move(2, 0);
  const deleting = emergencyContacts.deleteContact(find("Ann"));
  // `deleteContact` has set `sending` before its first wait, so this call sends nothing. The
  // deletion itself carries the new order.
  await emergencyContacts.reorderEmergencyContacts();
  await deleting;
  expect(sent()).toEqual([["1 Cleo", "3 Ben"]]);
  expect(names()).toEqual(["Cleo", "-", "Ben", "-"]);
});

test("if a poll returns the new order of the contacts before the save is confirmed, no contact is moved twice", async () => {
  emergencyContacts.move(2, 0);
  // This slot has `Id` 2, from Cleo's old place 3. After the save she is in the slot with `Id` 0,
  // so she has to be found by name.
  const opened = find("Cleo");
  simulator.faults.add({ delay: 20 });
  const sending = emergencyContacts.reorderEmergencyContacts();
  // Applying the unsaved order to these places again would show Ben, Cleo, Ann.
  emergencyContacts.updateData([contact("Cleo", "1"), contact("Ann", "2"), contact("Ben", "3")]);
  expect(names()).toEqual(["Cleo", "Ann", "Ben", "-"]);
  await sending;
  await emergencyContacts.updateEmergencyContacts(opened, { mobile: "01632960001" });
  expect(sent()[1]).toEqual(["1 Cleo", "2 Ann", "3 Ben"]);
});

test.each([
  ["a deletion", () => emergencyContacts.deleteContact(find("Ben")), ["1 Cleo", "2 Ann", "4 Dora"]],
  [
    "a new order",
    () => emergencyContacts.reorderEmergencyContacts(),
    ["1 Cleo", "2 Ann", "3 Ben", "4 Dora"],
  ],
])(
  "after a pause, %s keeps the contact that somebody else has added, and the user's order",
  async (_change, save, expected) => {
    updateAgent.agentModel.set({ polling: true });
    // From here on the service counts as behind, so a change waits for `catchUp` before it builds
    // its list.
    updateAgent.stopPolling();
    emergencyContacts.move(2, 0);
    const saving = save();
    // Called when the user leaves the list.
    await emergencyContacts.reorderEmergencyContacts();
    expect(sent()).toEqual([]);
    // The known contacts have kept their places here, so the unsaved order stays valid and Dora
    // simply joins at place 4.
    emergencyContacts.updateData(
      ["Ann", "Ben", "Cleo", "Dora"].map((name, at) => contact(name, at + 1)),
    );
    updateAgent.agentModel.set({ isBehind: false });
    await saving;
    expect(sent()).toEqual([expected]);
  },
);

test("edits are saved for the right contact, even if another phone has changed the order of the contacts", async () => {
  const [ann, , , free] = list();
  emergencyContacts.updateData([contact("Dora", 1), contact("Ann", 3), contact("Eve", 4)]);
  // Ann's slot was opened as the first one, where Dora is now. Going by `Id` alone would overwrite
  // Dora.
  await emergencyContacts.updateEmergencyContacts(ann as never, { firstName: "Anna" });
  expect(sent().at(-1)).toEqual(["1 Dora", "3 Anna", "4 Eve"]);
  // The fourth place was free when the slot was opened, but Eve has it now. Finn gets the free
  // place 2, and the slot's order replaces the 4 in his data.
  await emergencyContacts.updateEmergencyContacts(free as never, contact("Finn", 4));
  expect(sent().at(-1)).toEqual(["1 Dora", "2 Finn", "3 Anna", "4 Eve"]);
});

test.each([
  ["the server refuses a change", { refuse: 162 }],
  ["the answer to a change gets lost", { status: 500 }],
])("if %s, the contacts are shown as the last poll had them", async (_case, fault) => {
  // Covers both saves of the test, the deletion and the new order.
  simulator.faults.add(fault, { times: 2 });
  emergencyContacts.move(0, 1);
  await emergencyContacts.deleteContact(find("Cleo"));
  expect(names()).toEqual(["Ann", "Ben", "Cleo", "-"]);
  emergencyContacts.move(0, 1);
  // Another phone has changed the list meanwhile.
  emergencyContacts.updateData([contact("Dora", 1)]);
  // Dora is new, so the poll didn't drop the unsaved order, which shows her second. The failed
  // save drops it, and she is first again.
  await emergencyContacts.reorderEmergencyContacts();
  expect(names()).toEqual(["Dora", "-", "-", "-"]);
});

test("contacts can't be saved if the plan forbids changes, or until a poll has returned the stored ones", async () => {
  const save = () =>
    emergencyContacts.updateEmergencyContacts(list()[0] as never, contact("Eve", 1));
  panelServicePackage.set({
    userRestrictedActions: { MaxEmergencyContact: "4", ManageEmergencyContact: "" },
  });
  expect(await save()).toBeUndefined();
  panelServicePackage.set({ userRestrictedActions: { MaxEmergencyContact: "4" } });
  emergencyContacts.move(0, 1);
  endHub();
  // The plan allows changes again, so that only the missing contacts can prevent the saves.
  panelServicePackage.set({ userRestrictedActions: { MaxEmergencyContact: "4" } });
  await emergencyContacts.reorderEmergencyContacts();
  expect(await save()).toBeUndefined();
  expect(sent()).toEqual([]);
});
