import { pick } from "underscore";
import { codes } from "@/codes";
import { getAttributeValue } from "@/lib/zwave_util";
import type { ZwaveDeviceParameters, ZwaveSettings } from "@/wire/devices";
import { ZwaveDevice } from "./zwave_device";

export type ZwaveSetting = keyof ZwaveSettings | "modifyDeviceParameters";

/** A device that the server knows by name and changes as a whole. */
export class ModifiableZwaveDevice extends ZwaveDevice {
  /** What a request to change it says: these settings, and whose they are. */
  getModifyDeviceParameters(settings: readonly ZwaveSetting[] = []): ZwaveDeviceParameters {
    return { ...this.writeSettings(settings), ...this.introduce() };
  }

  /** The server takes them as they stand in the record. */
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

  /** What a new one is given first, where it can't do without. */
  getDefaultSettings(): ZwaveDeviceParameters | undefined {
    return undefined;
  }
}
