import type { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import { deviceRequestManager } from "./device_request_manager";

/** Tells a glass-break detector that the glass is whole again. */
export const resetDevice = (detector: ModifiableZwaveDevice) =>
  deviceRequestManager.modifyDeviceData(detector, {
    ...detector.getModifyDeviceParameters(),
    glassBreakBrokenState: false,
  });
