import type { IconName } from "@/common/icons";
import type { PlainTextKey } from "@/i18n/text_types";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { PermissionName } from "@/services/plan/restriction";

interface MenuEntry {
  address: string;
  icon: IconName;
  title: PlainTextKey;
  /** The permission that the service plan has to include. */
  needs?: PermissionName;
}

const entries: readonly MenuEntry[] = [
  {
    address: "#controls",
    icon: "devices",
    title: "menuDevices",
    needs: "AllowDisplayDevicesInApplication",
  },
  { address: "#history", icon: "history", title: "menuHistory" },
  {
    address: "#rules",
    icon: "rules",
    title: "menuSmartRules",
    needs: "AllowDisplayRulesInApplication",
  },
  { address: "#users", icon: "users", title: "menuUsers", needs: "AllowDisplayUsersInApplication" },
  { address: "#settings", icon: "settings", title: "menuSettings" },
];

/** Returns the areas of the app that the service plan includes. */
export function findMenuEntries(): MenuEntry[] {
  return entries.filter(({ needs }) => !needs || panelServicePackage.isActionAllowed(needs));
}

/** Whether the user can see any events. Some service plans show none. */
export function hasHistory(): boolean {
  const days = panelServicePackage.isActionRestricted("MaxDaysViewLog");
  return typeof days !== "object" || days.limit > 0;
}
