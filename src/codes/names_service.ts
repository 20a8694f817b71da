/**
 * Looks up codes by name and names by code, for those that are known only at run time. Otherwise
 * use `codes` from "./index".
 */
export * as namesService from "./lookups";
