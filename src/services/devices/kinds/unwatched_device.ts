import { Device } from "@/services/devices/device";

/** A device that the hub has no standing link to: key fobs, tags and HD cameras. */
export class UnwatchedDevice extends Device {
  override setSupervisionFaultAccordingToDeviceType(): void {
    this.set({ hasSupervisionFault: false });
  }
}
