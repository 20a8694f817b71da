import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { UserRecord } from "@/wire/users";

/**
 * Whether only the provider's staff may manage this owner's tags. The service plan can reserve the
 * tags of guards. An unknown owner isn't taken for a guard.
 */
export const areTagsReserved = (owner: UserRecord | undefined): boolean =>
  panelServicePackage.isClosedToRole(owner?.roleId, "PairChangeGuardTagWithAccessCode");
