import { userManager } from "@/services/users/user_manager";
import { panelServicePackage } from "./panel_service_package";
import { managementOfDevices, managementOfRules } from "./permissions";

const { isActionAllowed } = panelServicePackage;

export const isManageAllDeviceTypesAllowed = () => managementOfDevices.every(isActionAllowed);
export const isManageAllRuleTypesAllowed = () => managementOfRules.every(isActionAllowed);

/** The plan may leave guards to the staff. */
export function isUserRoleManageable(roleId: number): boolean {
  const guards = panelServicePackage.getUserRolesOfRestrictedAction("AllowGuardManagement");
  return !guards.includes(roleId) || isActionAllowed("AllowGuardManagement");
}

/** Of the logged-in user, in words. */
export function getUserRoleName(): string {
  const { roleId = panelServicePackage.get("roleId") } = userManager.getCurrentUser() ?? {};
  return panelServicePackage.getUserRoleNameByRoleId(roleId);
}
