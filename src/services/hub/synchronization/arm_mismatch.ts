import { codes } from "@/codes";
import type { PanelState, SystemState } from "@/wire/hubs";

const { Disarmed } = codes.armTypes;

type ArmState = Partial<Pick<SystemState, "ArmType" | "Partition">>;

/** What the user asked for last: the values of `PartialArm`. */
export const requestKinds = { none: 0, arm: 1, disarm: 2 } as const;
export type RequestKind = (typeof requestKinds)[keyof typeof requestKinds];

/** Disarmed units don't differ, whatever their partition was. */
export function differs(one: ArmState, other: ArmState): boolean {
  if (one.ArmType !== other.ArmType) return true;
  return one.ArmType !== Disarmed && one.Partition !== other.Partition;
}

/** The kind of the request that not every unit has followed, else 0. */
export function findPartialArm(
  kind: RequestKind,
  system: Partial<SystemState>,
  hub: Partial<PanelState>,
  onlineRepeaters: Partial<PanelState>[],
): RequestKind {
  const units = [hub, ...onlineRepeaters];
  const isPartial =
    kind === requestKinds.arm
      ? system.ArmDelayedState !== 1 && units.some((unit) => differs(unit, system))
      : units.some((unit) => unit.ArmType !== system.ArmType);
  return isPartial ? kind : requestKinds.none;
}

/** Whether the system has come to where the request was to lead it. */
export function isReached(kind: RequestKind, system: Partial<SystemState>): boolean {
  if (kind === requestKinds.disarm) return system.ArmType === Disarmed;
  return system.ArmType !== Disarmed && system.ArmDelayedState !== 1;
}
