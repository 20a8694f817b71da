import type { ZwaveGlassBreakDetector } from "@/services/devices/kinds/zwave_glass_break_detector_device";
import { deviceRequestManager } from "./device_request_manager";

/** Tells a glass-break detector that the glass is whole again. */
export const resetDevice = (detector: ZwaveGlassBreakDetector) =>
  deviceRequestManager.modifyDeviceData(detector, {
    ...detector.getModifyDeviceParameters(),
    glassBreakBrokenState: false,
  });
