import { codes } from "@/codes";
import { keepScreenOn } from "@/platform/screen";
import { pincodeService } from "@/services/session/pincode_service";

const { KeyFob, Tag } = codes.deviceTypes;

/**
 * Whether the hub may learn a device of this type. For key fobs and tags the user needs the PIN as
 * for disarming, since whoever holds one can disarm the house.
 */
export async function mayLearn(type: number): Promise<boolean> {
  if (type !== KeyFob && type !== Tag) return true;
  // The search begins only after the phone has recognized the user, which is too late to ask.
  const letScreenOff = keepScreenOn();
  const isAllowed = await pincodeService.mayDisarm();
  letScreenOff();
  return isAllowed;
}
