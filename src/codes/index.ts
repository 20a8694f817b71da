/** The server's codes by name, such as `codes.deviceTypes.SmokeDetector`. */
export * as codes from "./tables";
