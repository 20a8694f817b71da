import { codes } from "@/codes";
import type { Choice } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { DeviceChoice } from "./device_choice";

const { Ethernet, GSM } = codes.mainChannel;

/**
 * The connection that a repeater uses to reach the server. No request sends the choice, and no link
 * leads here.
 */
export default class RepeaterMainChannel extends DeviceChoice<number> {
  override choices(): Choice<number>[] {
    const { ethernetChannel, gsmChannel } = texts.devicesSection;
    return [
      { value: Ethernet, label: ethernetChannel },
      { value: GSM, label: gsmChannel },
    ];
  }

  override chosen(): number | undefined {
    return this.draft.get("panelState")?.CommunicationLink;
  }

  override choose(CommunicationLink: number): void {
    const panelState = this.draft.get("panelState");
    if (panelState) this.draft.change({ panelState: { ...panelState, CommunicationLink } });
  }
}
