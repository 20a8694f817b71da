import { phoneService } from "@/services/phone/phone_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { post } from "@/services/requests/sync";
import { accountFields, currentHub } from "@/services/session/data_model";

const attempts = 4;

/** Tells the server under which token the phone's push service reaches this account. */
class PushToken {
  token = "";

  async setPushToken(): Promise<void> {
    if (!this.token) return;
    for (let attempt = 0; attempt < attempts; attempt += 1) {
      const outcome = await post("notifications/SetPushToken", requestBody(this.token));
      if (outcome.kind !== "failure") return;
    }
  }

  /** The phone gets no more messages for the account. */
  async clearPushToken(): Promise<void> {
    await post("notifications/SetPushToken", requestBody(""), {
      doNotThrowError: true,
      outlivesSession: true,
    });
  }
}

function requestBody(pushToken: string) {
  return {
    ...accountFields(),
    pushToken,
    panelId: String(currentHub()),
    applicationType: runtimeService.getApplicationType(),
    phoneType: phoneService.get("phoneType"),
    deviceIdentifier: phoneService.get("uuid"),
    notificationVersion: runtimeService.getNotificationVersion(),
  };
}

export const pushToken = new PushToken();
