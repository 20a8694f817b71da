import { reportError } from "@/base/report_error";
import { digestPincode } from "@/lib/pincode_digest";
import { runtimeService } from "@/services/phone/runtime_service";
import { pincodeService } from "@/services/session/pincode_service";
import { userStorage } from "@/services/session/storageserver_savedata";

/**
 * Sets the default PIN when a user who has forgotten theirs logs in. Does nothing for other users.
 */
export async function resetForgottenPincode(login: { email?: string; password?: string }) {
  const { email, password } = login;
  if (!pincodeService.isResetDue(email)) return;
  try {
    const digest = await digestPincode(runtimeService.get("defaultPinCode") ?? "");
    userStorage.sendPinCode(digest, email, password);
  } catch (error) {
    reportError(error);
  }
}
