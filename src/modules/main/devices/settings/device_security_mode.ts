/*
 * Offers the alarm behaviors of a sensor as three labeled rows with a note each. The current value
 * is read from the device's draft and a tapped one is written back to the draft, so nothing is
 * sent to the hub from here.
 */
import { codes } from "@/codes";
import type { Choice } from "@/common/forms/choice_screen";
import { texts } from "@/i18n/manager";
import { DeviceChoice } from "./device_choice";

const { EntryExit, Immediate, WalkThrough } = codes.deviceSecurityMode;

/** What a sensor does when it detects somebody in an armed house. */
export default class DeviceSecurityMode extends DeviceChoice<number> {
  override intro() {
    return texts.devicesSection.alarmBehaviorSubtitle;
  }

  override choices(): Choice<number>[] {
    const { devicesSection: words } = texts;
    return [
      { value: Immediate, label: words.Immediate, note: words.alarmBehaviorTrigger },
      { value: EntryExit, label: words.EntryExit, note: words.alarmBehaviorDelay },
      { value: WalkThrough, label: words.WalkThrough, note: words.alarmBehaviorWalkthrough },
    ];
  }

  override chosen(): number | undefined {
    // The draft may hold null, which becomes undefined to fit the return type.
    return this.draft.get("securityMode") ?? undefined;
  }

  override choose(securityMode: number): void {
    this.draft.change({ securityMode });
  }
}
