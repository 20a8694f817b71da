import { panelServicePackage, type ToggleSetting } from "@/services/plan/panel_service_package";

/** Where a choice starts that nobody has made yet: each plan has its own idea. */
export const isOnByDefault = (name: ToggleSetting): boolean =>
  panelServicePackage.defaultToggleSetting(name) === "enabled";
