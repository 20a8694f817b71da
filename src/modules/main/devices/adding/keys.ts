import { codes } from "@/codes";
import { pincodeService } from "@/services/session/pincode_service";

const { KeyFob, Tag } = codes.deviceTypes;

/**
 * Whether the hub may learn a device of this type. For key fobs and tags the user needs the PIN as
 * for disarming, since whoever holds one can disarm the house.
 */
export async function mayLearn(type: number): Promise<boolean> {
  return (type !== KeyFob && type !== Tag) || pincodeService.mayDisarm();
}
