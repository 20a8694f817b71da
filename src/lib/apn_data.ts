/** An operator's mobile data settings, as `operators.json` has them. */
export interface OperatorPreset {
  APN?: string;
  User_name?: string;
  Password?: string;
}

/** Country name → operator name → preset. */
export type ApnData = Readonly<Record<string, Readonly<Record<string, OperatorPreset>>>>;

/** The table is big and only the mobile data screens need it, so they load it when they open. */
export async function loadApnData(): Promise<ApnData> {
  return (await import("./operators.json")).default;
}
