/*
 * Arms and disarms a hub, decides whether a device sets off the alarm, and passes the arm state on
 * to repeaters. The functions share `hub.state`, where ArmType 0 means armed and 3 disarmed, and
 * ArmDelayedState is 1 while the exit delay runs. Delays are timers on the hub known by name, so
 * that disarming can cancel an arming or an alarm that is still pending.
 */
import type { DeviceRecord } from "../src/wire/devices";
import { filmAlarm } from "./cameras";
import type { Account } from "./cloud";
import { type AlarmKind, alarms, refuse, securityTypes } from "./codes";
import type { Hub } from "./hub";

const away = 0;
const day = 1;
const entryExit = 16;
const entryDelay = 30;
const repeaterDelay = 2;

const armEvents: Record<number, number> = { 0: 39, 1: 56, 2: 57 };

/**
 * Devices of other types guard nothing. Partition 0 takes in the rest regardless of their own
 * flags; 1 looks at dayPartition and other values at nightPartition.
 */
function guards(device: DeviceRecord, partition: number) {
  if (!securityTypes.includes(device.Type)) return false;
  return partition === away || (partition === day ? device.dayPartition : device.nightPartition);
}

function exitDelay(hub: Hub) {
  const isPossible = hub.capabilities.some((item) => item.type === 4 && item.value);
  return isPossible && hub.configuration(0) === true ? Number(hub.configuration(1)) : 0;
}

export function arm(hub: Hub, partition: number, isForced: boolean, by?: Account) {
  if (hub.state.ArmDelayedState) return refuse.PanelInCountDownProgress;
  const guarding = hub.devices.filter((device) => guards(device, partition));
  if (!guarding.length) return refuse.ArmFailedNoDevicesToArm;
  // When forced, faulty devices don't stop the arming, but ArmForcedState records that there were
  // some.
  const faulty = guarding.filter((d) => d.isOpen || d.isTampered || d.hasSupervisionFault);
  if (faulty.length && !isForced) return refuseFor(faulty);

  const delay = partition === away ? exitDelay(hub) : 0;
  // The state changes before the delay ends, so a poll shows the countdown; `finish` later clears
  // ArmDelayedState and notes the event.
  Object.assign(hub.state, {
    ArmType: 0,
    Partition: partition,
    ArmDelayedState: delay ? 1 : 0,
    ArmForcedState: faulty.length ? 1 : 0,
  });
  tellRepeaters(hub);
  const finish = () => {
    hub.state.ArmDelayedState = 0;
    hub.note(armEvents[partition] ?? 39, { user: by, data: { PanelHierarchyType: 0, Name: "" } });
    tellRepeaters(hub);
  };
  if (delay) hub.after("exit delay", delay, finish);
  else finish();
  return hub.accept();
}

function refuseFor(faulty: DeviceRecord[]) {
  // An open device outranks a tampered one, and that a lost supervision: with one open and one
  // tampered, the code is ArmFailedOpenZone and FaultDevices lists both.
  const code = faulty.some((device) => device.isOpen)
    ? refuse.ArmFailedOpenZone
    : faulty.some((device) => device.isTampered)
      ? refuse.ArmFailedDeviceTamper
      : refuse.DeviceHasSupervisionFault;
  return {
    Response: code,
    FaultDevices: faulty.map((device) => ({
      Label: device.Name,
      IsTamper: Boolean(device.isTampered),
      IsOpen: Boolean(device.isOpen),
      IsSupervisionLost: Boolean(device.hasSupervisionFault),
    })),
  };
}

export function disarm(hub: Hub, by?: Account) {
  // Without these, a pending timer would still finish the arming or raise the alarm after the
  // house was disarmed.
  hub.cancel("exit delay");
  hub.cancel("entry delay");
  Object.assign(hub.state, { ArmType: 3, Partition: 0, ArmDelayedState: 0, ArmForcedState: 0 });
  endAlarm(hub);
  hub.note(40, { user: by, data: { PanelHierarchyType: 0, Name: "" } });
  tellRepeaters(hub);
  return hub.accept();
}

export function raiseAlarm(hub: Hub, kind: AlarmKind, device?: DeviceRecord) {
  const { state, event } = alarms[kind];
  Object.assign(hub.state, {
    AlarmState: state,
    AlarmStateTime: hub.localTime(),
    DeviceName: device?.Name ?? null,
    FrtState: kind === "intrusion" ? 1 : 0,
  });
  hub.note(event, { device });
  filmAlarm(hub);
}

export function endAlarm(hub: Hub) {
  Object.assign(hub.state, { AlarmState: 0, AlarmStateTime: null, DeviceName: null, FrtState: 0 });
}

/**
 * Sets off the alarm if the device guards the armed house. An entry/exit device first leaves time
 * to disarm. Returns whether the device guards the house.
 */
export function trip(hub: Hub, device: DeviceRecord) {
  const { ArmType, ArmDelayedState, Partition } = hub.state;
  // During the exit delay nothing trips, so people can leave through a guarded door.
  if (ArmType === 3 || ArmDelayedState || !guards(device, Partition)) return false;
  const raise = () => raiseAlarm(hub, "intrusion", device);
  if (device.securityMode === entryExit) hub.after("entry delay", entryDelay, raise);
  else raise();
  return true;
}

/**
 * Copies the hub's arm state to its repeaters a moment later. Those that are offline don't get it.
 */
export function tellRepeaters(hub: Hub) {
  hub.after("repeaters", repeaterDelay, () => {
    // Read when the timer fires, not when it is set, so repeaters get the state as it is by then.
    const { ArmType, Partition, ArmDelayedState, ArmForcedState } = hub.state;
    for (const { panelState } of hub.repeaters) {
      if (!panelState || panelState.IsPanelOffline) continue;
      Object.assign(panelState, { ArmType, Partition, ArmDelayedState, ArmForcedState });
    }
  });
}
