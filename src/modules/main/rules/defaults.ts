import { panelServicePackage, type ToggleSetting } from "@/services/plan/panel_service_package";

/** Whether a choice in a new rule starts switched on: the service plan decides. */
export const isOnByDefault = (name: ToggleSetting): boolean =>
  panelServicePackage.defaultToggleSetting(name) === "enabled";
