import * as tables from "@/codes/tables";

/** Brings every table into the bundle: take a table that is known when writing from `codes`. */
export const get = <T extends keyof typeof tables>(table: T) =>
  // biome-ignore lint/performance/noDynamicNamespaceImportAccess: any of them may be asked for
  tables[table];
