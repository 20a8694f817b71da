/** The code tables: `codes.deviceTypes.SmokeDetector` is the code of a name known when writing. */
export * as codes from "./tables";
