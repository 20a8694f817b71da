import type Backbone from "backbone";
import type { DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";

/**
 * The title of a device's screen: the saved name, and not what the user is typing. It is read from
 * the present model, since a poll may have replaced the old one.
 */
export const nameOf = (device: Backbone.Model<Partial<DeviceFields>>) => () =>
  (devicesManager.getDeviceByPkId(device.get("PkId")) ?? device).get("Name");
