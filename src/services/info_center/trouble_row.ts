/*
 * Turns a device with troubles, or another notice, into the row that the info center shows.
 * `describeTrouble` first reduces the trouble to one code, and the helpers then choose icon,
 * signs, text, date and link by that code and the trouble's own flags. The code stands for a
 * single trouble, while the flags can yield several signs and a joined text. Nothing is stored or
 * changed, so the order of the helpers doesn't matter.
 */
import { codes } from "@/codes";
import { getSubDeviceTypeString } from "@/codes/lookups/devices";
import { getBackupChannelErrorString } from "@/codes/lookups/hub";
import { getText, texts } from "@/i18n/manager";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { isRegularMultiChannelDevice } from "@/lib/zwave_util";
import { getDeviceIcon } from "@/services/devices/device_icon";
import type { DeviceRecord } from "@/wire/devices";
import type { Id, Time } from "@/wire/reply";

/** A device with its troubles, or another notice, such as the offer of a plan. */
export interface Trouble extends Partial<DeviceRecord> {
  connectionError?: boolean;
  backupChannelError?: boolean;
  panelSyncError?: boolean;
  /** The plan ends soon or has ended. */
  servicePackageExpiration?: boolean;
  /**
   * Days left of the plan. Zero or a missing number means that it has ended.
   */
  periodDays?: number;
  emphasizeText?: boolean;
  /** The id of an offer. */
  id?: Id;
  body?: string;
  sentTime?: Time;
  isRemovable?: boolean;
  isExpandable?: boolean;
  isExpanded?: boolean;
  buttonText?: string;
  /**
   * A number for most notices, but the finished text, such as "5 days remaining", for a plan.
   */
  errorCode?: number | string;
}

export interface TroubleRow {
  id?: Id;
  /** Style classes, separated by spaces. Empty if there is no icon. */
  icon: string;
  /**
   * Style classes of the small icons beside the row, one string for each icon.
   */
  signs: string[];
  title: string;
  tagline: string;
  /**
   * True for a lost connection, a battery trouble, a pending sync or an emphasized plan. Tampering
   * alone doesn't make a row red.
   */
  isRed: boolean;
  /** When it was sent. */
  date: string;
  action?: { label: string; href: string };
  isRemovable: boolean;
  isExpandable: boolean;
  isExpanded: boolean;
}

const { dateTimePatternTypes, deviceErrors, deviceTypes, panelBatteryLevelCodes } = codes;
const { hasSupervisionFault, isTampered, hasLowBattery, pendingSync } = deviceErrors;
const { missingBattery, repeaterLowBattery, repeaterCriticalBattery } = deviceErrors;
const { packageOffering, userTermsAndConditions } = deviceErrors;

/**
 * Text and sign for an extender's battery, by trouble code. A code without an entry means that the
 * row has no such battery trouble.
 */
const repeaterBatteries: Partial<Record<number | string, { text: () => string; sign: string }>> = {
  [missingBattery]: {
    // A function, so that the text is looked up when a row is built and not when the module loads.
    text: () => texts.missingBattery,
    sign: "icon-battery_hub_dead_line red_icon",
  },
  [repeaterLowBattery]: {
    text: () => texts.lowBatteryInfoCenter,
    sign: "icon-percent_hub_subicon red_icon",
  },
  [repeaterCriticalBattery]: {
    text: () => texts.criticalBatteryInfoCenter,
    sign: "icon-empty_hub",
  },
};

export function describeTrouble(trouble: Trouble): TroubleRow {
  const code = getTroubleCode(trouble);
  const { isRemovable = false, isExpandable = false, isExpanded = false } = trouble;
  return {
    id: trouble.id,
    icon: getIcon(trouble, code),
    signs: getSigns(trouble, code),
    title: trouble.Name ?? "",
    tagline: getTagline(trouble, code),
    isRed: Boolean(
      trouble.hasSupervisionFault ||
        trouble.hasLowBattery ||
        (trouble.Type === deviceTypes.SmartRepeater && repeaterBatteries[code ?? ""]) ||
        code === pendingSync ||
        (trouble.servicePackageExpiration && trouble.emphasizeText),
    ),
    date: getDate(trouble, code),
    action: getAction(trouble, code),
    isRemovable,
    isExpandable,
    isExpanded,
  };
}

/**
 * Returns the code of the most serious trouble. Notices that aren't about a device have a code of
 * their own.
 */
function getTroubleCode(trouble: Trouble): number | string | undefined {
  // A lost connection comes first and hides the battery code: an extender at level 0 that is also
  // unreachable shows only "Connection lost".
  if (trouble.hasSupervisionFault) return hasSupervisionFault;
  // An extender without a `panelState` goes on to the checks for ordinary devices.
  if (trouble.Type === deviceTypes.SmartRepeater && trouble.panelState) {
    const { PanelBatteryLevel, IsMainPowerConnected } = trouble.panelState;
    const { noBattery, low, critical } = panelBatteryLevelCodes;
    // A missing battery is a trouble even with mains power, so this must come before the check of
    // the mains.
    if (PanelBatteryLevel === noBattery) return missingBattery;
    // Only an explicit false counts as a power cut. At level 1 with mains power there is no code,
    // but a tampered extender still gets its text from the flag.
    if (IsMainPowerConnected !== false) return undefined;
    // Levels other than low and critical aren't in the table and give undefined.
    return { [low]: repeaterLowBattery, [critical]: repeaterCriticalBattery }[PanelBatteryLevel];
  }
  if (trouble.hasLowBattery) {
    // Both troubles together have a code of their own.
    return trouble.isTampered ? deviceErrors["isTampered&hasLowBattery"] : hasLowBattery;
  }
  if (trouble.panelSyncError) return pendingSync;
  return trouble.isTampered ? isTampered : trouble.errorCode;
}

/**
 * The notices are recognized by their code before the type is looked at, because they have no
 * device type.
 */
function getIcon(trouble: Trouble, code: unknown): string {
  if (code === packageOffering) return "icon-service_pack_notifi";
  if (code === userTermsAndConditions) return "icon-eula";
  if (trouble.servicePackageExpiration) return "icon-service_pack_user";
  // Compared with undefined because 0 is a valid type, that of the hub.
  if (trouble.Type === undefined) return "";
  const subType = isRegularMultiChannelDevice(trouble)
    ? "ZWaveMultiChannel"
    : getSubDeviceTypeString(trouble.subType);
  return getDeviceIcon(trouble.Type, subType);
}

function getSigns(trouble: Trouble, code: number | string = ""): string[] {
  // A trouble with the connection gets this one sign, whatever else is set.
  if (trouble.connectionError) return ["icon-ic_3G"];
  const lowBattery =
    trouble.Type === deviceTypes.SmartRepeater ? "icon-ic_25" : "icon-ic_empty red_icon";
  // With 5 days left the sign is the green plus, with 0 the red minus.
  const planSign =
    (trouble.periodDays ?? 0) > 0 ? "icon-ic_add green_icon" : "icon-ic_remove red_icon";
  // The order here is the order on the screen. Flags that aren't set leave false or undefined in
  // the list, which the filter removes. A sign from the battery table takes precedence over the
  // general one.
  return [
    trouble.hasSupervisionFault && "icon-ic_lost_connection",
    trouble.isTampered && "icon-ic_tamper red_icon",
    trouble.panelSyncError && "icon-ic_upgrade red_icon",
    trouble.servicePackageExpiration && planSign,
    repeaterBatteries[code]?.sign ?? (trouble.hasLowBattery && lowBattery),
  ].filter((sign) => typeof sign === "string");
}

/**
 * The notices and single troubles return early with one text. What remains is a device, whose
 * flags are joined, as in "Connection lost, is Tampered".
 */
function getTagline(trouble: Trouble, code: number | string = ""): string {
  if (trouble.backupChannelError) {
    const name = getBackupChannelErrorString(code as never);
    return name ? texts[name] : "";
  }
  // The code of a plan is already the text to show.
  if (trouble.servicePackageExpiration) return String(code);
  if (code === packageOffering) return trouble.body ?? "";
  if (trouble.panelSyncError) return texts.pendingSync;
  const battery = repeaterBatteries[code];
  if (battery) return battery.text();
  return [
    trouble.hasSupervisionFault && texts.hasSupervisionFault,
    trouble.hasLowBattery && texts.hasLowBattery,
    trouble.isTampered && texts.isTampered,
  ]
    .filter(Boolean)
    .join(", ");
}

/**
 * Only an offer and the new terms have a date: the offer with the time, the terms without.
 */
function getDate({ sentTime }: Trouble, code: unknown): string {
  const { dateAndTime, dateOnly } = dateTimePatternTypes;
  if (code === packageOffering) return getFormattedDateTimeByPattern(sentTime, dateAndTime);
  if (code === userTermsAndConditions) return getFormattedDateTimeByPattern(sentTime, dateOnly);
  return "";
}

/**
 * Only the new terms and a plan lead to another page. Other rows have no action.
 */
function getAction(trouble: Trouble, code: unknown): TroubleRow["action"] {
  if (code === userTermsAndConditions) {
    return { label: trouble.buttonText ?? "", href: "#eulaAndPrivacyNotice" };
  }
  if (!trouble.servicePackageExpiration) return undefined;
  // The same condition as for the plan's sign, so that the plus goes with "Renew" and the minus
  // with "Reactivate".
  const isRunning = (trouble.periodDays ?? 0) > 0;
  return {
    label: getText(
      isRunning ? "infoCenterServicePackageRenew" : "infoCenterServicePackageReactivate",
    ),
    href: "#servicePackage",
  };
}
