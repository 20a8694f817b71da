import type { DeviceRecord } from "../src/wire/devices";
import { deviceTypes, refuse } from "./codes";
import { newZwave } from "./devices";
import type { Hub } from "./hub";
import { setAttributes } from "./zwave_nodes";

/** How long a controller waits for the button on a device. */
const patience = 180;

/** What a Z-Wave controller does with the device whose button is pressed next. */
export interface ZwaveProcess {
  kind: "exclusion" | "inclusion";
  controller: DeviceRecord;
  /** The node whose place the next one takes. */
  replaced?: DeviceRecord;
}

/** The controller tells how a process ended, also when it ended so before. */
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
  else follow(hub, 0);
  hub.zwaveProcess = { kind, controller, replaced };
  hub.after("z-wave", patience, () => stop(hub));
  return hub.accept();
}

export function stop(hub: Hub) {
  hub.cancel("z-wave");
  hub.zwaveProcess = undefined;
  hub.progress = { ...hub.progress, processPercentage: -1 };
}

/** Takes a node away with its endpoints. */
export function removeNode(hub: Hub, node: DeviceRecord) {
  hub.devices = hub.devices.filter((each) => each !== node && each.ParentDeviceId !== node.PkId);
}

/**
 * Somebody presses the button on a Z-Wave device: one that the hub knows, or a new one. Gives the
 * device that the hub will tell of, if any.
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
  take(hub, 1, () => {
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

/** From step to step, up to the end. */
function take(hub: Hub, step: number, finish: () => void) {
  hub.after("z-wave", hub.stepTime, () => {
    follow(hub, step);
    if (step < steps) return take(hub, step + 1, finish);
    finish();
    hub.after("z-wave", hub.stepTime, () => stop(hub));
  });
}

function follow(hub: Hub, processState: number) {
  const processPercentage = (100 / steps) * processState;
  hub.progress = { processPercentage, processType: 0, processState };
}

/** A plug fresh from its box. */
export function newPlug(hub: Hub) {
  return newZwave(hub, "SWITCH BINARY", 16, "BASIC SWITCH_BINARY", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
    SWITCH_BINARY_Value: "0",
    SECURITY_STATUS: "NoSecuredDevice",
  });
}
