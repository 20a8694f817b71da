export { classIcon, type IconName, icon } from "@/common/icons";
// Only the types: the functions are loaded with the home screen.
export type * from "./arm_state";
export * from "./bars";
export * from "./buttons";
export { type Content, classes } from "./content";
export * from "./controls";
export * from "./dialogs";
export * from "./feedback";
export * from "./fields";
export { fitTo, fitted, fittedAlike, parted, renewed } from "./fitted";
export * from "./page";
export * from "./pin_pad";
export * from "./record_list";
export * from "./rows";
export * from "./segments";
export * from "./setting_rows";
export * from "./slider";
