import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { openPopup, type PopupHandle } from "@/lib/popups";
import type { PushMessage } from "@/platform/push";
import { navigationState } from "@/services/navigation/navigation_state";
import { currentHub } from "@/services/session/data_model";
import type { Id } from "@/wire/reply";

/** A push message about a hub. */
export interface HubMessage extends PushMessage {
  panelId: Id;
  panelName?: string;
  eventCode?: Id;
}

export const isOnShow = (id: Id) => sameId(id, currentHub());

interface Question {
  /** The message that the question tells. */
  message: HubMessage;
  popup: PopupHandle;
  /** Whether the user has tapped a message about the hub, and so expects the question. */
  isWanted: boolean;
}

/** The open question about each hub, by the hub's id. */
const questions = new Map<string, Question>();

/**
 * Tells a message about another hub, and asks whether to go there. There is only one question about
 * each hub: a newer message replaces an older one, but an alarm is replaced only by a newer alarm.
 * During an alarm on the home screen it waits, unless it tells of an alarm, too, or the user has
 * tapped a message about the hub. The question stays open at a hub switch, unless the user goes to
 * that very hub.
 */
export function askToSwitch(received: HubMessage, hubName: string, switchHub: () => void): void {
  const { panelId } = received;
  const id = String(panelId);
  const before = questions.get(id);
  // A message may take the place of a question that the user has opened by a tap.
  const isWanted = !received.foreground || Boolean(before?.isWanted && before.popup.isOnShow);
  const isOutranked = before !== undefined && outranks(before.message, received);
  if (isOutranked && (before.isWanted || !isWanted)) return;
  const message = isOutranked ? before.message : received;
  // Android reports a tapped message without its text.
  const body = message.body || (message.wasTapped && getText("notificationFromCurrentHubTitle"));
  if (!body) return;
  const accept = () => navigationState.checkIfCanNavigate(switchHub);
  const popup = openPopup("dialog", accept, undefined, {
    modelParams: describe(body, hubName),
    outlivesHub: true,
    isUrgent: isAlarm(message),
    waitsForAlarm: !isWanted,
  });
  before?.popup.close();
  questions.set(id, { message, popup, isWanted });
  const switches = PubSubService.subscribe("hubSwitched", () => {
    if (isOnShow(panelId)) popup.close();
  });
  popup.whenGone(() => {
    switches.remove();
    if (questions.get(id)?.popup === popup) questions.delete(id);
  });
}

/** Whether a message counts more than another one about the same hub. */
function outranks(message: HubMessage, other: HubMessage): boolean {
  return isAlarm(message) === isAlarm(other)
    ? message.arrivedAt > other.arrivedAt
    : isAlarm(message);
}

function isAlarm({ eventCode }: HubMessage): boolean {
  return Object.values<number>(codes.alarmEvents).includes(Number(eventCode));
}

function describe(notificationMessage: string, hubName: string) {
  return {
    title: getText("notificationFromOtherHubTitle", { hubName: hubName || getText("otherHub") }),
    message: getText("notificationFromOtherHubMessage", {
      notificationMessage,
      hubName: hubName || getText("thisHub"),
    }),
    buttonCancel: getText("popupClose"),
    buttonOk: getText("popupOk"),
  };
}
