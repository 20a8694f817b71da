/** Turns names into the codes on the wire and back. Codes of known names: `codes` in "./codes". */
export * as namesService from "./lookups";
