import { wait } from "@/lib/wait";
import { phoneService } from "@/services/phone/phone_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { post } from "@/services/requests/sync";
import { accountFields, currentHub, dataModel } from "@/services/session/data_model";

const attempts = 4;

/** How long the server may take to forget the phone, and is given before it hears the same again. */
const moment = 1000;

/** Tells the server under which token the phone's push service reaches this account. */
class PushToken {
  token = "";
  #clearing: Promise<unknown> = Promise.resolve();

  async setPushToken(): Promise<void> {
    if (!this.token) return;
    const clearing = this.#clearing;
    for (let attempt = 0; attempt < attempts; attempt += 1) {
      const outcome = await post("notifications/SetPushToken", requestBody(this.token));
      if (outcome.kind !== "failure" || clearing !== this.#clearing) return;
    }
  }

  /** The phone gets no more messages for the account. */
  async clearPushToken(): Promise<void> {
    this.#clearing = post("notifications/SetPushToken", requestBody(""), {
      doNotThrowError: true,
      outlivesSession: true,
    });
    await this.#clearing;
  }

  /** The user stays after all. A server that is late to forget the phone is told again then. */
  async takeBackClearing(): Promise<void> {
    const clearing = this.#clearing;
    const register = async () => {
      const isStaying = clearing === this.#clearing && dataModel.session.get("logged");
      if (isStaying) await this.setPushToken();
    };
    const isLate = await Promise.race([clearing.then(() => false), wait(moment).then(() => true)]);
    await register();
    if (!isLate) return;
    await clearing;
    await wait(moment);
    await register();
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
