import { ZwaveDevice } from "./zwave_device";

/** A node that is used as one device: its channels never become devices. */
export class SingleZwaveDevice extends ZwaveDevice {
  override initialize(): void {
    super.initialize();
    this.clearMultiChannelSupportedClass();
  }
}
