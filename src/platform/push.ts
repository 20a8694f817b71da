import type {
  ActionPerformed,
  PushNotificationSchema,
  PushNotificationsPlugin,
  RegistrationError,
  Token,
} from "@capacitor/push-notifications";
import { hasPlugin, listenToPlugin, nativePlugin, type Subscription } from "./shell";

const name = "PushNotifications";
const plugin = () => nativePlugin<PushNotificationsPlugin>(name);

/** What the server put into the message, and how it reached us. */
export interface PushMessage {
  [field: string]: unknown;
  body?: string;
  /** Came while the app was in front. */
  foreground: boolean;
  /** The user opened the app by tapping it. */
  wasTapped: boolean;
}

function readMessage(message: PushNotificationSchema, wasTapped: boolean): PushMessage {
  const data: Record<string, unknown> = message.data ?? {};
  return { body: message.body, ...data, foreground: !wasTapped, wasTapped };
}

export function hasPush(): boolean {
  return hasPlugin(name);
}

/** Nothing while the user has still to be asked. */
export async function hasPushPermission(): Promise<boolean | undefined> {
  const { receive } = await plugin().checkPermissions();
  return receive.startsWith("prompt") ? undefined : receive === "granted";
}

export async function requestPushPermission(): Promise<boolean> {
  return (await plugin().requestPermissions()).receive === "granted";
}

/** Registers the phone with its push service and answers its token. */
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

export function onPushToken(listener: (token: string) => void): Subscription {
  return listenToPlugin<Token>(name, "registration", (token) => listener(token.value));
}

/** Every message from now on; a tap that launched the app comes first. */
export function onPushMessage(listener: (message: PushMessage) => void): Subscription {
  const received = listenToPlugin<PushNotificationSchema>(
    name,
    "pushNotificationReceived",
    (message) => listener(readMessage(message, false)),
  );
  const tapped = listenToPlugin<ActionPerformed>(
    name,
    "pushNotificationActionPerformed",
    ({ notification }) => listener(readMessage(notification, true)),
  );
  return {
    remove() {
      received.remove();
      tapped.remove();
    },
  };
}
