import type {
  ActionPerformed,
  PushNotificationSchema,
  PushNotificationsPlugin,
  RegistrationError,
  Token,
} from "@capacitor/push-notifications";
import { getPlatform, hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";
import { storage } from "./storage";

const name = "PushNotifications";
const plugin = () => nativePlugin<PushNotificationsPlugin>(name);

/** Storage key for the ids of the messages that the user has tapped last, one in each line. */
const tappedKey = "tappedMessages";
const mostTapped = 50;

/** A push message: the fields that the server put into it, and how it arrived. */
export interface PushMessage {
  [field: string]: unknown;
  body?: string;
  /** The message came while the app was in the foreground. */
  foreground: boolean;
  /** The user opened the app by tapping it. */
  wasTapped: boolean;
  /** The time when the phone reported it, or the tap. */
  arrivedAt: number;
}

function readMessage(message: PushNotificationSchema, wasTapped: boolean): PushMessage {
  const data: Record<string, unknown> = message.data ?? {};
  const arrivedAt = Date.now();
  return { body: message.body, ...data, foreground: !wasTapped, wasTapped, arrivedAt };
}

/**
 * Whether the phone reports a tap for the first time. If Android has ended the app, it starts it
 * anew with the tap that started it before, even days later. So the ids of tapped messages are
 * remembered, and one that comes again stays among the last. On iPhones several messages may have
 * the same id.
 */
function isNewTap({ id }: PushNotificationSchema): boolean {
  if (getPlatform() !== "android" || !id) return true;
  const known = storage.get(tappedKey)?.split("\n") ?? [];
  const others = known.filter((other) => other !== id);
  storage.set(tappedKey, [id, ...others].slice(0, mostTapped).join("\n"));
  return others.length === known.length;
}

export function hasPush(): boolean {
  return hasPlugin(name);
}

/**
 * Returns `undefined` while the user hasn't been asked yet. After a first refusal, Android reports
 * "prompt-with-rationale".
 */
export async function hasPushPermission(): Promise<boolean | undefined> {
  const { receive } = await plugin().checkPermissions();
  return receive === "prompt" ? undefined : receive === "granted";
}

export async function requestPushPermission(): Promise<boolean> {
  return (await plugin().requestPermissions()).receive === "granted";
}

/** Registers the phone with its push service and returns its token. */
export async function getPushToken(): Promise<string> {
  const listeners: Subscription[] = [];
  try {
    return await new Promise((resolve, reject) => {
      listeners.push(
        listenToPlugin<Token>(name, "registration", (token) => resolve(token.value)),
        listenToPlugin<RegistrationError>(name, "registrationError", ({ error }) =>
          reject(new Error(error)),
        ),
      );
      plugin().register().catch(reject);
    });
  } finally {
    for (const listener of listeners) listener.remove();
  }
}

export function onPushToken(listener: (token: string) => void): void {
  listenToPlugin<Token>(name, "registration", (token) => listener(token.value));
}

/**
 * Calls back for every message from now on. If a tapped message has started the app, it comes
 * first.
 */
export function onPushMessage(listener: (message: PushMessage) => void): void {
  listenToPlugin<PushNotificationSchema>(name, "pushNotificationReceived", (message) =>
    listener(readMessage(message, false)),
  );
  listenToPlugin<ActionPerformed>(name, "pushNotificationActionPerformed", ({ notification }) => {
    if (isNewTap(notification)) listener(readMessage(notification, true));
  });
}
