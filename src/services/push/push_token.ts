import { wait } from "@/lib/wait";
import { phoneService } from "@/services/phone/phone_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { post } from "@/services/requests/sync";
import { accountFields, currentHub, dataModel } from "@/services/session/data_model";
import { sessionNumber } from "@/services/session/lifetime";

const attempts = 4;

/**
 * The time for the server to remove the token, in milliseconds. If that takes longer, the phone is
 * registered a second time, this long after the removal.
 */
const moment = 1000;

/**
 * Sends the server the phone's push token, with which messages for this account reach the phone.
 */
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

  /** Removes the token from the server, so that the phone gets no more messages for the account. */
  async clearPushToken(): Promise<void> {
    const session = sessionNumber();
    const clearing = post("notifications/SetPushToken", requestBody(""), {
      doNotThrowError: true,
      outlivesSession: true,
    });
    this.#clearing = clearing;
    await clearing;
    // The logout hasn't waited any longer, and somebody may have logged in since.
    if (session !== sessionNumber()) await this.#registerAfter(clearing);
  }

  /** Registers the phone again after a cancelled logout. */
  async takeBackClearing(): Promise<void> {
    const clearing = this.#clearing;
    const isLate = await Promise.race([clearing.then(() => false), wait(moment).then(() => true)]);
    await this.#registerAgain(clearing);
    if (isLate) await this.#registerAfter(clearing);
  }

  /**
   * If the server was slow to remove the token, that may have undone a new registration, so the token
   * is sent again afterwards.
   */
  async #registerAfter(clearing: Promise<unknown>): Promise<void> {
    await clearing;
    await wait(moment);
    await this.#registerAgain(clearing);
  }

  /** Does nothing if the user has logged out, or is about to. */
  async #registerAgain(clearing: Promise<unknown>): Promise<void> {
    if (clearing === this.#clearing && dataModel.session.get("logged")) await this.setPushToken();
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
