/*
 * Builds service plans from one template. Each entry of `plans` is a function that takes the
 * clock, so the end date counts from the moment of the call. The entries differ only in the id,
 * name, days and restrictions that they pass to `plan`.
 */
import type { PlanRecord, Restrictions } from "../src/wire/plan";
import type { Clock } from "./clock";

/**
 * In seconds, the unit in which `clock.time` gets its offset here.
 */
const day = 24 * 60 * 60;

/**
 * The given restrictions are spread after the defaults and so replace them: in the restricted
 * plan, "1" for `MaxEmergencyContact` wins over "4".
 */
function plan(clock: Clock, id: number, name: string, days: number, restrictions: Restrictions) {
  const end = clock.time(days * day);
  return {
    id,
    name,
    type: "Regular",
    duration: 12,
    packagePanelEndDate: end,
    panelEndDate: end,
    distributorId: 1,
    inGracePeriod: false,
    maxNotificationProfileAlert: 30,
    emphasizedNotification: 7,
    nextServicePackage: null,
    settings: {
      HistoryFilters: "enabled",
      UserCanViewComfortVideo: "enabled",
      UserCanAccessSmokeCannon: "enabled",
      SmartRulesEndDate: "enabled",
      DefaultMasterNotificationSettings: "4:1,3;5:1,3;6:3",
      DefaultStandardNotificationSettings: "4:3",
    },
    userRestrictedActions: { MaxEmergencyContact: "4", ServiceModeDuration: "2", ...restrictions },
    userOperationsRestrictions: { Master: {}, Standard: {} },
  } satisfies PlanRecord;
}

/** Service plans that a hub can have. */
export const plans = {
  full: (clock: Clock) => plan(clock, 1, "Complete", 300, {}),
  /** A plan without most extras: "" forbids an action, digits limit it. */
  restricted: (clock: Clock) =>
    plan(clock, 2, "Basic", 300, {
      ManageRulesExceptScheduleTrigger: "",
      ComfortVideo: "",
      ManageNestDevices: "",
      AllowFastResponse: "",
      AllowServiceMode: "",
      MaxStandardUsers: "2",
      MaxDaysViewLog: "7",
      MaxEmergencyContact: "1",
    }),
  // The same plan as `full`, but with 5 days left instead of 300.
  ending: (clock: Clock) => plan(clock, 1, "Complete", 5, {}),
} satisfies Record<string, (clock: Clock) => PlanRecord>;

/**
 * Follows the keys of `plans`, so a new entry there extends this type, too.
 */
export type PlanKind = keyof typeof plans;
