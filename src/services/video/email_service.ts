/*
 * Sends the clip that was opened last to the address of the signed-in user. Each "video:play"
 * message sets the clip, `send` asks the user and then calls `sendRequest`, which composes the
 * e-mail, posts it and reports the result. A success is announced as an event, while a failure
 * opens a message.
 */
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { ask, showMessage } from "@/lib/messages";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import type { HistoryEvent } from "@/services/history/history_event";
import { runtimeService } from "@/services/phone/runtime_service";
import { errorManager } from "@/services/requests/error_manager";
import { explain } from "@/services/requests/explanations";
import { post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import { findClip } from "./clips";
import { isSecurityClip } from "./gallery_clips";

const { dateTimePatternTypes, errors } = codes;

/**
 * Sends the clip that is open to the user's own e-mail address. Triggers "doToast" when the server
 * has accepted it.
 */
class EmailService extends Vent {
  /**
   * Stays set until the next "video:play", and becomes undefined if that clip is in neither list.
   */
  #clip: HistoryEvent | undefined;

  constructor() {
    super();
    // The clip is looked up when the message arrives, so it has to be in a list by then. One that
    // is loaded later isn't noticed.
    PubSubService.subscribe("video:play", (id) => {
      this.#clip = findClip(id);
    });
  }

  /** Asks first whether to send the clip. */
  async send(): Promise<void> {
    const isWanted = await ask({
      title: texts.emailConfirmPopupTitle,
      message: `${texts.emailConfirmationMessage}${hubAccountFields().userName}`,
      cancel: texts.popupClose,
    });
    if (isWanted) await this.sendRequest();
  }

  /**
   * Sends without a question. If no clip was found, it shows the failure message and posts
   * nothing.
   */
  async sendRequest(): Promise<void> {
    const clip = this.#clip;
    if (!clip) return tellFailure();
    const { userName: email, password, panelId } = hubAccountFields();
    const outcome = await post(
      "Commands/invokeAPI",
      {
        email,
        password,
        methodToInvoke: "SendVideoViaEmail",
        panelId,
        toEmailAddress: email,
        ...composeEmail(clip),
        videoSessionId: clip.get("ImageGroupId") ?? "",
      },
      { spinner: true },
    );
    // Without a reply there is no code to judge, so nothing is shown from here.
    if (outcome.kind !== "reply") return;
    const { Response, Value } = outcome.reply;
    // OK alone isn't enough. Without a `Value` of true there is no toast, and the checks below go
    // on. The last one leaves the codes that `errorManager` handles to it, so that a second
    // message doesn't open.
    if (Response === errors.OK && Value === true) this.trigger("doToast");
    else if (Response === errors.EmailNotConfirmed) {
      explain(outcome, texts.emailConfirmation.popups.confirmNeed);
    } else if (!errorManager.isHandled(Response)) tellFailure();
  }
}

function tellFailure(): void {
  const { emailSendingErrorMessage } = texts.errors;
  showMessage({ title: texts.emailPopupTitle, message: emailSendingErrorMessage });
}

function composeEmail(clip: HistoryEvent) {
  const { Header, UserName: userName } = clip.attributes;
  const deviceName = Header?.DeviceLabel ?? "";
  // Takes the first run of digits out of the text, so "/Date(1500)/" would give "1500".
  const [milliseconds] = /\d+/.exec(Header?.Time ?? "") ?? [];
  const dateTime = getFormattedDateTimeByPattern(
    Number(milliseconds),
    dateTimePatternTypes.dateAndTimeWithSeconds,
  );
  const productName = runtimeService.get("productName") ?? "";
  // The date is made fit for a file name: "12/31/2019, 10:15:30 PM" becomes "12-31-2019 10-15-30
  // PM". An empty `VideoAttachmentFileName` also falls back to the product name.
  return {
    emailSubject: getText("emailSubject", { appName: productName }),
    // No user has taken a clip that a rule has recorded.
    emailBody:
      isSecurityClip(clip) || !userName
        ? getText("emailBodySecurity", { deviceName, dateTime })
        : getText("emailBodyComfort", { deviceName, userName, dateTime }),
    attachmentName: getText("emailAttachmentName", {
      appName: runtimeService.get("VideoAttachmentFileName") || productName,
      dateTime: dateTime.replace(/[/:]/g, "-").replaceAll(",", ""),
    }),
  };
}

/**
 * Created on import, which is also when it starts to listen for "video:play".
 */
export const emailService = new EmailService();
