import { reportError } from "@/base/report_error";
import { digestPincode } from "@/lib/pincode_digest";
import { B64decode } from "@/lib/util";
import { storage } from "@/platform/storage";
import { runtimeService } from "@/services/phone/runtime_service";
import { userStorage } from "@/services/session/storageserver_savedata";

/** Who has forgotten the PIN gets the default one with the next login. */
export async function resetForgottenPincode(userName?: string): Promise<void> {
  const record = storage.get("resetPincodeUserData");
  if (!record) return;
  try {
    if (JSON.parse(B64decode(record)).username !== userName) return;
    userStorage.sendPinCode(await digestPincode(runtimeService.get("defaultPinCode") ?? ""));
  } catch (error) {
    reportError(error);
  }
}
