import type { DeviceRecord } from "../src/wire/devices";
import { deviceTypes, refuse } from "./codes";
import { newZwave } from "./devices";
import type { Hub } from "./hub";
import { setAttributes } from "./zwave_nodes";

/** How many seconds a controller waits for somebody to press the button on a device. */
const patience = 180;

/** What a Z-Wave controller does with the device whose button is pressed next. */
export interface ZwaveProcess {
  kind: "exclusion" | "inclusion";
  controller: DeviceRecord;
  /** The failed node that the next one replaces. */
  replaced?: DeviceRecord;
}

/**
 * Reports how a process of the controller ended. The new `updateTime` makes polls return the result
 * even if it is the same as last time.
 */
export function report(hub: Hub, controller: DeviceRecord, results: Record<string, string>) {
  setAttributes(controller, results);
  controller.updateTime = hub.clock.time();
}

export function findController(hub: Hub, panelId: string | number) {
  return hub.findNumbered(panelId, deviceTypes.zwave, 0);
}

export function begin(
  hub: Hub,
  panelId: string | number,
  kind: ZwaveProcess["kind"],
  replaced?: DeviceRecord,
) {
  const controller = findController(hub, panelId);
  if (!controller) return refuse.NoRecordFound;
  if (hub.state.ArmType !== 3) return refuse.PanelArmed;
  if (kind === "exclusion") setAttributes(controller, { REMOVED_NON_EXISTING_DEVICE: "False" });
  else setProgress(hub, 0);
  hub.zwaveProcess = { kind, controller, replaced };
  hub.after("z-wave", patience, () => stop(hub));
  return hub.accept();
}

export function stop(hub: Hub) {
  hub.cancel("z-wave");
  hub.zwaveProcess = undefined;
  hub.progress = { ...hub.progress, processPercentage: -1 };
}

/** Removes a node and its endpoints. */
export function removeNode(hub: Hub, node: DeviceRecord) {
  hub.devices = hub.devices.filter((each) => each !== node && each.ParentDeviceId !== node.PkId);
}

/**
 * Presses the button on a Z-Wave device, which the controller then adds or removes. `isKnown` says
 * whether the hub already has the device.
 */
export function pressButton(hub: Hub, node: DeviceRecord, isKnown: boolean) {
  const { zwaveProcess } = hub;
  if (!zwaveProcess) throw new Error(`${hub.name} is not waiting for a Z-Wave device`);
  const { kind, controller, replaced } = zwaveProcess;
  hub.cancel("z-wave");
  hub.zwaveProcess = undefined;
  if (kind === "exclusion") {
    if (isKnown) removeNode(hub, node);
    else report(hub, controller, { REMOVED_NON_EXISTING_DEVICE: "True" });
    return;
  }
  runStep(hub, 1, () => {
    const device = replaced ?? node;
    if (replaced) device.hasSupervisionFault = false;
    device.addedOrResetTime = hub.clock.time();
    if (!isKnown && !replaced) {
      device.PanelId = controller.PanelId;
      hub.devices.push(device);
    }
  });
}

const steps = 5;

/** Goes through the steps of adding a device, then calls `finish`. */
function runStep(hub: Hub, step: number, finish: () => void) {
  hub.after("z-wave", hub.stepTime, () => {
    setProgress(hub, step);
    if (step < steps) return runStep(hub, step + 1, finish);
    finish();
    hub.after("z-wave", hub.stepTime, () => stop(hub));
  });
}

function setProgress(hub: Hub, processState: number) {
  const processPercentage = (100 / steps) * processState;
  hub.progress = { processPercentage, processType: 0, processState };
}

/** Returns a new plug that no hub knows yet. */
export function newPlug(hub: Hub) {
  return newZwave(hub, "SWITCH BINARY", 16, "BASIC SWITCH_BINARY", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
    SWITCH_BINARY_Value: "0",
    SECURITY_STATUS: "NoSecuredDevice",
  });
}
