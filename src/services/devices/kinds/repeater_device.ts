import { codes } from "@/codes";
import { Device } from "@/services/devices/device";
import { extendAdditionalData } from "@/services/devices/device_update_additional_data";

const { noBattery, critical, low } = codes.panelBatteryLevelCodes;

/**
 * The app writes these notes by itself, so no refusal is reported. It would also cause a full poll,
 * which would write the note again.
 */
const quietly = { doNotThrowError: true };

/** A smart repeater: a small hub with devices of its own. */
export class RepeaterDevice extends Device {
  override initialize(): void {
    super.initialize();
    this.resetRsuStatus();
  }

  override setSupervisionFaultAccordingToDeviceType(): void {
    const state = this.get("panelState");
    if (state) this.set({ hasSupervisionFault: state.IsPanelOffline });
  }

  /**
   * Always false, since a repeater's battery level is in its `panelState`. `hasErrors` checks that.
   */
  override hasLowBattery(): boolean {
    return false;
  }

  override hasErrors(): boolean {
    return super.hasErrors() || this.#hasBatteryTrouble();
  }

  #hasBatteryTrouble(): boolean {
    const { PanelBatteryLevel, IsMainPowerConnected } = this.get("panelState") ?? {};
    const isLow = PanelBatteryLevel === low || PanelBatteryLevel === critical;
    return PanelBatteryLevel === noBattery || (isLow && IsMainPowerConnected === false);
  }

  override doSideWork(_isNew: boolean, devices: Device[]): void {
    if (this.getDeviceAdditionalData().dashboardPosition !== undefined) return;
    this.setDashboardPosition(devices.filter((device) => device instanceof RepeaterDevice));
  }

  resetRsuStatus(): void {
    this.set({ inRSU: this.getDeviceAdditionalData().inRSU });
  }

  setRsuStatus(inRSU: boolean): void {
    this.set({ inRSU });
    extendAdditionalData(this, { inRSU }, quietly);
  }

  /**
   * Places the repeater on the left (0) or right (1) of the home screen: on the side that the last
   * of the other repeaters doesn't have.
   */
  setDashboardPosition(repeaters: RepeaterDevice[]): void {
    const other = repeaters.findLast((repeater) => repeater.id !== this.id);
    const taken = other?.getDeviceAdditionalData().dashboardPosition ?? 0;
    extendAdditionalData(this, { dashboardPosition: other ? (taken + 1) % 2 : 0 }, quietly);
  }
}
