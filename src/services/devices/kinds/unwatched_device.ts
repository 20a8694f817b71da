import { Device } from "@/services/devices/device";

/** A device without a permanent connection to the hub: a key fob, a tag or an HD camera. */
export class UnwatchedDevice extends Device {
  override setSupervisionFaultAccordingToDeviceType(): void {
    this.set({ hasSupervisionFault: false });
  }
}
