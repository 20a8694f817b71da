/*
 * Runs the rules, their commands and the polls against a simulated house, and checks both what the
 * app shows and what the hub holds or was asked. The services are connected once, while
 * `beforeEach` makes a new simulator, sets the session and polls once to fill the list. A test
 * then edits a rule, or the house behind the app's back, calls a command and moves the fake clock
 * on. Popups and toasts are collected in shared arrays. After each test the session ends, and any
 * complaint of the simulator fails the test.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { blockingPopups } from "@/blocking_popups";
import { digestPincode } from "@/lib/pincode_digest";
import { devicesManager } from "@/services/devices/devices_manager";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { dataHandler } from "@/services/polling/data_handler";
import { updateAgent } from "@/services/polling/update_agent";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { takePhoneTo } from "@/testing/phone_zone";
import type {
  AnyDeviceTrigger,
  HouseTrigger,
  RuleAction,
  RuleRecord,
  ScheduleTrigger,
} from "@/wire/rules";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { accounts, password } from "../../../simulator/world";
import { messageAction } from "./kinds/without_device";
import { getNextRule } from "./next_rule";
import { Rule } from "./rule";
import { getActionCodes } from "./rule_codes";
import { deleteRule, executeRule, refreshStatus, saveRule, stopRule } from "./rule_commands";
import { rules } from "./rules";

let simulator: Simulator;
/**
 * A popup's message is added when it opens and taken out when it is closed through its handle.
 * Tests also empty the list between steps, so that each check sees only the messages of its own
 * step.
 */
let messages: string[] = [];
/**
 * Unlike `messages`, this isn't emptied before each test, so a test that counts toasts has to
 * reset it first.
 */
let toasts: unknown[] = [];

blockingLayerPopupManager.start(blockingPopups);
dataHandler.connect({ devices: devicesManager, rules });
dataHandler.start();
rules.start();
PubSubService.subscribe("openPopup", ({ popupName, options, opened }) => {
  // The spinner uses the same event. Without this check, the exact comparisons of `messages` would
  // find an extra entry.
  if (popupName === "spinner") return;
  const message = options?.modelParams?.message;
  messages.push(message);
  // Takes out the latest entry with this text, so if one of two equal popups closes, the other is
  // still counted.
  opened?.({ close: () => messages.splice(messages.lastIndexOf(message), 1), whenGone() {} });
});

PubSubService.subscribe("openToast", (toast) => toasts.push(toast));

const house = () => simulator.house();
/**
 * The cast hides that the result is `undefined` if no rule has the name. Several tests use that to
 * check that a rule is gone.
 */
const named = (name: string) => rules.find((rule) => rule.get("name") === name) as Rule;
const statusOf = (rule: Rule) => rule.get("Status");
/**
 * `never` as the type of the values lets a test read any field of a request without a cast.
 */
const sent = (path: string) => simulator.sent(path) as Record<string, never>[];

/** Gives the hub two seconds, then polls. */
async function poll() {
  // The async variant also lets promises settle between the timers. Delayed replies need that to
  // reach the code that waits for them.
  await vi.advanceTimersByTimeAsync(2000);
  await updateAgent.requestUpdate();
}

async function leaveFor(hash: string) {
  location.hash = hash;
  // A browser announces a new hash only later, so the event is sent here at once. The ten
  // milliseconds let its consequences run.
  window.dispatchEvent(new Event("hashchange"));
  await vi.advanceTimersByTimeAsync(10);
}

function addRule(name: string) {
  // Makes a draft that passes the checks in `saveRule`: it has a name, the "Tap" trigger and one
  // action, without which it would be refused. Nothing is sent yet.
  const rule = new Rule({ name, uiState: "new" });
  rules.add(rule);
  rule.setTriggerArmMode({ TypeId: 5 });
  rule.putAction(messageAction.make("Hello"));
  return rule;
}

beforeEach(async () => {
  // The tests of `getNextRule` count their expected dates from this moment, so another date here
  // changes their results.
  vi.useFakeTimers({ now: new Date("2026-05-04T08:00:00Z") });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: accounts.demo.email, password, panelId: 1001 });
  updateAgent.agentModel.set({ polling: true });
  await updateAgent.requestUpdate();
  // Emptied only after the first poll, so that a popup from the setup isn't taken for a result of
  // the test.
  messages = [];
  // Vitest calls the returned function after the test. Polling and the session end before the
  // simulator's complaints are compared.
  return () => {
    updateAgent.resetPolling();
    endHub();
    expect(simulator.complaints).toEqual([]);
    vi.useRealTimers();
  };
});

describe("polls", () => {
  test("a rule or a trigger that was removed on another phone disappears with the next poll", async () => {
    expect(rules.map((rule) => rule.get("name"))).toEqual(house().hub.rules.map((r) => r.Name));
    const rule = named("Late visitor");
    const record = house().rule("Late visitor");
    // The house's own record is changed, as another phone would do it. The app learns of this only
    // by polling.
    record.Triggers = record.Triggers.slice(0, 1);
    house().hub.rules.shift();
    await poll();
    expect(rule.getAllTriggers()).toEqual(record.Triggers);
    expect(named("Good night")).toBeUndefined();
  });

  test("a poll with an empty list of rules removes all saved rules, and one without a list removes none", async () => {
    // The server doesn't know the draft, so its absence from a list says nothing about it. It has
    // to outlast both updates below.
    const draft = addRule("Draft");
    const full = simulator.handle("systemstatus/getState", {
      userName: accounts.demo.email,
      password,
      panelId: 1001,
    });
    // Separates a reply without the field from one with an empty list. Only the latter says that
    // the hub has no rules.
    const { rules: _, ...withoutRules } = full as unknown as { rules: unknown };
    const count = rules.length;
    updateAgent.initPolling(withoutRules as never);
    expect(rules).toHaveLength(count);
    updateAgent.initPolling({ ...withoutRules, rules: [] } as never);
    expect(rules.models).toEqual([draft]);
  });

  test("a rule has the same address when the app starts again", () => {
    // The `cid` is taken before the collection is emptied and filled again. Finding the same rule
    // by it means that addresses made from a `cid` still work after a restart.
    const { cid, id } = named("Late visitor");
    rules.reset();
    rules.updateRules(house().hub.rules, { showErrors: false, overwrite: true });
    expect(rules.get(cid)?.id).toBe(id);
  });

  test("if another phone changes a rule, the next poll replaces the unsaved edits on this phone", async () => {
    await leaveFor("#rules/3");
    const rule = named("Late visitor");
    // This edit is never saved. When the poll brings another name from the hub, the whole rule is
    // replaced, so both actions come back as well.
    rule.setActions([]);
    house().rule("Late visitor").Name = "Visitor";
    await poll();
    expect(rule.get("name")).toBe("Visitor");
    expect(rule.getActions()).toHaveLength(2);
    expect(rule.isUnsaved()).toBe(false);
  });

  test.each([
    ["a device wasn't found", 1, "check your devices and try again later (1)"],
    ["the hub was busy", 5, "try again later (5)"],
    ["the hub can't hold more rules", 6, "Maximum number of Smart Rules"],
    ["of an unknown error", 99, "try again later (99)"],
  ])("one message is shown if a rule failed because %s", async (_why, reason, text) => {
    const rule = named("Late visitor");
    // The editor listens in the same way when it tests a rule.
    rule.once("change:LastPanelStatusResponse", () => rule.handleStatusResponse(true));
    // The failure can be noticed twice, by the usual handling of polls and by the listener above.
    // Together they may open only one message.
    house().failRule("Late visitor", reason);
    await poll();
    expect(messages).toEqual([expect.stringContaining(text)]);
    // Makes the next poll forget when the last one was, so that the same failure can be reported
    // again. It mustn't open a second message.
    updateAgent.forgetUpdateTime();
    await poll();
    expect(messages).toHaveLength(1);
  });
});

describe("leaving a rule without saving", () => {
  test("the edits of a rule are lost once the user has left all its screens", async () => {
    const rule = named("Good night");
    // The edits below take different ways: plain fields, a removed trigger and a new schedule.
    // Comparing the whole content at the end shows that none of them is left behind.
    const before = rule.getContent();
    await leaveFor(`#rules/${rule.cid}`);
    rule.set({ name: "Other", activeChoice: false });
    rule.deleteTrigger("triggerArmMode");
    // The address may contain the `id` or the `cid`, and the rule's inner screens count too.
    // Moving between them therefore keeps the edits.
    await leaveFor(`#rules/${rule.id}/triggers/schedule`);
    rule.setSchedule(named("Evening light").get("schedule") as ScheduleTrigger);
    await leaveFor(`#rules/${rule.cid}`);
    expect(rule.get("name")).toBe("Other");
    await leaveFor("#history");
    expect(rule.getContent()).toEqual(before);
    expect(rule.isUnsaved()).toBe(false);
  });

  test("a new rule is removed once the user has left its screens", async () => {
    const rule = addRule("Draft");
    await leaveFor(`#rules/${rule.cid}/actions`);
    expect(rules.get(rule.cid)).toBe(rule);
    await leaveFor("#rules");
    expect(rules.get(rule.cid)).toBeUndefined();
    // Goes on after the draft is gone: a saved rule that a poll has just changed must survive the
    // next change of screen.
    house().rule("Good night").Name = "Sleep well";
    await poll();
    await leaveFor("#devices");
    expect(named("Sleep well")).toBeDefined();
  });
});

describe("saving", () => {
  test("a new rule is listed once, whether the reply or a poll comes first", async () => {
    const first = addRule("First");
    expect(await saveRule(first)).toBe(true);
    // 0 is the pending status: the server has accepted the rule, but the hub hasn't confirmed it.
    // The poll then brings 1.
    expect(statusOf(first)).toBe(0);
    await poll();
    expect(named("First")).toBe(first);
    expect(statusOf(first)).toBe(1);

    // The reply takes 4000 ms, but `poll` asks after 2000 ms, so the saved rule is listed before
    // its reply arrives. `createRule` then finds the `RuleId` in the collection and removes the
    // draft instead of giving it that id.
    simulator.faults.add({ delay: 4000 }, { on: "AddRule" });
    const second = addRule("Second");
    const saved = saveRule(second);
    await poll();
    await vi.advanceTimersByTimeAsync(4000);
    expect(await saved).toBe(true);
    expect(rules.filter((rule) => rule.get("name") === "Second")).toHaveLength(1);
    expect(rules.some((rule) => rule.isNew())).toBe(false);
  });

  test("a new rule with a name in use is refused, even if only the server knows the other rule", async () => {
    // Differs from "Good night" only in capitals, so the check on the phone refuses it before
    // anything is sent.
    const rule = addRule("good NIGHT");
    expect(await saveRule(rule)).toBe(false);
    expect(messages.splice(0)).toEqual([expect.stringContaining("Another rule has the same name")]);
    rule.set({ name: "Kim's rule" });
    // Another phone has just taken the name, and this phone hasn't polled since.
    house().rule("Leave home").Name = "Kim's rule";
    // Now the phone's check passes and the server refuses, hence the other text. The draft stays
    // new and unsaved, so the user can choose another name.
    expect(await saveRule(rule)).toBe(false);
    expect(messages).toEqual([expect.stringContaining("already being used")]);
    expect(rule.isNew()).toBe(true);
    expect(rule.isUnsaved()).toBe(true);
  });

  describe("after a lost answer", () => {
    const name = "Hello";
    const lose = async () => {
      // The server adds the rule, and only its answer is lost. The phone keeps the draft, while
      // the hub already has a rule with the same name and content.
      simulator.faults.add({ status: 502 }, { on: "AddRule" });
      const rule = addRule(name);
      expect(await saveRule(rule)).toBe(false);
      messages = [];
      return rule;
    };
    const count = () => rules.filter((rule) => rule.get("name") === name).length;

    test("saving a new rule again succeeds once a poll has shown it", async () => {
      const rule = await lose();
      await vi.advanceTimersByTimeAsync(1000);
      // No poll has brought the hub's rule yet, so there is nothing to compare the draft with, and
      // the server's refusal of the name is shown.
      expect(await saveRule(rule)).toBe(false);
      expect(messages.splice(0)).toEqual([expect.stringContaining("already being used")]);
      await poll();
      // The name is now refused on the phone, but `lostRule.find` recognizes the listed rule as
      // the lost one. The draft is removed and the save counts as done, so there is no third
      // `AddRule`.
      expect(await saveRule(rule)).toBe(true);
      expect(messages).toEqual([]);
      expect(count()).toBe(1);
      expect(sent("AddRule")).toHaveLength(2);
      // `lostRule.clear()` has ended the search, so another draft with this name is an ordinary
      // duplicate, even with equal content.
      expect(await saveRule(addRule(name))).toBe(false);
    });

    test("saving a new rule again succeeds if a poll shows it during the second request", async () => {
      const rule = await lose();
      // The second answer takes 4000 ms and the poll comes after 2000 ms. When the server refuses
      // the name, the rule from the first request is already listed, so the refusal counts as
      // success and no message appears.
      simulator.faults.add({ delay: 4000 }, { on: "AddRule" });
      const saved = saveRule(rule);
      await poll();
      await vi.advanceTimersByTimeAsync(4000);
      expect(await saved).toBe(true);
      expect(messages).toEqual([]);
      expect(count()).toBe(1);
    });

    // Each case makes the draft and the hub's rule differ, on one side or the other. An equal name
    // alone mustn't pass for the lost rule, or the user's version would be dropped without a word.
    test.each<[string, (rule: Rule) => void]>([
      [
        "the user has changed the rule since",
        (rule) => rule.putAction(messageAction.make("Good evening")),
      ],
      [
        "the hub's rule of that name has other triggers",
        () => {
          const { Triggers } = house().rule("Late visitor");
          Object.assign(house().rule(name), { Triggers });
        },
      ],
      [
        "the hub's rule of that name has one more action",
        () => void house().rule(name).Actions.push(messageAction.make("Good evening")),
      ],
    ])("saving a new rule again is refused if %s", async (_why, change) => {
      const rule = await lose();
      change(rule);
      await poll();
      expect(await saveRule(rule)).toBe(false);
      expect(messages).toEqual([expect.stringContaining("Another rule has the same name")]);
    });
  });

  test("if the user changes and pauses a rule and saves twice, each request is sent only once", async () => {
    const rule = named("Late visitor");
    rule.setActions(rule.getActions().slice(1));
    rule.set({ activeChoice: false });
    const saved = saveRule(rule);
    // The first save is still under way, so this call ends at the check of `saving` and sends
    // nothing.
    expect(await saveRule(rule)).toBe(false);
    expect(await saved).toBe(true);
    await poll();
    // The chosen status, 2 for a paused rule, goes out twice: inside the changed rule and then in
    // a request of its own from `saveChoice`.
    expect(sent("ModifyRule")).toMatchObject([{ ruleId: 3, Rule: { Status: 2 } }]);
    expect(sent("UpdateRuleStatus")).toMatchObject([{ ruleId: 3, status: 2 }]);
    expect(statusOf(rule)).toBe(2);
    expect(rule.isUnsaved()).toBe(false);

    // `set` alone doesn't mark the rule as edited. Without `dirty`, `saveRule` would look only at
    // the Active switch and send no `ModifyRule`.
    rule.set({ name: "Visitor", dirty: true });
    await saveRule(rule);
    await poll();
    // The switch wasn't touched this time, so `modifyRule` sends the last reported status. A new
    // name mustn't start a paused rule again.
    expect(house().rule("Visitor").Status).toBe(2);
  });

  const tap = { TypeId: 5 } as const;
  const add = (rule: Rule) => rule.putAction(messageAction.make("Hello"));
  const remove = (rule: Rule) => rule.setActions(rule.getActions().slice(1));
  // The last column holds the name and the numbers of triggers and actions that the hub has in the
  // end. The rule starts with two of each. For example, if this phone adds an action and the other
  // one deletes both old ones, `applyEdits` keeps just the new action, which gives 2 and 1.
  test.each<[string, string, edit: typeof add, other: Partial<RuleRecord>, expected: unknown[]]>([
    ["an added action", "new name", add, { Name: "Visitor" }, ["Visitor", 2, 3]],
    ["an added action", "deletion of actions", add, { Actions: [] }, ["Late visitor", 2, 1]],
    ["a removed action", "new trigger", remove, { Triggers: [tap] }, ["Late visitor", 1, 1]],
    // The new action may not fit the other triggers, so the editor shows the rule again.
    ["an added action", "new trigger", add, { Triggers: [tap] }, ["Late visitor", 1, 2]],
    // Together they would leave no action.
    ["a removed action", "deletion of actions", remove, { Actions: [] }, ["Late visitor", 2, 0]],
  ])(
    "if %s is saved right after a pause, another phone's %s stays",
    async (_own, _other, edit, other, expected) => {
      const rule = named("Late visitor");
      // With polling stopped, `modifyRule` has to wait in `catchUp`. The other phone's change
      // below therefore arrives before the edits are merged and sent.
      updateAgent.stopPolling();
      edit(rule);
      const record = Object.assign(house().rule("Late visitor"), other);
      const saved = saveRule(rule);
      updateAgent.agentModel.set({ polling: true });
      await poll();
      await vi.advanceTimersByTimeAsync(1000);
      expect([record.Name, record.Triggers?.length, record.Actions?.length]).toEqual(expected);
      const isSaved = await saved;
      // In the last two rows the changes can't be merged. Then nothing is sent, a message says so,
      // and the editor shows the hub's actions instead of the user's.
      expect(sent("ModifyRule")).toHaveLength(isSaved ? 1 : 0);
      expect(messages).toEqual(isSaved ? [] : ["Your changes have not been saved"]);
      expect(rule.getActions()).toHaveLength(Number(expected[2]));
    },
  );

  // The last column counts the status requests after the failed change. A refusal is still a
  // reply, so `modifyRule` goes on to `saveChoice`. After a lost answer it doesn't.
  test.each([
    ["refusal", { refuse: 76 }, 1],
    ["lost answer", { status: 503 }, 0],
  ])("a changed rule can be saved again after a %s", async (_how, fault, statusRequests) => {
    simulator.faults.add(fault, { on: "ModifyRule" });
    const rule = named("Late visitor");
    rule.setActions(rule.getActions().slice(1));
    rule.set({ activeChoice: false });
    expect(await saveRule(rule)).toBe(false);
    expect(sent("UpdateRuleStatus")).toHaveLength(statusRequests);
    // The edits have to stay in the rule after either failure, so that the second save can send
    // them without the user entering them again.
    expect(rule.isDirty()).toBe(true);
    await vi.advanceTimersByTimeAsync(3000);
    expect(await saveRule(rule)).toBe(true);
    expect(house().rule("Late visitor").Actions).toHaveLength(1);
  });

  test("a rule can be saved again right after a pause if only the answer to the first save was lost", async () => {
    const rule = named("Late visitor");
    add(rule);
    // The server takes over the change although the answer fails. After the pause, the poll brings
    // a rule equal to the edits, and `applyEdits` returns them as they are. The hub ends up with
    // three actions, not four.
    simulator.faults.add({ status: 503 }, { on: "ModifyRule" });
    expect(await saveRule(rule)).toBe(false);
    updateAgent.stopPolling();
    const saved = saveRule(rule);
    updateAgent.agentModel.set({ polling: true });
    await poll();
    await vi.advanceTimersByTimeAsync(1000);
    expect(await saved).toBe(true);
    expect(house().rule("Late visitor").Actions).toHaveLength(3);
  });

  test("a rule that the user leaves while it is being saved has its old name until the server accepts the new one", async () => {
    // Both replies take 50 ms, and the user leaves the screen before they arrive. Only the second
    // request is accepted.
    for (const [name, fault, isTaken] of [
      ["Refused", { refuse: 76, delay: 50 }, false],
      ["Taken", { delay: 50 }, true],
    ] as const) {
      simulator.faults.add(fault, { on: "ModifyRule" });
      const rule = named("Good night");
      await leaveFor(`#rules/${rule.id}`);
      rule.set({ name, dirty: true });
      const saved = saveRule(rule);
      await leaveFor("#history");
      // Leaving the screen has already dropped the edits. `modifyRule` holds its own copy of the
      // content, which `rule.keep` puts into the rule only if the server accepts it.
      expect(rule.get("name")).toBe("Good night");
      await vi.advanceTimersByTimeAsync(1000);
      expect(await saved).toBe(isTaken);
      expect(rule.get("name")).toBe(isTaken ? name : "Good night");
      expect(rule.isUnsaved()).toBe(false);
    }
  });

  test("a rule whose trigger's device was removed can be paused, but not changed", async () => {
    house().remove("Front door");
    await poll();
    const rule = named("Late visitor");
    expect(rule.getAppState()).toBe("missingTriggerDevice");
    // The new action makes this a change of content, which `findObstacle` refuses while the
    // trigger's device is missing. After `restore`, only the switch differs, so the pause goes
    // through without a `ModifyRule`.
    rule.putAction(messageAction.make("Hello"));
    expect(await saveRule(rule)).toBe(false);
    expect(messages).toEqual([expect.stringContaining("remove the missing devices")]);
    rule.restore();
    rule.set({ activeChoice: false });
    expect(await saveRule(rule)).toBe(true);
    await poll();
    expect(sent("ModifyRule")).toEqual([]);
    expect(house().rule("Late visitor").Status).toBe(2);
  });

  test("a rule's second device trigger, which the app doesn't show, is kept until the user changes the first", async () => {
    const { Triggers } = house().rule("Late visitor");
    // A copy of the door's trigger that names another device. Both belong in `triggerDevice`,
    // which holds one, so `readContent` puts this one in `furtherTriggers`. That is why the app
    // counts two triggers while the hub has three.
    const windowOpens = { ...Triggers[1], DevicePkId: house().device("Kitchen window").PkId };
    Triggers.push(windowOpens as AnyDeviceTrigger);
    const [schedule, doorOpens] = structuredClone(Triggers);
    await poll();
    const rule = named("Late visitor");
    expect(rule.getAllTriggers()).toHaveLength(2);
    rule.setSchedule({ ...(schedule as ScheduleTrigger), Duration: 60 });
    await saveRule(rule);
    const held = () => house().rule("Late visitor").Triggers;
    // `writeRule` leaves this field out of what it sends, so the expected trigger mustn't have it
    // either.
    const { isSynchronized: _, ...sent } = windowOpens as AnyDeviceTrigger;
    expect(held()).toMatchObject([{ Duration: 60 }, { Event: 0 }, sent]);
    await poll();
    // An equal trigger still counts as the user's choice. It replaces everything that watched
    // devices, so only the schedule and this trigger are left.
    rule.setTriggerDevice(doorOpens as AnyDeviceTrigger);
    await saveRule(rule);
    expect(held()).toHaveLength(2);
  });

  test("actions that the app doesn't know are sent back unchanged", async () => {
    const record = house().rule("Evening light");
    record.Actions = [
      { TypeId: 6, Action: 0, ActionParameter: 0 },
      {
        ...(record.Actions[0] as RuleAction),
        DevicePkId: house().device("Z-Wave controller").PkId,
      },
    ] as RuleAction[];
    // Copied before the save, so that the comparison at the end is with the records as the app
    // received them.
    const { Triggers, Actions } = structuredClone(record);
    await poll();
    const rule = named("Evening light");
    // No kind in `actionKinds` matches either action. Renaming the rule must still send both back
    // with all their fields.
    expect(getActionCodes(rule)).toEqual([undefined, undefined]);
    rule.set({ name: "Lights", dirty: true });
    expect(await saveRule(rule)).toBe(true);
    expect(house().rule("Lights")).toMatchObject({ Triggers, Actions });
  });
});

test.each(["Triggers", "Actions"] as const)(
  'if the %s of a rule have an empty entry, only this rule is shown as "Unrecognized"',
  async (parts) => {
    const record = house().rule("Evening light");
    // `readParts` turns the `null` into `{}`. Its missing `TypeId` fails the range check in
    // `isUnrecognized`, so the entry marks its rule instead of breaking the poll for all of them.
    record[parts] = [null as never, ...record[parts]] as never;
    await poll();
    const known = rules.map((rule) => [rule.isUnrecognized(), rule.getAppState()]);
    expect(known.filter(([isUnrecognized]) => isUnrecognized)).toEqual([[true, undefined]]);
    expect(named("Evening light").isUnrecognized()).toBe(true);
  },
);

test("if an extender hasn't synchronized a device of a rule yet, the rule names the extender", async () => {
  const { Triggers } = house().rule("Late visitor");
  const sideDoor = house().device("Garage side door");
  // The trigger now names a device of the extender. `getPendingHubName` looks at `isSynchronized`
  // only for an exact `false`, then finds the name through the device's `PanelId`.
  Object.assign(Triggers[1] ?? {}, { DevicePkId: sideDoor.PkId, isSynchronized: false });
  await poll();
  expect(named("Late visitor").hubNameOfNotSynchronizedRule()).toBe("Garage");
  expect(named("Good night").hubNameOfNotSynchronizedRule()).toBe("");
});

describe("the status of a rule", () => {
  test("a rule has its old status again if deleting it is refused or the answer gets lost", async () => {
    const rule = named("Good night");
    for (const fault of [{ refuse: 79 }, { status: 503 }]) {
      simulator.faults.add(fault, { on: "DeleteRule" });
      const deleted = deleteRule(rule);
      // `deleteRule` sets this mark before it waits for the server, so it shows while the request
      // is still open. After a failure, `whileShowing` puts the reported status back.
      expect(statusOf(rule)).toBe(-2);
      await deleted;
      expect(statusOf(rule)).toBe(1);
      await vi.advanceTimersByTimeAsync(1000);
    }
    await deleteRule(rule);
    await poll();
    expect(named("Good night")).toBeUndefined();
  });

  // The last column lists all status requests. A pause sends 2 and the refresh repeats it. A new
  // name sends no status request, but `modifyRule` remembers the 2 it sent with the rule, so the
  // refresh asks for 2 and not for "active".
  test.each([
    ["the pause of a rule", "Good night", { activeChoice: false }, [2, 2]],
    ["a change of a paused rule", "Leave home", { name: "Go out", dirty: true }, [2]],
  ])(
    "if %s is still pending, refreshing the rule asks the hub to pause the rule",
    async (_what, name, edit, asked) => {
      const rule = named(name);
      rule.set(edit);
      await saveRule(rule);
      expect(statusOf(rule)).toBe(0);
      await vi.advanceTimersByTimeAsync(1000);
      const refreshed = refreshStatus(rule);
      // Pausing needs no PIN, so the mark for a refresh shows as soon as the call returns.
      expect(statusOf(rule)).toBe(-1);
      await refreshed;
      expect(sent("UpdateRuleStatus").map(({ status }) => status)).toEqual(asked);
      await poll();
      expect(statusOf(rule)).toBe(2);
    },
  );
});

describe("refusals", () => {
  // Found by id, since the edits of an earlier round may have left another name in the rule.
  const known = () => rules.get(3) as Rule;
  const change = () => known().set({ name: "Visitor", dirty: true });
  // The commands are functions because the rules exist only once `beforeEach` has polled. The
  // first one reuses the draft that a refused round leaves behind: a second "Hello" would be
  // stopped by the phone's own check of names.
  test.each<[string, () => Promise<unknown>]>([
    ["to add a rule", () => saveRule(named("Hello") ?? addRule("Hello"))],
    ["to change a rule", () => saveRule(change())],
    [
      "the two requests to change and to pause a rule",
      () => saveRule(change().set({ activeChoice: false })),
    ],
    ["to pause a rule", () => saveRule(known().set({ activeChoice: false }))],
    ["to refresh a rule's status", () => refreshStatus(known().set({ Status: 0 }))],
    ["to delete a rule", () => deleteRule(known())],
    ["to run a rule", () => executeRule(known())],
    ["to stop a rule", () => stopRule(known())],
  ])("one message explains why the server refused %s", async (_request, command) => {
    // Each refusal is tried with every command. The codes 115 and 76 open a popup, while 4711 only
    // shows a toast, and there is never more than one of them.
    for (const [refuse, popups, toastCount] of [
      [115, [expect.stringContaining("service level")], 0],
      [4711, [], 1],
      [76, [expect.stringContaining("parameters are correct")], 0],
    ] as const) {
      toasts = [];
      messages = [];
      // The faults last for several requests, so the command that changes and pauses a rule is
      // refused twice. `saveChoice` recognizes the same code and doesn't explain it again.
      for (const on of ["Rule", "RuleStatus"]) simulator.faults.add({ refuse }, { on, times: 9 });
      await command();
      // `saveRule` doesn't wait for the separate status request. Its refusal has to arrive before
      // the messages are counted.
      await vi.advanceTimersByTimeAsync(1000);
      // Unused faults would otherwise spoil the next round with the wrong code.
      simulator.faults.clear();
      expect(messages).toEqual(popups);
      expect(toasts).toHaveLength(toastCount);
      await poll();
    }
  });
});

describe("the PIN for rules that disarm", () => {
  // Leaves out the polls, so an empty list means that no command for a rule was sent.
  const asked = () =>
    simulator.requests.filter(({ path }) => path.startsWith("rules/")).map(({ body }) => body);
  const isPrompted = () => pincodeService.pincodePopupIsBeingShown();
  const cancel = () => blockingLayerPopupManager.closePincodePopup();
  const enterPin = () => {
    for (const key of "1234") document.dispatchEvent(new KeyboardEvent("keydown", { key }));
  };
  const disarm: RuleAction = { TypeId: 0, PartitionId: 0, SystemState: 0 };
  const arm: RuleAction = { ...disarm, SystemState: 1 };

  beforeEach(async () => {
    pincodeService.storedPincode = await digestPincode("1234");
    pincodeService.protectionLevel = "disarm";
    // The service outlives the test. Without this, a prompt or the stricter level would carry over
    // into later tests.
    return () => {
      blockingLayerPopupManager.closeAllPrompts();
      pincodeService.protectionLevel = "application";
    };
  });

  test.each<[string, () => Rule, typeof saveRule]>([
    ["running a rule that disarms", () => named("Early flight"), executeRule],
    [
      "changing a rule that disarms",
      () => named("Early flight").set({ name: "Late flight", dirty: true }),
      saveRule,
    ],
    [
      "changing a rule so that it disarms",
      () => named("Good night").set({ actions: [disarm], dirty: true }),
      saveRule,
    ],
    ["adding a rule that disarms", () => addRule("Open up").set({ actions: [disarm] }), saveRule],
    // Until the hub has taken over the change, it runs the old rule, which disarms.
    [
      "changing a rule so that it arms instead of disarming",
      () => named("Early flight").set({ actions: [arm], dirty: true }),
      saveRule,
    ],
  ])("%s needs the PIN", async (_how, prepare, command) => {
    const rule = prepare();
    // Copied because the same rule object goes on being used. Cancelling the prompt has to leave
    // every attribute as it was, including edits that aren't saved.
    const before = structuredClone(rule.attributes);
    const first = command(rule);
    expect(isPrompted()).toBe(true);
    cancel();
    expect(await first).toBe(false);
    expect(asked()).toEqual([]);
    expect(rule.attributes).toEqual(before);

    const second = command(rule);
    enterPin();
    expect(await second).toBe(true);
    // Just the second attempt has reached the server, and with a single request.
    expect(asked()).toHaveLength(1);
  });

  test("switching on a rule that disarms needs the PIN, but pausing it doesn't", async () => {
    const rule = named("Early flight");
    rule.set({ activeChoice: false });
    expect(await saveRule(rule)).toBe(true);
    await poll();
    expect(statusOf(rule)).toBe(2);

    rule.set({ activeChoice: true });
    const switched = saveRule(rule);
    cancel();
    expect(await switched).toBe(false);
    // `askAndSend` clears the choice after a cancelled prompt, so the switch shows the paused
    // state again. The one request counted below is the earlier pause.
    expect(rule.get("activeChoice")).toBeUndefined();
    expect(asked()).toHaveLength(1);

    // Another phone has paused the rule, and the hub hasn't reported that yet. A refresh on this
    // phone would switch the rule on again.
    house().rule("Good night").Actions = [disarm];
    // The rule is pending, and this phone hasn't asked for any status. `refreshStatus` then falls
    // back to "active", which lets the rule disarm and so needs the PIN.
    house().rule("Good night").Status = 0;
    await poll();
    const refreshed = refreshStatus(named("Good night"));
    expect(isPrompted()).toBe(true);
    cancel();
    await refreshed;
    expect(statusOf(named("Good night"))).toBe(0);
    expect(asked()).toHaveLength(1);
  });

  test("a rule isn't run if the user switches to another hub instead of entering the PIN", async () => {
    const run = executeRule(named("Early flight"));
    hubsService.switchHub();
    // `executeRule` waits for the prompt's answer. Switching hubs has to settle that wait with a
    // no, or the call would stay open.
    expect(await run).toBe(false);
    expect(asked()).toEqual([]);
  });
});

test("a rule that switches devices at random can be run and stopped by hand", async () => {
  const rule = named("Nobody is away");
  expect(await executeRule(rule)).toBe(true);
  await poll();
  expect(rule.isRunning()).toBe(true);
  expect(await stopRule(rule)).toBe(true);
  await poll();
  expect(rule.isRunning()).toBe(false);
  // Read after the stop: it ends the run but doesn't reset what the run has already switched.
  const lights = house().device("Garden lights").attributes;
  expect(lights).toContainEqual({ name: "SWITCH_BINARY_Value", value: "255" });
  // This rule is paused, so the server refuses to run it, even by hand.
  expect(await executeRule(named("Leave home"))).toBe(false);
  expect(messages).toEqual([expect.stringContaining("currently disabled")]);
});

test.each(["America/New_York", "Pacific/Auckland", "Pacific/Honolulu"])(
  "the rule that starts next is found by the time at the house, even if the phone is in %s",
  (zone) => {
    takePhoneTo(zone);
    // The house is at UTC, so the expected times are the same in each of the phone's zones.
    panelSettings.set({ Value: { OffsetFromUtcInMinutes: 0 } as never });
    onTestFinished(() => void panelSettings.clear());
    const next = () => {
      const found = getNextRule(rules.models);
      // This locale writes dates like `2026-05-04 19:00:00`, but in the phone's zone. `start`
      // therefore has to be a date whose local hours show the time at the house.
      return `${found?.rule.get("name")} ${found?.start.toLocaleString("sv")}`;
    };
    // It is a Monday morning. "Evening light" runs on Mondays and Sundays.
    expect(next()).toBe("Evening light 2026-05-04 19:00:00");
    // Half an hour after the start of "Evening light", so the search moves on to midnight.
    vi.setSystemTime(new Date("2026-05-04T19:30:00Z"));
    expect(next()).toBe("Late visitor 2026-05-05 00:00:00");
    // A paused rule is passed over.
    named("Late visitor").set({ Status: 2 });
    expect(next()).toBe("Early flight 2026-05-05 04:30:00");
    // Only "Evening light" can still start. Its Monday run is over, so the next one is on Sunday,
    // 10 May.
    rules.remove([named("Early flight"), named("Nobody is away")]);
    expect(next()).toBe("Evening light 2026-05-10 19:00:00");
  },
);

test("a rule for 2:30 starts at 2:30, even if the change to summer time skipped 2:30 on its first day", () => {
  takePhoneTo("America/New_York");
  const [rule] = rules.models;
  // On 8 March 2026, clocks in New York went from 2:00 to 3:00. Turning `FromDate` into a moment
  // would shift the hour, and every later start with it.
  rule?.set({
    schedule: {
      TypeId: 3,
      FromDate: "2026-03-08T02:30:00.000",
      UntilDate: "2027-03-08T02:30:00.000",
      DaysOfWeek: 255,
      Duration: 0,
    },
  });
  // It is 4:00 in New York on 4 May, so that day's 2:30 has passed and the next start is on 5 May.
  expect(getNextRule(rule ? [rule] : [])?.start).toEqual(new Date("2026-05-05T02:30"));
});

test("a rule's name is refused if it is empty or differs from another rule's name only in capitals", () => {
  const own = named("Good night");
  // A name of spaces alone counts as empty.
  expect(rules.validateName("  ")).toBe("emptyName");
  expect(rules.validateName("GOOD night")).toBe("repeatedName");
  // The rule given as the second argument isn't compared with itself, so a user can change just
  // the capitals of its name.
  expect(rules.validateName("GOOD night", own)).toBeUndefined();
  expect(own.get("triggerArmMode")).toEqual({ TypeId: 5 } satisfies HouseTrigger);
});
