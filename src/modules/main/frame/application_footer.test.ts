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

vi.mock("@/services/plan/limitation_popups", { spy: true });

const { alarms, armPartitions, armTypes } = codes;
const armed = { ArmType: 0, AlarmState: alarms.none };

test.each<[Partial<SystemState>, string | undefined, string?, string?]>([
  [{}, undefined],
  [{ ArmType: armTypes.none, Partition: armPartitions.Full }, undefined],
  [{ ...armed, Partition: armPartitions.Full }, "icon-ic_armaway", "armed", "Armed (Away)"],
  [{ ...armed, Partition: armPartitions.Day }, "icon-ic_dayarm", "armed", "Armed (Day)"],
  [{ ...armed, Partition: armPartitions.Night }, "icon-ic_nightarm", "armed", "Armed (Night)"],
  [{ ...armed, Partition: armPartitions.InArming }, undefined],
  [
    { ...armed, Partition: armPartitions.Full, ArmDelayedState: 1 },
    "icon-ic_armaway",
    "disarmed",
    "In Arming Process",
  ],
  [{ ArmType: armTypes.Disarmed }, "icon-ic_disarm", "disarmed", "Disarmed"],
  [{ AlarmState: alarms.AlarmOn }, "icon-intrusion_alert", "alarm", "Alert: Intrusion"],
  [{ AlarmState: alarms.GlassBreakAlarm }, "icon-intrusion_alert", "alarm"],
  [{ AlarmState: alarms.AlarmOnWithPanic }, "icon-panic_sos_alert3", "alarm"],
  [{ AlarmState: alarms.WaterLeakageAlarmOn }, "icon-leakage_alert", "alarm"],
  [{ ...armed, Partition: 2, AlarmState: alarms.FireAlarmOn }, "icon-smoke_alert", "alarm"],
  [{ AlarmState: alarms.SafetyAlarm }, "icon-safety", "alarm"],
  [{ AlarmState: alarms.OtherAlarm }, "icon-others_alert", "alarm"],
  [{ AlarmState: alarms.PlayingSirens }, "icon-all_sirens_alert2", "alarm", "Alert: All sirens"],
  [{ ArmType: armTypes.Disarmed, AlarmState: 99 }, undefined],
  [
    { ...armed, Partition: armPartitions.Full, IsPanelOffline: true },
    "offline",
    "disarmed",
    "Offline",
  ],
  [{ AlarmState: alarms.AlarmOn, IsPanelOffline: true }, "icon-intrusion_alert", "alarm"],
])("%j is shown by %s", (system, icon, shape, word) => {
  const mark = findArmMark(system);
  expect(mark?.icon).toBe(icon);
  expect(mark?.shape).toBe(shape);
  if (word) expect(mark?.word).toBe(word);
});

let footer: ApplicationFooter;
beforeEach(() => {
  vi.useFakeTimers();
  updateAgent.agentModel.set({ firstPolling: true });
  footer = new ApplicationFooter().render();
});
afterEach(() => {
  footer.remove();
  panelsSynchronizationService.clear();
  panelServicePackage.clear();
  navigationState.removeNavigationBlock("screen");
  location.hash = "";
});

const items = () =>
  Array.from(footer.el.querySelectorAll("a, button"), (el) => el.textContent?.trim());

function show(section: string): unknown[] {
  footer.activateSection(section);
  vi.runAllTimers();
  return items();
}

function tap(label: string): void {
  const found = Array.from(footer.el.querySelectorAll<HTMLElement>("a, button"));
  found.find((el) => el.textContent?.trim().startsWith(label))?.click();
}

test("leads to the favorites from the dashboard, from elsewhere back, and tells the state there", () => {
  panelsSynchronizationService.set({ ArmType: armTypes.Disarmed });
  expect(show("dashboard")).toEqual(["Smart Home", "Favorites", "Video"]);
  expect(show("controls")).toEqual(["Smart Home", "Main Disarmed", "Video"]);
  panelsSynchronizationService.set({ ArmType: 0, Partition: armPartitions.Night });
  vi.runAllTimers();
  expect(items()[1]).toBe("Main Armed (Night)");
  // The app was in the background, so it isn't known whether the house is still armed.
  updateAgent.stopPolling();
  vi.runAllTimers();
  expect(items()[1]).toBe("Main");
  expect(show("favorites")).toEqual(["Close"]);
});

test("asks whether the user may go", () => {
  show("users");
  navigationState.blockNavigation({ key: "screen" });
  tap("Smart Home");
  expect(location.hash).toBe("");
  navigationState.removeNavigationBlock("screen");
  tap("Smart Home");
  expect(location.hash).toBe("#zwaves");
});

test.each([
  [{ ComfortVideo: "", SecurityVideo: "" }, "", 1],
  [{ ComfortVideo: "" }, "#videos", 0],
])("a plan that restricts %j leads to %j", (userRestrictedActions, hash, messages) => {
  const told = vi.mocked(displayFeaturesLimitationsMessage).mockClear();
  panelServicePackage.set({ userRestrictedActions });
  show("users");
  navigationState.blockNavigation({ key: "screen" });
  tap("Video");
  expect(location.hash).toBe("");
  // The user is still on the screen, so the guard has to ask again at the next attempt to leave.
  expect(navigationState.guard).toBeDefined();
  expect(told).toHaveBeenCalledTimes(messages);
  navigationState.removeNavigationBlock("screen");
  tap("Video");
  expect(location.hash).toBe(hash);
});

test("offers to call the exit delay off, and is back wherever the user is then", () => {
  const disarm = vi.spyOn(armingService, "disarm").mockReturnValue();
  const countDown = (topic: "fadeoutDelayArming" | "fadeinDelayArming", hash: string) => {
    location.hash = hash;
    PubSubService.publish(topic);
    vi.runAllTimers();
    return items();
  };
  show("dashboard");
  expect(countDown("fadeoutDelayArming", "#dashboard")).toEqual(["Cancel"]);
  tap("Cancel");
  expect(disarm).toHaveBeenCalledOnce();
  expect(items()).toEqual(["Cancel"]);
  // Until the hub reports, the button shows that the house is being disarmed, and can be tapped
  // again.
  vi.spyOn(armingService, "isDisarming").mockReturnValue(true);
  armingService.trigger("change");
  vi.runAllTimers();
  expect(footer.find("button")?.getAttribute("aria-busy")).toBe("true");
  tap("Cancel");
  expect(disarm).toHaveBeenCalledTimes(2);
  expect(countDown("fadeinDelayArming", "#users")).toHaveLength(3);
  expect(countDown("fadeoutDelayArming", "#dashboard")).toEqual(["Cancel"]);
  expect(show("users")).toHaveLength(3);
});
