import { type DeviceLike, getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";

// What part a hub's own controller plays in its Z-Wave network. Other devices play none.

const isTrue = (device: DeviceLike | undefined, name: string) =>
  device !== undefined &&
  isMainZWaveController(device) &&
  getAttributeValue(device, name) === "True";

const hasServer = (device: DeviceLike | undefined) =>
  isTrue(device, "CONTROLLER_NODE_ID_SERVER_PRESENT");

export const isControllerPrimary = (device: DeviceLike | undefined) =>
  isTrue(device, "CONTROLLER_IS_REAL_PRIMARY");

export const isControllerSecondary = (device: DeviceLike | undefined) =>
  isTrue(device, "CONTROLLER_IS_SECONDARY") && !hasServer(device);

/** Secondary, but it may take in devices. */
export const isControllerSecondaryInclusion = (device: DeviceLike | undefined) =>
  !isControllerPrimary(device) && hasServer(device);

/** Whether it may take in devices and let them go. */
export const showAddRemove = (device: DeviceLike | undefined) =>
  isControllerPrimary(device) || hasServer(device);
