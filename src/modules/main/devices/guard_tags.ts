import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { UserRecord } from "@/wire/users";

/**
 * Whether the service plan leaves this owner's tags to the provider's staff, as it may do for
 * guards. An unknown owner counts as no guard.
 */
export const areTagsReserved = (owner: UserRecord | undefined): boolean =>
  panelServicePackage.isClosedToRole(owner?.roleId, "PairChangeGuardTagWithAccessCode");
