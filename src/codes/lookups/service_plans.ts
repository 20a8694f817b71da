/*
 * Answers questions about service plans from fixed tables. A restricted action is only checked and
 * comes back as its own name, whereas the package look-ups below turn a name into a code or, in
 * one case, a code into a name.
 */
import {
  panelServicePackageTypes,
  servicePackageChargePeriods,
  servicePackageStatus,
  servicePackageTypes,
  userRestrictedActions,
} from "@/codes/service_plans";
import { codeByName, nameByCode } from "./find";

/** Returns the name unchanged if a service plan can restrict this action, otherwise `undefined`. */
export const getUserRestrictedAction = (name: string) =>
  Object.hasOwn(userRestrictedActions, name)
    ? (name as keyof typeof userRestrictedActions)
    : undefined;

export const getServicePackageType = codeByName(servicePackageTypes);
export const getServicePackageKeyName = nameByCode(servicePackageTypes);
export const getPanelServicePackageCode = codeByName(panelServicePackageTypes);
export const getServicePackageStatus = codeByName(servicePackageStatus);
export const getServicePackageChargePeriod = codeByName(servicePackageChargePeriods);
