import { pick } from "underscore";
import { codes } from "@/codes";
import { getAttributeValue } from "@/lib/zwave_util";
import type { ZwaveDeviceParameters, ZwaveSettings } from "@/wire/devices";
import { ZwaveDevice } from "./zwave_device";

export type ZwaveSetting = keyof ZwaveSettings | "modifyDeviceParameters";

/**
 * A Z-Wave device that the server recognises by its type, and whose settings one request saves
 * together.
 */
export class ModifiableZwaveDevice extends ZwaveDevice {
  /**
   * Returns the parameters of a request that changes the device: these settings, and its type and
   * name.
   */
  getModifyDeviceParameters(settings: readonly ZwaveSetting[] = []): ZwaveDeviceParameters {
    return { ...this.writeSettings(settings), ...this.introduce() };
  }

  /** Returns the settings as the request sends them. By default that is how the record has them. */
  protected writeSettings(settings: readonly ZwaveSetting[]) {
    return pick(this.attributes, ...settings);
  }

  protected introduce(): ZwaveDeviceParameters {
    return {
      deviceType: codes.modifyDeviceTypes.deviceTypeZwave,
      zwaveDeviceType: getAttributeValue(this, "RecognizedDeviceType") ?? "",
      deviceName: this.get("Name") ?? "",
    };
  }

  /** Returns the settings that a newly added device has to get first, if its kind needs any. */
  getDefaultSettings(): ZwaveDeviceParameters | undefined {
    return undefined;
  }
}
