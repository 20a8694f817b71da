import { PubSubService } from "@/base/bus";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { hubState } from "@/services/hub/panel_state";
import { forHub } from "@/services/session/lifetime";
import type { ExternalParties } from "@/wire/external_parties";
import type { PlanRecord, Restrictions } from "@/wire/plan";
import type { Time } from "@/wire/reply";
import { isServicePackageDataChanged } from "./changes";
import {
  boundRoles,
  closedToStandardUsers,
  managementByType,
  managementOfDevices,
  managementOfRules,
  neverRestricted,
  rolePermissions,
} from "./permissions";
import { countOf, type PermissionName, type Restriction, readRestriction } from "./restriction";
import { type Role, roleIdOf } from "./roles";

type CameraPlan = NonNullable<ExternalParties["Cameramanager"]>["ServicePackage"];

declare module "@/base/bus" {
  interface Topics {
    /** After every poll: whether the plan is another one than before. */
    "PanelServicePackage:ServicePackageDataChanged": boolean;
  }
}

const { userRole, userRestrictedActions } = codes;

interface PlanFields extends PlanRecord {
  /** Of the logged-in user, once they have changed it themselves. */
  roleId: Role;
}

/** Defaults that depend on whether the user has chosen what the info center lists. */
type FilterSetting =
  | "NotificationsFiltersMovedToCellularBackupChannel"
  | "NotificationsFiltersNoSimInsertedOrSimNotReady";

export type ToggleSetting =
  | FilterSetting
  | "SmartRulesEndDate"
  | "SmartRulesEndTime"
  | "SmartRulesFullDay"
  | "SmartRulesTriggerTemperatureDetectedBy"
  | "SmartRulesTriggerUts"
  | "SmartRulesTriggerSwitch"
  | "SmartRulesTriggerRecordVideo"
  | "SmartRulesTriggerSiren"
  | "SmartRulesTriggerLedBulb"
  | "SmartRulesActionSwitchDimmer"
  | "HistoryFilters"
  | "UserCanViewComfortVideo"
  | "UserCanAccessSmokeCannon"
  | "EmergencyContactsCallBeforeMaking911Call"
  | "HdCameraVideoTransmission";

const defaultLimits = { MaxMasterUsers: 2, MaxStandardUsers: 30, MaxRepeaters: 2 };
const defaultContacts = 4;

/** The hub's service plan, and what it lets be shown, used and added. */
class PanelServicePackage extends Model<PlanFields> {
  /** When the server told of it last, by its own clock. */
  lastUpdateTime: Time | undefined;
  /** The cloud cameras have a plan of their own. */
  cameraPlan: CameraPlan | undefined;

  updateData(plan?: PlanRecord, lastUpdateTime?: Time, cameraPlan?: CameraPlan): void {
    this.lastUpdateTime = lastUpdateTime;
    this.cameraPlan = cameraPlan;
    const name = this.getServicePackageName();
    const isOtherPlan = Boolean(name && plan?.name && plan.name !== name);
    const isChanged =
      plan !== undefined && !isOtherPlan && isServicePackageDataChanged(this.attributes, plan);
    if (plan) this.set(plan);
    if (isOtherPlan) askForRestart();
    PubSubService.publish("PanelServicePackage:ServicePackageDataChanged", isChanged);
  }

  /** What belonged to one hub isn't shown for the next. */
  clearData(): void {
    this.lastUpdateTime = undefined;
    this.cameraPlan = undefined;
  }

  getServicePackageId = () => this.get("id");
  getServicePackageName = () => this.get("name") ?? "";
  getServicePackageSettingsItem = (name: string) => this.get("settings")?.[name];

  /** "enabled" or "disabled", where the plan has a default. */
  defaultToggleSetting(name: ToggleSetting): string | undefined {
    if (name.startsWith("NotificationsFilters") && hubState.isFilterSaved()) return undefined;
    return this.getServicePackageSettingsItem(name) || undefined;
  }

  getDefaultMasterNotificationSettings = () =>
    this.getServicePackageSettingsItem("DefaultMasterNotificationSettings");
  getDefaultStandardNotificationSettings = () =>
    this.getServicePackageSettingsItem("DefaultStandardNotificationSettings");

  /** For the whole hub. Most callers only ask whether there is any restriction. */
  isActionRestricted(name: PermissionName): Restriction {
    return this.isActionOrUserOperationRestricted(name);
  }

  isActionAllowed = (name: PermissionName): boolean => !this.isActionRestricted(name);

  isActionOrUserOperationRestricted(name: PermissionName, role?: Role): Restriction {
    if (!Object.hasOwn(userRestrictedActions, name)) return true;
    if (neverRestricted.has(name)) return false;
    return this.responseHasActionRestriction(name, rolePermissions.has(name) ? role : undefined);
  }

  responseHasActionRestriction(name: string, role?: Role): Restriction {
    return readRestriction(this.getUserRestrictedActions(role), name);
  }

  getUserRestrictedActions(role?: Role): Restrictions | undefined {
    const roleId = roleIdOf(role);
    if (roleId === undefined) return this.get("userRestrictedActions");
    const { Master, Standard } = this.get("userOperationsRestrictions") ?? {};
    return { [userRole.master]: Master, [userRole.standard]: Standard }[roleId];
  }

  isManageDeviceAllowedByDeviceType(type: number): boolean {
    return this.isActionAllowed(managementByType[type] ?? "ManageSecurityDevicesExceptTag");
  }

  isManageAnyDeviceTypesAllowed = () => managementOfDevices.some(this.isActionAllowed);
  isManageAnyRuleTypesAllowed = () => managementOfRules.some(this.isActionAllowed);

  isViewAllVideoTypesRestricted(): boolean {
    return !this.isActionAllowed("ComfortVideo") && !this.isActionAllowed("SecurityVideo");
  }

  getUserRolesOfRestrictedAction(name: PermissionName): number[] {
    const role = boundRoles[name];
    return role === undefined ? [] : [role];
  }

  /** Whether the plan closes any of these to people of this level. */
  isClosedToRole(roleId: number | undefined, ...names: PermissionName[]): boolean {
    return names
      .filter((name) => this.isActionRestricted(name))
      .flatMap((name) => this.getUserRolesOfRestrictedAction(name))
      .some((role) => role === roleId);
  }

  getUserRoleNameByRoleId(role?: Role): string {
    const roleId = roleIdOf(role);
    const named = (["master", "guard", "installer"] as const).find(
      (key) => userRole[key] === roleId,
    );
    return getText(["users", named ?? "standard"]);
  }

  /** The logged-in user has changed their own level. */
  setUserRoleId(role: Role): void {
    this.set({ roleId: role });
    const restrictions = this.get("userRestrictedActions");
    if (roleIdOf(role) !== userRole.standard || !restrictions) return;
    // In place: polls without news hand over the same record again.
    for (const name of closedToStandardUsers) restrictions[name] = "";
  }

  getMaxMasterUsersRestriction = () => this.#limitOf("MaxMasterUsers");
  getMaxStandardUsersRestriction = () => this.#limitOf("MaxStandardUsers");
  getMaxRepeatersRestriction = () => this.#limitOf("MaxRepeaters");

  getMaxAllUsersRestriction(): number {
    return this.getMaxMasterUsersRestriction() + this.getMaxStandardUsersRestriction();
  }

  getNumberOfAvailableUserRoles(): number {
    const limits = [this.getMaxMasterUsersRestriction(), this.getMaxStandardUsersRestriction()];
    return limits.filter((limit) => limit > 0).length;
  }

  /** None when the plan has restrictions but names no number of contacts. */
  getMaxEmergencyContact(): number | undefined {
    const restrictions = this.get("userRestrictedActions");
    if (!restrictions) return defaultContacts;
    const value = restrictions.MaxEmergencyContact ?? undefined;
    return value === undefined ? undefined : Number.parseInt(value, 10) || 0;
  }

  #limitOf(name: keyof typeof defaultLimits): number {
    const restriction = this.isActionRestricted(name);
    return restriction ? countOf(restriction) : defaultLimits[name];
  }
}

/** Everything on the screens depends on the plan, so a new one needs a new start. */
function askForRestart(): void {
  const restart = () => {
    location.hash = "#dashboard";
    location.reload();
  };
  showMessage(texts.popupChangeServicePackage, restart);
}

export const panelServicePackage = forHub(new PanelServicePackage());
