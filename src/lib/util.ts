export * from "./date_patterns";
export * from "./dates";
export * from "./phone";
export * from "./temperatures";
export * from "./texts";
