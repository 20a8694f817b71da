import { Device } from "@/services/devices/device";

/** A thermostat that the server reaches through its maker's cloud service. */
export class NestThermostat extends Device {
  override setSupervisionFaultAccordingToDeviceType(): void {
    this.set({ hasSupervisionFault: !this.get("IsOnline") });
  }

  override getTemperatureLevel(isCelsius = true): number | undefined {
    return this.get(isCelsius ? "AmbientTemperatureC" : "AmbientTemperatureF");
  }
}
