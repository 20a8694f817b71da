import { codes } from "@/codes";
import type { IconName } from "@/common/icons";
import type { ArmFigure } from "@/common/templates";
import type { PlainTextKey } from "@/i18n/text_types";
import { isArmed, isInExitDelay, isOnGuard } from "@/services/arming/hub_command";
import type { RepeatersData, System } from "@/services/hub/panels_synchronization_service";
import type { Time } from "@/wire/reply";
import { findAlarmKind } from "./alarm_kinds";

export type HomeButton = "dayArm" | "awayArm" | "nightArm" | "disarm" | "call" | "dismiss";

export interface HomeFacts {
  /** Empty until a poll has returned the hub's state. */
  system: Partial<System>;
  repeaters: RepeatersData;
  /** Whether the exit delay is running after a tap on "Arm Away" in this app. */
  isCounting: boolean;
  /** One of `codes.frtState`. Undefined if the service plan has no fast response. */
  fastResponse: number | undefined;
}

/** Everything that the home screen shows about the house. */
export interface HomeState {
  figure: ArmFigure;
  icon?: IconName;
  word: PlainTextKey;
  /** The word describes something that is under way. */
  isUnderWay?: true;
  /** Which device raised the alarm and when, and whether the hub and all its repeaters are lost. */
  alarm?: {
    device: string | null | undefined;
    time: Time | null | undefined;
    isHubLost: boolean | undefined;
  };
  fastResponse?: "offered" | "requested";
  isHubLost?: true;
  /** The hub is online, but hasn't reported whether the house is armed. */
  isUnknown?: true;
  isCounting?: true;
  buttons: readonly HomeButton[];
}

const { alarms, armPartitions, frtState } = codes;

const toArm: readonly HomeButton[] = ["dayArm", "awayArm", "nightArm"];
const toDisarm: readonly HomeButton[] = ["disarm"];

const modes: Partial<Record<number, Pick<HomeState, "figure" | "word">>> = {
  [armPartitions.Full]: { figure: "away", word: "awayStatus" },
  [armPartitions.Day]: { figure: "day", word: "dayStatus" },
  [armPartitions.Night]: { figure: "night", word: "nightStatus" },
};

const unknownMode = {
  figure: "away",
  word: ["serviceMode", "toasts", "startServiceModeArmed"],
} as const;
const arming = { figure: "arming", word: "exitDelayPopupTitle", isUnderWay: true } as const;
const notTold = {
  figure: "offline",
  word: "loading",
  isUnknown: true,
  buttons: toDisarm,
} as const;
const hubLost = { figure: "offline", word: "panelOfflineNew", isHubLost: true } as const;

/** The one place that decides what the home screen shows and what can be done there. */
export function describeHome(facts: HomeFacts): HomeState {
  const { system, repeaters } = facts;
  if (system.AlarmState) return describeAlarm(facts);
  if (system.IsSystemOffline ?? true) return { ...hubLost, buttons: [] };
  if (!system.IsPanelOffline) return describeHub(facts);

  const isGuarded = hasArmedRepeater(repeaters);
  if (!isGuarded && isArmed(system) === false) return { ...hubLost, buttons: toArm };
  const word = isInExitDelay(system) && { word: arming.word, isUnderWay: arming.isUnderWay };
  const look = isGuarded && ({ figure: "away", icon: "offline" } as const);
  return { ...hubLost, ...word, ...look, buttons: toDisarm };
}

function describeAlarm({ system, fastResponse }: HomeFacts): HomeState {
  const { AlarmState, AlarmStateTime: time, DeviceName: device, IsSystemOffline } = system;
  const { word, icon } = findAlarmKind(AlarmState);
  const isSirens = AlarmState === alarms.PlayingSirens;
  const buttons: readonly HomeButton[] = isSirens ? ["dismiss"] : ["call", "disarm", "dismiss"];
  return {
    figure: "alarm",
    icon,
    word,
    alarm: { device, time, isHubLost: IsSystemOffline },
    ...(fastResponse === frtState.Alarm && { fastResponse: "offered" }),
    ...(fastResponse === frtState.Guard && { fastResponse: "requested" }),
    buttons: IsSystemOffline ? buttons.filter((button) => button === "call") : buttons,
  };
}

function describeHub({ system, isCounting }: HomeFacts): HomeState {
  const { PartialArm, Partition = -1, SystemArmType } = system;
  const armed = isArmed(system);
  if (armed === undefined) return notTold;
  // If the hub is disarmed but a repeater is still armed, the user has to be able to disarm it.
  const isAnyArmed = armed || isArmed({ ArmType: SystemArmType ?? undefined });
  const buttons = isAnyArmed ? toDisarm : toArm;
  if (PartialArm === 1 || (PartialArm && armed)) return { ...arming, buttons: toDisarm };
  if (PartialArm) {
    return { figure: "disarmed", word: "partiallyDisarm", isUnderWay: true, buttons: toArm };
  }
  if (!armed) return { figure: "disarmed", word: "standby", buttons };
  if (isInExitDelay(system)) {
    return isCounting ? { ...arming, isCounting, buttons: [] } : { ...arming, buttons };
  }
  return { ...(modes[Partition] ?? unknownMode), buttons };
}

function hasArmedRepeater(repeaters: RepeatersData): boolean {
  return Object.values(repeaters).some(isOnGuard);
}
