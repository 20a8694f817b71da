/*
 * Checks first, in a table, how the state of a hub becomes the icon, shape and word of the arm
 * mark, then how the footer shows its tabs, respects a blocked navigation and behaves during the
 * exit delay. The footer tests change shared services or publish topics, run the fake timers so
 * that the postponed render takes place, and then read the labels from the DOM or the address from
 * `location.hash`.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { findArmMark } from "@/modules/main/arming/arm_state_icon";
import { armingService } from "@/services/arming/arming_service";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { updateAgent } from "@/services/polling/update_agent";
import type { SystemState } from "@/wire/hubs";
import { ApplicationFooter } from "./application_footer";

// With `spy`, the real function still runs, but its calls are recorded and can be counted.
vi.mock("@/services/plan/limitation_popups", { spy: true });

const { alarms, armPartitions, armTypes } = codes;
const { Full, Day, Night, InArming } = armPartitions;
/**
 * An armed house without an alarm; the rows add the partition. Since it is spread first, a row can
 * replace a value, as the smoke alarm does with `AlarmState`.
 */
const armed = { ArmType: 0, AlarmState: alarms.none };

// A row holds the title, the hub's state, and the expected icon, shape and word. An undefined icon
// means that no mark is expected.
test.each<[string, Partial<SystemState>, string | undefined, string?, string?]>([
  ["no arm state for a hub that hasn't reported anything", {}, undefined],
  [
    'no arm state for a hub that reports the arm state "none"',
    { ArmType: armTypes.none, Partition: Full },
    undefined,
  ],
  [
    '"Armed (Away)" for a house armed away',
    { ...armed, Partition: Full },
    "icon-ic_armaway",
    "armed",
    "Armed (Away)",
  ],
  [
    '"Armed (Day)" for a house armed by day',
    { ...armed, Partition: Day },
    "icon-ic_dayarm",
    "armed",
    "Armed (Day)",
  ],
  [
    '"Armed (Night)" for a house armed by night',
    { ...armed, Partition: Night },
    "icon-ic_nightarm",
    "armed",
    "Armed (Night)",
  ],
  [
    "no arm state during an exit delay whose mode isn't known yet",
    { ...armed, Partition: InArming },
    undefined,
  ],
  [
    '"In Arming Process" during an exit delay',
    { ...armed, Partition: Full, ArmDelayedState: 1 },
    "icon-ic_armaway",
    "disarmed",
    "In Arming Process",
  ],
  [
    '"Disarmed" for a disarmed house',
    { ArmType: armTypes.Disarmed },
    "icon-ic_disarm",
    "disarmed",
    "Disarmed",
  ],
  [
    '"Alert: Intrusion" during an intrusion',
    { AlarmState: alarms.AlarmOn },
    "icon-intrusion_alert",
    "alarm",
    "Alert: Intrusion",
  ],
  [
    "the icon of an intrusion when glass is broken",
    { AlarmState: alarms.GlassBreakAlarm },
    "icon-intrusion_alert",
    "alarm",
  ],
  [
    "the icon of a panic alarm during that alarm",
    { AlarmState: alarms.AlarmOnWithPanic },
    "icon-panic_sos_alert3",
    "alarm",
  ],
  [
    "the icon of a leak during a flood",
    { AlarmState: alarms.WaterLeakageAlarmOn },
    "icon-leakage_alert",
    "alarm",
  ],
  [
    "the icon of smoke during a smoke alarm in an armed house",
    { ...armed, Partition: Night, AlarmState: alarms.FireAlarmOn },
    "icon-smoke_alert",
    "alarm",
  ],
  [
    "the icon of a safety alarm during that alarm",
    { AlarmState: alarms.SafetyAlarm },
    "icon-safety",
    "alarm",
  ],
  [
    'the icon of other alarms during an alarm of the kind "other"',
    { AlarmState: alarms.OtherAlarm },
    "icon-others_alert",
    "alarm",
  ],
  [
    '"Alert: All sirens" for sirens without an alarm',
    { AlarmState: alarms.PlayingSirens },
    "icon-all_sirens_alert2",
    "alarm",
    "Alert: All sirens",
  ],
  [
    "no arm state during an unknown alarm",
    { ArmType: armTypes.Disarmed, AlarmState: 99 },
    undefined,
  ],
  [
    '"Offline" for an offline hub',
    { ...armed, Partition: Full, IsPanelOffline: true },
    "offline",
    "disarmed",
    "Offline",
  ],
  [
    "the icon of an intrusion even if the hub is offline",
    { AlarmState: alarms.AlarmOn, IsPanelOffline: true },
    "icon-intrusion_alert",
    "alarm",
  ],
])("the footer shows %s", (_shown, system, icon, shape, word) => {
  // If there is no mark, icon and shape are both undefined, which matches the values such a row
  // leaves out.
  const mark = findArmMark(system);
  expect(mark?.icon).toBe(icon);
  expect(mark?.shape).toBe(shape);
  // Rows without a word check only the icon and the shape.
  if (word) expect(mark?.word).toBe(word);
});

let footer: ApplicationFooter;
beforeEach(() => {
  vi.useFakeTimers();
  // Until the first poll has arrived, the footer ignores the stored arm state and its middle tab
  // would read just "Main".
  updateAgent.agentModel.set({ firstPolling: true });
  footer = new ApplicationFooter().render();
});
// The services outlive a test, so what one test stored or blocked would otherwise show up in the
// next. The footer goes first and no longer reacts to the clearing.
afterEach(() => {
  footer.remove();
  panelsSynchronizationService.clear();
  panelServicePackage.clear();
  navigationState.removeNavigationBlock("screen");
  location.hash = "";
});

/**
 * The labels in the order of the DOM, so with three tabs, index 1 is the middle one.
 */
const items = () =>
  Array.from(footer.el.querySelectorAll("a, button"), (el) => el.textContent?.trim());

function show(section: string): unknown[] {
  footer.activateSection(section);
  // The footer renders with a delay. Without this, `items` would read the tabs of the section
  // before.
  vi.runAllTimers();
  return items();
}

/**
 * Compares only the beginning, so "Main" would also find "Main Disarmed". If nothing fits, nothing
 * is clicked and no error is thrown.
 */
function tap(label: string): void {
  const found = Array.from(footer.el.querySelectorAll<HTMLElement>("a, button"));
  found.find((el) => el.textContent?.trim().startsWith(label))?.click();
}

test("the footer leads from the home screen to the favorites, and from other screens to the home screen", () => {
  panelsSynchronizationService.set({ ArmType: armTypes.Disarmed });
  expect(show("dashboard")).toEqual(["Smart Home", "Favorites", "Video"]);
  expect(show("controls")).toEqual(["Smart Home", "Main Disarmed", "Video"]);
  panelsSynchronizationService.set({ ArmType: 0, Partition: Night });
  vi.runAllTimers();
  expect(items()[1]).toBe("Main Armed (Night)");
  // The app was in the background, so it isn't known whether the house is still armed.
  updateAgent.stopPolling();
  vi.runAllTimers();
  expect(items()[1]).toBe("Main");
  expect(show("favorites")).toEqual(["Close"]);
});

test("a tap on the footer doesn't leave a screen with unsaved edits", () => {
  show("users");
  // While this block exists, the tap must leave the address as it is. After its removal, the same
  // tap leads to `#zwaves`.
  navigationState.blockNavigation({ key: "screen" });
  tap("Smart Home");
  expect(location.hash).toBe("");
  navigationState.removeNavigationBlock("screen");
  tap("Smart Home");
  expect(location.hash).toBe("#zwaves");
});

// With both kinds of video restricted, one message and no change of address are expected. With one
// kind restricted, there is no message and the second tap leads to `#videos`.
test.each([
  ["opens a message if the plan allows no videos", { ComfortVideo: "", SecurityVideo: "" }, "", 1],
  [
    "leads to the videos if the plan allows only one kind of video",
    { ComfortVideo: "" },
    "#videos",
    0,
  ],
])('"Video" %s', (_what, userRestrictedActions, hash, messages) => {
  // The spy is shared by both rows, so the calls of the previous row must be forgotten before
  // counting.
  const told = vi.mocked(displayFeaturesLimitationsMessage).mockClear();
  panelServicePackage.set({ userRestrictedActions });
  show("users");
  navigationState.blockNavigation({ key: "screen" });
  tap("Video");
  expect(location.hash).toBe("");
  // The user is still on the screen, so the guard has to ask again at the next attempt to leave.
  expect(navigationState.guard).toBeDefined();
  // Counted while the block is still there: the footer checks the plan before it asks for
  // permission to leave, so the message appears even with unsaved edits.
  expect(told).toHaveBeenCalledTimes(messages);
  navigationState.removeNavigationBlock("screen");
  tap("Video");
  expect(location.hash).toBe(hash);
});

test('on the home screen, the footer has only "Cancel" during the exit delay', () => {
  const disarm = vi.spyOn(armingService, "disarm").mockReturnValue();
  const countDown = (topic: "fadeoutDelayArming" | "fadeinDelayArming", hash: string) => {
    // The address has to be set before publishing, since the footer reads it on
    // `fadeoutDelayArming` to find out whether the home screen is open.
    location.hash = hash;
    PubSubService.publish(topic);
    vi.runAllTimers();
    return items();
  };
  show("dashboard");
  expect(countDown("fadeoutDelayArming", "#dashboard")).toEqual(["Cancel"]);
  tap("Cancel");
  expect(disarm).toHaveBeenCalledOnce();
  // The tap alone doesn't end the countdown; that takes `fadeinDelayArming` or another section.
  expect(items()).toEqual(["Cancel"]);
  // Until the hub reports, the button shows that the house is being disarmed, and can be tapped
  // again.
  vi.spyOn(armingService, "isDisarming").mockReturnValue(true);
  // The mocked `isDisarming` announces nothing itself, so the event that makes the footer render
  // is triggered by hand.
  armingService.trigger("change");
  vi.runAllTimers();
  expect(footer.find("button")?.getAttribute("aria-busy")).toBe("true");
  tap("Cancel");
  expect(disarm).toHaveBeenCalledTimes(2);
  // The end of the countdown applies at any address, so the three tabs are back.
  expect(countDown("fadeinDelayArming", "#users")).toHaveLength(3);
  expect(countDown("fadeoutDelayArming", "#dashboard")).toEqual(["Cancel"]);
  // Here no topic is published: activating a section other than the dashboard ends the countdown
  // by itself.
  expect(show("users")).toHaveLength(3);
});
