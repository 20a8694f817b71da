import type Backbone from "backbone";
import type { DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";

/**
 * The title of a device's screen: its name as it is by now, and not what is being typed. A poll may
 * have brought the device anew.
 */
export const nameOf = (device: Backbone.Model<Partial<DeviceFields>>) => () =>
  (devicesManager.getDeviceByPkId(device.get("PkId")) ?? device).get("Name");
