import * as tables from "@/codes/tables";

/**
 * Returns a table by its name. This adds every table to the bundle, so use `codes` where the table
 * is known in advance.
 */
export const get = <T extends keyof typeof tables>(table: T) =>
  // biome-ignore lint/performance/noDynamicNamespaceImportAccess: any of them may be asked for
  tables[table];
