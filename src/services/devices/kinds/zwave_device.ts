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

  /** For kinds with a value that commands send: it has to be there before the node reports it. */
  setDefaultZwaveControlValue(): void {}

  protected addMissingValue(name: string, value: string): void {
    if (getAttributeValue(this, name) !== undefined) return;
    this.set({ attributes: [...(this.get("attributes") ?? []), { name, value }] });
  }

  /** For nodes that are one device, whatever channels they have. */
  clearMultiChannelSupportedClass(): void {
    const classes = getAttributeValue(this, "SUPPORTED_CLASS")?.split(",") ?? [];
    const others = classes.filter((name) => name !== "COMMAND_CLASS_MULTI_CHANNEL");
    setAttributeValue(this, "SUPPORTED_CLASS", others.join(","));
  }
}
