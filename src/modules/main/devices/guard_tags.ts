import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { UserRecord } from "@/wire/users";

/** The plan may leave the tags of guards to the staff. Whose owner nobody knows is no guard's. */
export const areTagsReserved = (owner: UserRecord | undefined): boolean =>
  panelServicePackage.isClosedToRole(owner?.roleId, "PairChangeGuardTagWithAccessCode");
