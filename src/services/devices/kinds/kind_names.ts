import { type DeviceKind, deviceKinds, type KindName, nodeKinds } from ".";

const names = Object.keys(deviceKinds) as KindName[];
const having = (mark: "isInstalled" | "isForRepeater") =>
  names.filter((name) => (deviceKinds[name] as Partial<DeviceKind>)[mark]);

/** Z-Wave kinds that can be added. */
export const zwaveKinds = (Object.keys(nodeKinds) as (keyof typeof nodeKinds)[]).filter(
  (name) => nodeKinds[name].canBeAdded,
);

/** Kinds that an installer may add or test. */
export const installerKinds = having("isInstalled");

/** Kinds that can be added to a repeater. */
export const repeaterKinds = having("isForRepeater");
