import { repeaterKinds, zwaveKinds } from "@/services/devices/kinds/kind_names";

/**
 * Returns a function that checks whether a kind is in the list. `names` are those of the code
 * tables.
 */
const isOneOf =
  (names: readonly string[]) =>
  (kind: string | undefined): boolean =>
    kind !== undefined && names.includes(kind);

export const isZwaveKind = isOneOf(zwaveKinds);
/** Whether a repeater can learn the device in place of the hub. */
export const isRepeaterKind = isOneOf(repeaterKinds);
