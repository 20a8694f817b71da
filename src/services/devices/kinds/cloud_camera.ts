import { Device } from "@/services/devices/device";

/** A camera of the cloud camera service. */
export class CloudCamera extends Device {
  override setSupervisionFaultAccordingToDeviceType(): void {
    this.set({ hasSupervisionFault: !this.get("Available") });
  }
}
