import { recognizedTypes, subdeviceTypes } from "@/codes/devices";
import { getAttributeValue, getSubTypeByGenericType, setAttributeValue } from "@/lib/zwave_util";
import { Device } from "@/services/devices/device";

/** A Z-Wave node or one channel of it. */
export class ZwaveDevice extends Device {
  override initialize(): void {
    super.initialize();
    this.setSubType();
    this.setDefaultZwaveControlValue();
  }

  setSubType(): void {
    const recognized = recognizedTypes.get(getAttributeValue(this, "RecognizedDeviceType") ?? "");
    this.set({
      subType: recognized ? subdeviceTypes[recognized] : getSubTypeByGenericType(this),
    });
  }

  /**
   * Adds a default for the value that the kind's commands send, since the device may not have
   * reported one yet.
   */
  setDefaultZwaveControlValue(): void {}

  protected addMissingValue(name: string, value: string): void {
    if (getAttributeValue(this, name) !== undefined) return;
    this.set({ attributes: [...(this.get("attributes") ?? []), { name, value }] });
  }

  /**
   * Removes the Z-Wave command class for several channels, so that the app treats the node as one
   * device.
   */
  clearMultiChannelSupportedClass(): void {
    const classes = getAttributeValue(this, "SUPPORTED_CLASS")?.split(",") ?? [];
    const others = classes.filter((name) => name !== "COMMAND_CLASS_MULTI_CHANNEL");
    setAttributeValue(this, "SUPPORTED_CLASS", others.join(","));
  }
}
