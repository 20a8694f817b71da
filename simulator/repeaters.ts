/*
 * Adds a repeater to a hub and plays its synchronization as a chain of timers. Each step is added
 * to a status in `hub.synchronization`, is marked as done after `hub.stepTime`, and then starts
 * the next one. The caller gets the repeater back while the chain is still running.
 */
import type { SynchronizationStatus } from "../src/wire/polling";
import { addRepeater } from "./devices";
import type { Hub } from "./hub";

/** What a new repeater takes over from its hub, one after the other. */
const steps = ["TimeZone", "Users", "Configurations", "Tags", "Finalization", "State"];

export function connectRepeater(hub: Hub) {
  const ids = hub.repeaters.map(({ serialNumber }) => Number(serialNumber));
  // One above the highest number in use, but at least 10,000,001.
  const panelId = Math.max(10_000_000, ...ids) + 1;
  const repeater = addRepeater(hub, "Extender", panelId);
  const status: SynchronizationStatus = { panelId, synchronizationSteps: [] };
  // A number can come up again once its repeater is removed, so an old status under it is dropped.
  const others = hub.synchronization.filter((each) => each.panelId !== panelId);
  hub.synchronization = [...others, status];
  takeStep(hub, status, steps);
  return repeater;
}

function takeStep(hub: Hub, status: SynchronizationStatus, [type, ...others]: string[]) {
  // An empty list leaves `type` undefined, which ends the chain.
  if (!type) return;
  const step = {
    synchronizationType: type,
    startSynchronizationTime: hub.clock.time(),
    endSynchronizationTime: null as string | null,
    lastErrorCode: 0,
    isSynchronized: false,
  };
  // The status holds this very object, so the timer below can complete it in place.
  status.synchronizationSteps.push(step);
  hub.after(`synchronization of ${status.panelId}`, hub.stepTime, () => {
    Object.assign(step, { endSynchronizationTime: hub.clock.time(), isSynchronized: true });
    takeStep(hub, status, others);
  });
}
