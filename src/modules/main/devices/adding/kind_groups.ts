import { repeaterKinds, zwaveKinds } from "@/services/devices/kinds/kind_names";

/** Kinds by their names in the code tables. */
const isOneOf =
  (names: readonly string[]) =>
  (kind: string | undefined): boolean =>
    kind !== undefined && names.includes(kind);

export const isZwaveKind = isOneOf(zwaveKinds);
/** Whether a repeater can learn it in place of the hub. */
export const isRepeaterKind = isOneOf(repeaterKinds);
