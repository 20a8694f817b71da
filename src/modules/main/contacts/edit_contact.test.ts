/*
 * Drives the contact form against a simulated hub, mainly to check that a save neither undoes what
 * other phones have changed nor lists a contact twice. `emergencyContacts.updateData` plays the
 * part of a poll, `save` submits the form and lets fake time pass, and the requests that the
 * simulator received show the result. Popup titles and `routeBack` events are collected from the
 * bus. The form, the contacts and the popup titles are shared by the tests, so each test builds on
 * what `beforeEach` sets up.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { leaveHere } from "@/lib/screen_router";
import { emergencyContacts } from "@/services/contacts/emergency_contacts";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { updateAgent } from "@/services/polling/update_agent";
import { endHub } from "@/services/session/lifetime";
import { submit, type } from "@/testing/form";
import { useSimulatedHouse } from "@/testing/simulated_house";
import EditContact from "./edit_contact";

const house = useSimulatedHouse();
const ann = {
  firstName: "Ann",
  lastName: null,
  email: null,
  mobile: "01632960001",
  homePhone: "01632960002",
  workPhone: null,
  order: 1,
  panelId: 1001,
  callBeforeEmergencyServices: true,
};
/**
 * Not emptied between tests, so an exact comparison also covers what earlier tests have shown.
 */
const messages: string[] = [];
const back = vi.fn();
let page: EditContact;

PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") messages.push(options?.modelParams.title);
});
PubSubService.subscribe("routeBack", back);
const value = (name: string) => page.find<HTMLInputElement>(`#${name}`)?.value;

/**
 * The capital in the e-mail address matters: saving turns it into lower case, so that the contact
 * still equals the draft once the hub's list contains it.
 */
function enterFinn(): void {
  type(page, "firstName", "Finn");
  type(page, "lastName", "Next");
  type(page, "email", "Finn@example.com");
  type(page, "mobile", "01632960005");
}

/**
 * Submitting only starts the save. The request and its answer need fake time to pass before a test
 * can look at them.
 */
async function save(): Promise<void> {
  submit(page);
  await vi.advanceTimersByTimeAsync(600);
}

/**
 * Shows the form for the slot at `place`, counted from 0. `onShow` is called by hand because no
 * router does it here; without it the form wouldn't listen to changes of the contacts.
 */
function open(place: number): void {
  page?.remove();
  const slot = emergencyContacts.getContactById(place);
  if (!slot) throw new Error("There is no place for contacts");
  page = new EditContact({ slot }).render();
  page.onShow();
}

// The order matters: `endHub` forgets the list of contacts, so the limit and Ann are set after it,
// and `open` comes last because it needs a slot at place 0.
beforeEach(() => {
  endHub();
  panelServicePackage.set({ userRestrictedActions: { MaxEmergencyContact: "4" } });
  emergencyContacts.updateData([ann]);
  back.mockClear();
  open(0);
});
afterEach(() => page.remove());

test("saving a contact's mobile number keeps the home number that another phone has just changed", async () => {
  type(page, "mobile", "01632960009");
  // Another phone has put Dora before Ann, and changed Ann's home number.
  const dora = { ...ann, firstName: "Dora" };
  // Ann moves from place 0 to place 1. The form has to find her again there, take over the home
  // number and the order, and keep the mobile number that was typed. It would render a little
  // later by itself, so the test renders at once.
  emergencyContacts.updateData([dora, { ...ann, homePhone: "01632960007", order: 2 }]);
  page.render();
  expect(["mobile", "homePhone", "order"].map(value)).toEqual(["01632960009", "01632960007", "2"]);
  // The page stays as it is if its contact is removed.
  emergencyContacts.updateData([dora]);
  // With Ann gone, `findAgain` has no slot to return, and the form keeps its last slot and draft.
  expect([value("firstName"), value("homePhone")]).toEqual(["Ann", "01632960007"]);
  emergencyContacts.updateData([dora, { ...ann, homePhone: "01632960007", order: 2 }]);
  await save();
  expect(house.simulator.sent("UpdateContacts")).toMatchObject([
    {
      Contacts: [
        { firstName: "Dora", homePhone: "01632960002" },
        { firstName: "Ann", mobile: "01632960009", homePhone: "01632960007", order: 2 },
      ],
    },
  ]);
});

test("if a contact is saved right after the app returns from the background, other phones' changes are kept", async () => {
  const dora = { ...ann, firstName: "Dora", order: 2 };
  // Stands in for the poll that a save waits for. The page is removed before the new data comes,
  // so its listener can't take over the home number; `#send` has to do so itself before it builds
  // the contact.
  vi.spyOn(updateAgent, "catchUp").mockImplementationOnce(async () => {
    // The user doesn't wait for the poll.
    page.remove();
    leaveHere();
    emergencyContacts.updateData([{ ...ann, homePhone: "01632960007" }, dora]);
    return true;
  });
  type(page, "mobile", "01632960009");
  await save();
  expect(house.simulator.sent("UpdateContacts")).toMatchObject([
    {
      Contacts: [
        { firstName: "Ann", mobile: "01632960009", homePhone: "01632960007" },
        { firstName: "Dora" },
      ],
    },
  ]);
  // The user is on another screen by now, so going back would take them away from there.
  expect(back).not.toHaveBeenCalled();
});

test("a contact without a last name or e-mail address can still be saved if the new phone number is valid", async () => {
  // Ann has neither a last name nor an e-mail address, but these fields weren't edited and so
  // aren't checked. Only the mobile number "12" is refused.
  type(page, "mobile", "12");
  await save();
  expect(messages).toEqual(["User"]);
  type(page, "mobile", "01632960009");
  await save();
  // Still the one title from the first attempt: the second save passed the checks without a
  // message.
  expect(messages).toEqual(["User"]);
  expect(house.simulator.sent("UpdateContacts")).toHaveLength(1);
});

test("a message says that a contact wasn't saved if no poll has returned the list of contacts yet", async () => {
  // Makes the list unknown again. The limit has to be set once more, so that there is a place to
  // open.
  endHub();
  panelServicePackage.set({ userRestrictedActions: { MaxEmergencyContact: "4" } });
  open(0);
  enterFinn();
  // Empties the array in place, since the subscriber goes on adding to this one.
  messages.length = 0;
  await save();
  expect(messages).toEqual(["error"]);
  expect(back).not.toHaveBeenCalled();
});

test.each([
  ["adding a contact", "saving again", 2, undefined, 2],
  ["renaming a contact", "saving again", 0, undefined, 2],
  ["adding a contact", "saving a corrected number", 2, "01632960006", 3],
  ["renaming a contact", "saving a corrected number", 0, "01632960006", 3],
])(
  "if the answer to %s is lost, %s doesn't list the contact twice",
  async (_request, _next, place, correction, requests) => {
    // Place 0 holds Ann, so saving renames her; place 2 is free, so saving adds a contact.
    open(place);
    enterFinn();
    // Both of the next two saves reach the hub, but their answers are lost.
    house.simulator.faults.add({ status: 502 }, { on: "UpdateContacts", times: 2 });
    await save();
    // No poll has returned the contact yet, so the same list is sent again.
    await save();
    expect(back).not.toHaveBeenCalled();
    const { hub } = house.simulator.house();
    // This is the poll that finally shows the contact. The list is copied, so that later changes
    // on the simulated hub can't reach the app without a poll.
    emergencyContacts.updateData(structuredClone(hub.contacts));
    // The form now matches what the hub has stored, so leaving it would lose nothing.
    expect(navigationState.guard?.isNeeded?.()).toBe(false);
    if (correction) type(page, "mobile", correction);
    await save();
    // Two requests had lost answers. Without a correction the third save finds the contact in the
    // list and sends nothing, which leaves 2; a corrected number differs from the stored one and
    // makes it 3.
    expect(house.simulator.sent("UpdateContacts")).toHaveLength(requests);
    expect(hub.contacts.filter(({ firstName }) => firstName === "Finn")).toHaveLength(1);
    expect(back).toHaveBeenCalledOnce();
  },
);
