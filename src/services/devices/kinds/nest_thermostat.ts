import { Device } from "@/services/devices/device";

/** A thermostat of the outside service. */
export class NestThermostat extends Device {
  override setSupervisionFaultAccordingToDeviceType(): void {
    this.set({ hasSupervisionFault: !this.get("IsOnline") });
  }

  override getTemperatureLevel(isCelsius = true): number | undefined {
    return this.get(isCelsius ? "AmbientTemperatureC" : "AmbientTemperatureF");
  }
}
