import { codes } from "@/codes";
import type { PanelState, SystemState } from "@/wire/hubs";

const { Disarmed } = codes.armTypes;

type ArmState = Partial<Pick<SystemState, "ArmType" | "Partition">>;

/** The kind of the user's last request. `PartialArm` has one of these values. */
export const requestKinds = { none: 0, arm: 1, disarm: 2 } as const;
export type RequestKind = (typeof requestKinds)[keyof typeof requestKinds];

/**
 * Whether two units are in different arm states. If both are disarmed, their partitions don't
 * matter.
 */
export function differs(one: ArmState, other: ArmState): boolean {
  if (one.ArmType !== other.ArmType) return true;
  return one.ArmType !== Disarmed && one.Partition !== other.Partition;
}

/** Returns the kind of the request if some unit hasn't followed it, otherwise 0. */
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

/** Whether the system has reached the requested state. */
export function isReached(kind: RequestKind, system: Partial<SystemState>): boolean {
  if (kind === requestKinds.disarm) return system.ArmType === Disarmed;
  return system.ArmType !== Disarmed && system.ArmDelayedState !== 1;
}
