/*
 * Maps the code of an alarm to the icon, the words and the class name with which it is shown.
 * Lookups go through `findAlarmKind`, which falls back on one shared entry for codes without a
 * row; the known code `OtherAlarm` uses the same entry.
 */
import { codes } from "@/codes";
import type { Alarm } from "@/codes/hub";
import type { IconName } from "@/common/icons";
import type { PlainTextKey } from "@/i18n/text_types";

interface AlarmKind {
  icon: IconName;
  /** The alarm's name on the home screen. */
  word: PlainTextKey;
  /**
   * The popup may word an alarm differently: breaking glass is `detection` on the home screen but
   * `broken-glass` in the popup.
   */
  popupWord: PlainTextKey;
  className: string;
}

const { alarms } = codes;

const other: AlarmKind = {
  icon: "icon-others_alert",
  word: "other",
  popupWord: "other",
  className: "alert-other",
};

/**
 * The two types do different jobs. `Partial` makes a lookup possibly `undefined`, so the fallback
 * can't be forgotten, while `satisfies` at the end makes the compiler demand a row for every
 * `Alarm`.
 */
const kinds: Partial<Record<number, AlarmKind>> = {
  [alarms.AlarmOn]: {
    icon: "icon-intrusion_alert",
    word: "intrusion",
    popupWord: ["alarms", "DETECTION"],
    className: "alert-presence",
  },
  [alarms.AlarmOnWithPanic]: {
    icon: "icon-panic_sos_alert3",
    word: "panic_sos_alert",
    popupWord: "panic",
    className: "alert-panic",
  },
  [alarms.WaterLeakageAlarmOn]: {
    icon: "icon-leakage_alert",
    word: "flood",
    popupWord: "flood",
    className: "alert-flood",
  },
  [alarms.FireAlarmOn]: {
    icon: "icon-smoke_alert",
    word: "smoke",
    popupWord: ["alarms", "FIRE"],
    className: "alert-fire",
  },
  [alarms.SafetyAlarm]: {
    icon: "icon-safety",
    word: "safety",
    popupWord: "safety",
    className: "alert-safety",
  },
  [alarms.GlassBreakAlarm]: {
    icon: "icon-glass_broken",
    word: "detection",
    popupWord: "broken-glass",
    className: "alert-broken-glass",
  },
  [alarms.PlayingSirens]: {
    icon: "icon-all_sirens_alert2",
    word: "play-sirens",
    popupWord: "play-sirens",
    className: "alert-sirens",
  },
  [alarms.OtherAlarm]: other,
} satisfies Record<Alarm, AlarmKind>;

/** Returns how an alarm is shown. A kind that the app doesn't know is shown as "other". */
export const findAlarmKind = (alarmState = 0): AlarmKind => kinds[alarmState] ?? other;
