import { codes } from "@/codes";
import { pincodeService } from "@/services/session/pincode_service";

const { KeyFob, Tag } = codes.deviceTypes;

/** Whether the hub may learn a device of this type: some disarm the house for whoever holds them. */
export async function mayLearn(type: number): Promise<boolean> {
  return (type !== KeyFob && type !== Tag) || pincodeService.mayDisarm();
}
