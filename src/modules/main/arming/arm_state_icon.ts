import { codes } from "@/codes";
import type { Alarm } from "@/codes/hub";
import type { IconName } from "@/common/icons";
import { getText } from "@/i18n/manager";
import type { PlainTextKey } from "@/i18n/text_types";
import { isArmed } from "@/services/arming/hub_command";
import type { SystemState } from "@/wire/hubs";

/** How the footer shows the state of the house: an icon, a shape with its colour, and a word. */
export interface ArmMark {
  icon: IconName;
  shape: "armed" | "disarmed" | "alarm";
  word: string;
}

const { alarms, armPartitions } = codes;

/** The icon and the text's key of each alarm. */
const alarmMarks: Partial<Record<number, [IconName, PlainTextKey]>> = {
  [alarms.AlarmOn]: ["icon-intrusion_alert", "intrusion"],
  [alarms.GlassBreakAlarm]: ["icon-intrusion_alert", "broken-glass"],
  [alarms.AlarmOnWithPanic]: ["icon-panic_sos_alert3", "panic"],
  [alarms.WaterLeakageAlarmOn]: ["icon-leakage_alert", "flood"],
  [alarms.FireAlarmOn]: ["icon-smoke_alert", "smoke"],
  [alarms.SafetyAlarm]: ["icon-safety", "safety"],
  [alarms.OtherAlarm]: ["icon-others_alert", "other"],
  [alarms.PlayingSirens]: ["icon-all_sirens_alert2", "play-sirens"],
} satisfies Record<Alarm, [IconName, PlainTextKey]>;

const armMarks: Partial<Record<number, [IconName, "away" | "day" | "night"]>> = {
  [armPartitions.Full]: ["icon-ic_armaway", "away"],
  [armPartitions.Day]: ["icon-ic_dayarm", "day"],
  [armPartitions.Night]: ["icon-ic_nightarm", "night"],
};

/**
 * The mark of the hub's system or of a repeater. An alarm comes first. The arm state of a lost hub
 * isn't shown, since it may have changed. Undefined where the state has no mark.
 */
export function findArmMark(system: Partial<SystemState>): ArmMark | undefined {
  const { AlarmState, ArmDelayedState, IsPanelOffline, Partition = -1 } = system;
  if (AlarmState) {
    const [icon, key] = alarmMarks[AlarmState] ?? [];
    if (!icon || !key) return undefined;
    return { icon, shape: "alarm", word: `${getText(["alarms", "ALERT"])}: ${getText(key)}` };
  }
  if (IsPanelOffline) return { icon: "offline", shape: "disarmed", word: getText("offline") };
  const armed = isArmed(system);
  if (armed === undefined) return undefined;
  if (!armed) {
    return { icon: "icon-ic_disarm", shape: "disarmed", word: getText("standby") };
  }
  const [icon, key] = armMarks[Partition] ?? [];
  if (!icon || !key) return undefined;
  // The hub names the mode at once, but guards the house only after the exit delay.
  return ArmDelayedState
    ? { icon, shape: "disarmed", word: getText("delayArmed") }
    : { icon, shape: "armed", word: getText(key) };
}
