import { userManager } from "@/services/users/user_manager";
import { panelServicePackage } from "./panel_service_package";
import { managementOfDevices, managementOfRules } from "./permissions";

const { isActionAllowed } = panelServicePackage;

export const isManageAllDeviceTypesAllowed = () => managementOfDevices.every(isActionAllowed);
export const isManageAllRuleTypesAllowed = () => managementOfRules.every(isActionAllowed);

/** Whether users of this role can be managed in the app. Some plans don't allow it for guards. */
export function isUserRoleManageable(roleId: number): boolean {
  const guards = panelServicePackage.getUserRolesOfRestrictedAction("AllowGuardManagement");
  return !guards.includes(roleId) || isActionAllowed("AllowGuardManagement");
}

/** Returns the role of the logged-in user in words. */
export function getUserRoleName(): string {
  const { roleId = panelServicePackage.get("roleId") } = userManager.getCurrentUser() ?? {};
  return panelServicePackage.getUserRoleNameByRoleId(roleId);
}
