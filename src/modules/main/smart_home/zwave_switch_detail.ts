/*
 * Shows a device's reported state and offers the opposite of what its wish shows.
 */
import { deviceFace } from "@/common/device_face";
import { texts } from "@/i18n/manager";
import { reportAction } from "@/services/phone/analytics";
import { ControlScreen, command, commands } from "./control_screen";
import { onOff } from "./device_controls";

/** Switches a device on and off. */
export default class SwitchControl extends ControlScreen<boolean> {
  override control = () => onOff;

  override content() {
    const { device, wish } = this;
    const isOn = onOff.report(device);
    // The offer follows the wish while the picture follows the device's report, so the two can
    // differ while a request is pending.
    const offer = wish.shown ? texts.turnOff : texts.turnOn;
    return [
      this.picture({
        title: this.nameIs,
        state: isOn ? texts.on : texts.off,
        picture: deviceFace(device).icon,
        isActive: isOn,
        awaited: this.awaited((isWanted) => (isWanted ? texts.turnOn : texts.turnOff)),
      }),
      commands(command(offer, { onTap: () => this.#toggle() })),
    ];
  }

  #toggle(): void {
    const { wish } = this;
    // If the screen has changed since the user last saw it, the tap may be meant for the old
    // offer, so it is dropped.
    if (wish.seen !== wish.shown) return;
    void wish.ask(!wish.shown);
    reportAction("smartHome_toggleSwitch");
  }
}
