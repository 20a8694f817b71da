import { codes } from "@/codes";
import { getAttributeValue } from "@/lib/zwave_util";
import type { ZwaveDeviceParameters } from "@/wire/devices";
import { ZwaveDevice } from "./zwave_device";

/** A device that the server knows by name and changes as a whole. */
export class ModifiableZwaveDevice extends ZwaveDevice {
  /** What a request to change it says. */
  getModifyDeviceParameters(): ZwaveDeviceParameters {
    return {
      deviceType: codes.modifyDeviceTypes.deviceTypeZwave,
      zwaveDeviceType: getAttributeValue(this, "RecognizedDeviceType") ?? "",
      deviceName: this.get("Name") ?? "",
    };
  }
}
