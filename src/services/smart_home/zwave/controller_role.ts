import { type DeviceLike, getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";

// The role of the hub's own controller in its Z-Wave network. For other devices all of these are
// false.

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

/** Whether the controller is secondary, but may add devices. */
export const isControllerSecondaryInclusion = (device: DeviceLike | undefined) =>
  !isControllerPrimary(device) && hasServer(device);

/** Whether the controller may add and remove devices. */
export const showAddRemove = (device: DeviceLike | undefined) =>
  isControllerPrimary(device) || hasServer(device);
