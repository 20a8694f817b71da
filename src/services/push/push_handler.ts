import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { wait, waitUntil } from "@/lib/wait";
import { isAway, onPause, onResume, untilActive } from "@/platform/app_life";
import {
  getPushToken,
  hasPush,
  hasPushPermission,
  onPushMessage,
  onPushToken,
  type PushMessage,
  requestPushPermission,
} from "@/platform/push";
import { getPlatform } from "@/platform/shell";
import { hubsService } from "@/services/hub/hubs_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { pollingRecord } from "@/services/polling/polling_record";
import { blockingLayerPopupManager } from "@/services/popups/blocking_layer_popup_manager";
import { coverUntil } from "@/services/requests/waits";
import { accountFields, dataModel } from "@/services/session/data_model";
import { beforeHubEnds, sessionNumber, whileSessionLasts } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import type { Id, Reply } from "@/wire/reply";
import { askToSwitch, type HubMessage, isOnShow } from "./hub_question";
import { pushToken } from "./push_token";

const readyChecks = { interval: 100, atMost: 150 };
const launchDelay = 1000;
const openDelay = 2000;
const hubsRetry = 5000;
/** After a longer absence, somebody else may have the phone. */
const longAbsence = 30_000;

const events = codes.pushedEvents;

/**
 * Shows a message about the current hub. If it still waits when the user goes to another hub, it is
 * shown there as a message about this one.
 */
function showBody(message: HubMessage): void {
  const texts = { title: getText("notificationFromCurrentHubTitle"), message: message.body ?? "" };
  const popup = showMessage(texts, undefined, { waitsForAlarm: true });
  let isWaiting = false;
  const leaving = beforeHubEnds(() => {
    isWaiting = !popup.isOnShow;
  });
  const switched = PubSubService.subscribe("hubSwitched", () => {
    if (isWaiting) void pushHandler.handleNotificationsFromAnotherHub(message);
  });
  popup.whenGone(() => {
    leaving.remove();
    switched.remove();
  });
}

const showToast = (text: string) => PubSubService.publish("openToast", text);

/**
 * What the app does when a message about the current hub arrives while the app is in the
 * foreground. All other events are shown by the polls.
 */
const announcements: Record<number, (message: HubMessage) => void> = {
  [events.TagLockedOut]: showBody,
  [events.NotificationAlarmEvent]: showBody,
  [events.NotificationSmsMessageEvent]: showBody,
  [events.UserVerification]: showBody,
  [events.ServiceModeReminder]: () =>
    showToast(getText(["serviceMode", "toasts", "replacingBatteryStartServiceMode"])),
  [events.ServiceModeExpired]: () =>
    showToast(getText(["serviceMode", "toasts", "serviceModeExpired"])),
};

/** Receives push messages and leads to the hub that they are about. */
class PushHandler {
  /** The time when the app went to the background. Infinite while the app is in front. */
  #leftAt = Number.POSITIVE_INFINITY;
  /** The end of the last long absence. */
  #awayUntil = 0;
  #isPrepared = false;
  /** The message whose tap launched the app. */
  #launching: PushMessage | undefined;
  /** The timer after which the last tapped message opens its hub or screen. */
  #openTimer: ReturnType<typeof setTimeout> | undefined;
  /** Resolves when the waiting messages check again whether the app can go to another hub. */
  #nextCheck: Promise<void> | undefined;
  /**
   * Aborted when a tapped message must not open its hub any more: the user has tapped another
   * message, or is needed in an alarm.
   */
  #cancellation = new AbortController();

  start(): void {
    onPause(() => {
      this.#leftAt = Date.now();
    });
    onResume(() => {
      if (Date.now() - this.#leftAt > longAbsence) this.#awayUntil = Date.now();
      this.#leftAt = Number.POSITIVE_INFINITY;
    });
    onPushToken((token) => {
      if (token !== pushToken.token) this.setPushToken(token);
    });
    onPushMessage((message) => {
      if (message.wasTapped) blockingLayerPopupManager.callOffPrompts();
      if (this.#isPrepared || !message.wasTapped) void this.fcmOnNotification(message);
      else this.#launching = message;
    });
  }

  /**
   * Registers the phone for push messages, which has to be done in each session. Also handles the
   * message that launched the app. `hasLoggedIn` is true if the session begins with a login.
   */
  async prepare(hasLoggedIn = false): Promise<void> {
    if (!hasPush()) return;
    this.#isPrepared = true;
    const launching = this.#launching;
    this.#launching = undefined;
    if (launching) void this.fcmOnNotification(launching, launchDelay);
    try {
      if (await askPermission(hasLoggedIn)) this.setPushToken(await getPushToken());
      else console.log("waitForPermission: Push permission was not given to this application");
    } catch (error) {
      console.log("Push - fcmOnError", error);
    }
  }

  setPushToken(token: string): void {
    if (!token) return;
    pushToken.token = token;
    if (dataModel.session.get("logged")) void pushToken.setPushToken();
  }

  /** Handles a message. One that arrives in the background is ignored until the user taps it. */
  async fcmOnNotification(received: PushMessage, delay = 0): Promise<void> {
    const foreground = received.foreground && this.#isInFront();
    const message = { ...received, foreground };
    if (!isAboutHub(message) || !(message.wasTapped || foreground)) return;
    // If the user taps several messages, only the last one opens its hub.
    if (message.wasTapped) this.cancelOpening();
    const { signal: calledOff } = this.#cancellation;
    if (isOnShow(message.panelId)) {
      this.handleNotificationsFromTheSameHub(message);
    } else if (await this.#waitUntilReady()) {
      await this.handleNotificationsFromAnotherHub(message, calledOff, delay);
    }
  }

  /** Cancels what the messages tapped so far would open. */
  cancelOpening(): void {
    clearTimeout(this.#openTimer);
    this.#cancellation.abort();
    this.#cancellation = new AbortController();
  }

  /** Whether a session is established and no PIN prompt covers it. */
  isReadyForPushNotificationFromAnotherHub(): boolean {
    const isEstablished = dataModel.general.get("isBLReadyForPushNotificationFromAnotherHub");
    return Boolean(isEstablished) && !pincodeService.pincodePopupIsBeingShown();
  }

  /**
   * Waits until the app can go to another hub. It gives up after a while, but not while the user
   * still has to enter the PIN.
   */
  async #waitUntilReady(): Promise<boolean> {
    for (let check = 0; check < readyChecks.atMost; ) {
      if (this.isReadyForPushNotificationFromAnotherHub()) return true;
      if (!pincodeService.pincodePopupIsBeingShown()) check += 1;
      // All messages check at the same moment, so no question is seen that the next one replaces.
      this.#nextCheck ??= wait(readyChecks.interval).then(() => {
        this.#nextCheck = undefined;
      });
      await this.#nextCheck;
    }
    return this.isReadyForPushNotificationFromAnotherHub();
  }

  handleNotificationsFromTheSameHub(message: HubMessage): void {
    const event = Number(message.eventCode);
    if (message.foreground) announcements[event]?.(message);
    else if (event === events.ServiceModeReminder) {
      const startServiceMode = () => {
        // That page has no way to "Disarm".
        if (!pollingRecord.isAlarmed()) navigationState.leaveFor("#startServiceMode");
      };
      this.#openSoon(whileSessionLasts(startServiceMode));
    }
  }

  async handleNotificationsFromAnotherHub(
    message: HubMessage,
    calledOff = this.#cancellation.signal,
    delay = 0,
  ): Promise<void> {
    const { panelId, foreground } = message;
    const session = sessionNumber();
    if (!(await isOwnHub(panelId)) || isOnShow(panelId)) return;
    const name = message.panelName || hubsService.getHubNameById(panelId);
    const switchPanel = () => hubsService.changeHub(panelId, name);
    const ask = () => askToSwitch(message, name, switchPanel);
    if (!foreground && (calledOff.aborted || session !== sessionNumber())) return;
    if (foreground || this.#mustAsk(message)) {
      ask();
      return;
    }
    // Until the switch, "Disarm" would disarm the hub on show instead.
    coverUntil(calledOff);
    const leave = whileSessionLasts(() => {
      // A switch would hide an alarm that the user may not have read yet.
      if (this.#mustAsk(message) || pollingRecord.isAlarmed()) ask();
      else switchPanel();
    });
    this.#openSoon(() => {
      // Ends the wait, too.
      this.cancelOpening();
      leave();
    }, delay + openDelay);
  }

  /**
   * Whether the app was left for long after the tap on the message. Whoever uses it now may not
   * know of the message, and would disarm the wrong house.
   */
  #mustAsk({ arrivedAt }: HubMessage): boolean {
    return this.#awayUntil - arrivedAt > longAbsence;
  }

  #isInFront = () => !Number.isFinite(this.#leftAt);

  /**
   * Opens nothing in the background, where timers may go on: whoever returns later would find
   * another hub on show without having been asked. Nor during a PIN prompt: Android reports a tap
   * just before the return that locks the app, and a hub switch would close the prompt of "Disarm".
   */
  #openSoon(go: () => void, delay = openDelay): void {
    clearTimeout(this.#openTimer);
    this.#openTimer = setTimeout(() => {
      if (this.#isInFront() && !pincodeService.pincodePopupIsBeingShown()) go();
      else this.#openSoon(go, readyChecks.interval);
    }, delay);
  }
}

function isAboutHub(message: PushMessage): message is HubMessage {
  return Boolean(message.panelId);
}

/** Whether the phone's question that follows a login was put off. */
let isQuestionDue = false;

/**
 * Asks for the permission if the user hasn't been asked yet. Android also reports a question as
 * refused that was closed without an answer, so there each login asks again. The system doesn't show
 * the question to a user who has refused for good.
 */
async function askPermission(hasLoggedIn: boolean): Promise<boolean> {
  const answer = await hasPushPermission();
  const mayAskAgain = (hasLoggedIn || isQuestionDue) && getPlatform() === "android";
  if (answer || (answer === false && !mayAskAgain)) return answer;
  // The question would cover "Disarm", or open at the return before anybody knows whether there is
  // an alarm. Each return to the app comes here again.
  isQuestionDue = pollingRecord.isAlarmed() || isAway();
  if (isQuestionDue) return false;
  // Until then, an iPhone refuses to ask.
  await untilActive();
  // The system's question may send the app to the background. No PIN is needed when the app comes
  // back.
  PubSubService.publish("pincodePopup:setSkipOnResume");
  return requestPushPermission();
}

/**
 * Whether the hub is one of the user's. If the server doesn't answer, the list of hubs is requested
 * again, as long as the user is logged in.
 */
async function isOwnHub(id: Id): Promise<boolean> {
  const { userName } = accountFields();
  const isListed = () => hubsService.getCollectionData().some((hub) => sameId(hub.PanelId, id));
  let isLoaded = false;
  const load = async () => {
    const note = (_hubs: unknown, reply: Reply) => {
      isLoaded = reply.Response === codes.errors.OK;
    };
    // The user hasn't asked for the list, so no message about a failure covers "Disarm".
    await hubsService.recoverData(note, { doNotThrowError: true });
    if (!isLoaded) await wait(hubsRetry);
  };
  while (!isListed() && !isLoaded) {
    // The list may also come with the answer to another request.
    const ended = new AbortController();
    await Promise.race([load(), waitUntil(isListed, ended.signal)]);
    ended.abort();
    if (userName !== accountFields().userName) return false;
  }
  return isListed();
}

export const pushHandler = new PushHandler();
