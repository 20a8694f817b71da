import { PubSubService } from "@/base/bus";
import { Model } from "@/base/model";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { PopupHandle } from "@/lib/popups";
import { isDisarmNeeded, keepOffDisarm } from "@/services/arming/way_to_disarm";
import { hubState } from "@/services/hub/panel_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { popupManager } from "@/services/popups/popup_manager";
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
    /**
     * Published after every poll: whether the data of the plan has changed. It is false for a plan
     * with another name, which restarts the app.
     */
    "PanelServicePackage:ServicePackageDataChanged": boolean;
  }
}

const { userRole, userRestrictedActions } = codes;

interface PlanFields extends PlanRecord {
  /** The role of the logged-in user, once they have changed it themselves. */
  roleId: Role;
}

/** Defaults for the filter of the info center. They apply until the user changes that filter. */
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

/** The hub's service plan, and what it allows the user to see, to use and to add. */
class PanelServicePackage extends Model<PlanFields> {
  /** The time of the last update, by the server's clock. */
  lastUpdateTime: Time | undefined;
  /** The separate plan of the cloud cameras. */
  cameraPlan: CameraPlan | undefined;
  /** Whether the hub has got another plan since the app was started. */
  #isRestartDue = false;
  /** The open message about that. */
  #restartNotice: PopupHandle | undefined;

  constructor() {
    super();
    // Only at the end of a poll is it known whether the house is armed.
    this.listenTo(pollingRecord.pollingModel, "sync", () => {
      if (this.#isRestartDue) this.#askForRestart();
    });
  }

  updateData(plan?: PlanRecord, lastUpdateTime?: Time, cameraPlan?: CameraPlan): void {
    this.lastUpdateTime = lastUpdateTime;
    this.cameraPlan = cameraPlan;
    const name = this.getServicePackageName();
    const isOtherPlan = Boolean(name && plan?.name && plan.name !== name);
    const isChanged =
      plan !== undefined && !isOtherPlan && isServicePackageDataChanged(this.attributes, plan);
    if (plan) this.set(plan);
    this.#isRestartDue ||= isOtherPlan;
    PubSubService.publish("PanelServicePackage:ServicePackageDataChanged", isChanged);
  }

  /** Clears what isn't an attribute, so that the next hub doesn't show it. */
  clearData(): void {
    this.lastUpdateTime = undefined;
    this.cameraPlan = undefined;
    this.#isRestartDue = false;
  }

  /**
   * Tells the user that the plan has changed, and restarts the app: all screens depend on the plan.
   * Called at the end of each poll until then, since the message waits while it would cover "Disarm"
   * or a question, such as whether to arm the house with an open window.
   */
  #askForRestart(): void {
    if (this.#restartNotice || popupManager.popupStack.length || isDisarmNeeded()) return;
    const notice = showMessage(texts.popupChangeServicePackage, () => {
      location.hash = "#dashboard";
      location.reload();
    });
    this.#restartNotice = notice;
    notice.whenGone(() => {
      this.#restartNotice = undefined;
    });
    keepOffDisarm(notice);
  }

  getServicePackageId = () => this.get("id");
  getServicePackageName = () => this.get("name") ?? "";
  getServicePackageSettingsItem = (name: string) => this.get("settings")?.[name];

  /** Returns "enabled" or "disabled" if the plan has a default for this setting. */
  defaultToggleSetting(name: ToggleSetting): string | undefined {
    if (name.startsWith("NotificationsFilters") && hubState.isFilterSaved()) return undefined;
    return this.getServicePackageSettingsItem(name) || undefined;
  }

  getDefaultMasterNotificationSettings = () =>
    this.getServicePackageSettingsItem("DefaultMasterNotificationSettings");
  getDefaultStandardNotificationSettings = () =>
    this.getServicePackageSettingsItem("DefaultStandardNotificationSettings");

  /** Returns the restriction for the whole hub. Most callers only check whether there is one. */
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

  /** Whether the plan restricts one of these permissions that is about users of this role. */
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

  /** Has to be called when the logged-in user has changed their own role. */
  setUserRoleId(role: Role): void {
    this.set({ roleId: role });
    const restrictions = this.get("userRestrictedActions");
    if (roleIdOf(role) !== userRole.standard || !restrictions) return;
    // Changes the record itself, since polls without news pass the same record again.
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

  /** Returns `undefined` if the plan has restrictions but no number of contacts. */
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

export const panelServicePackage = forHub(new PanelServicePackage());
