/** The answer of a pretended plugin's method: a fixed one, or a function of the call's options. */
type PretendAnswer = unknown | ((options: Record<string, unknown>) => unknown);

export interface PretendPhoneOptions {
  platform?: "android" | "ios";
  version?: string;
  model?: string;
  /** Answers by "Plugin.method", such as "NativeBiometric.isAvailable". */
  answers?: Record<string, PretendAnswer>;
  /** Plugins that this phone lacks. */
  without?: string[];
}

/** How far the phone's bars and its notch reach into the page, in pixels. */
export interface Bars {
  top?: number;
  right?: number;
  bottom?: number;
  left?: number;
}

/**
 * Sets the sizes of the phone's bars in the page, as the native shell does. This function runs in
 * the page, so it must not use anything from outside its body.
 */
export function pretendBars({ top = 0, right = 0, bottom = 0, left = 0 }: Bars): void {
  const tell = () => {
    for (const [side, size] of Object.entries({ top, right, bottom, left })) {
      document.documentElement.style.setProperty(`--safe-area-inset-${side}`, `${size}px`);
    }
  };
  // Before the page has loaded, there is no document to change.
  if (document.documentElement) tell();
  else document.addEventListener("readystatechange", tell, { once: true });
}

export type PretendPhone = ReturnType<typeof pretendPhone>;

/**
 * Makes the app believe that it runs on a phone, by taking the place of the native shell. In a unit
 * test, call it before the code that asks for a plugin. In a browser test, pass it to the page
 * before the app loads, `page.addInitScript(pretendPhone, { platform: "ios" })`, and reach it there
 * as `window.pretendPhone`. So it must not use anything from outside its body.
 */
export function pretendPhone(options: PretendPhoneOptions = {}) {
  type Listener = (data: unknown, error?: unknown) => void;
  const platform = options.platform ?? "android";
  const listeners = new Map<string, Map<string, Listener>>();
  const secrets = new Map<string, unknown>();
  const waiting = new Map<string, Listener>();
  const calls: { call: string; options: Record<string, unknown> }[] = [];
  let lastId = 0;

  const answers: Record<string, PretendAnswer> = {
    "Device.getInfo": {
      osVersion: options.version ?? (platform === "ios" ? "17.2.1" : "14"),
      model: options.model ?? (platform === "ios" ? "iPhone13,4" : "Pixel 8"),
    },
    "Device.getId": { identifier: "pretended-phone" },
    "Network.getStatus": { connected: true, connectionType: "wifi" },
    "Preferences.keys": { keys: [] },
    "PushNotifications.checkPermissions": { receive: "granted" },
    "PushNotifications.requestPermissions": { receive: "granted" },
    "PushNotifications.register": () => {
      setTimeout(() => emit("PushNotifications", "registration", { value: "pretended-token" }));
    },
    "NativeBiometric.isAvailable": { isAvailable: false, biometryType: 0 },
    "BarcodeScanner.checkPermissions": { camera: "granted" },
    "CallNumber.checkPermissions": { callPhone: "granted" },
    "SecureStorage.internalGetItem": (asked: Record<string, unknown>) => ({
      data: secrets.get(String(asked.prefixedKey)) ?? null,
    }),
    "SecureStorage.internalSetItem": (asked: Record<string, unknown>) => {
      secrets.set(String(asked.prefixedKey), asked.data);
    },
    "SecureStorage.internalRemoveItem": (asked: Record<string, unknown>) => ({
      success: secrets.delete(String(asked.prefixedKey)),
    }),
    ...options.answers,
  };

  function emit(plugin: string, event: string, data: unknown = {}): void {
    for (const listener of [...(listeners.get(`${plugin}.${event}`)?.values() ?? [])]) {
      listener(data);
    }
  }

  // The native shell lists each plugin with its methods. This phone has every plugin except those
  // in `without`.
  type Test = (entry: { name: string }) => boolean;
  const hasAny = (names: string[], test: Test) => names.some((name) => test({ name }));
  // These methods may answer one call several times.
  const answersAgain = [
    "ProvisionPlugin",
    "CameramanagerPlugin",
    "CameraManagerVideoStreamingPlugin",
    "NestPlugin",
  ];
  // This plugin's package has a script of its own between the app and these methods.
  const secureStorage = ["internalGetItem", "internalSetItem", "internalRemoveItem"];

  const describePlugin = (isPlugin: Test) => ({
    methods: {
      find(isMethod: Test) {
        const listens = hasAny(["addListener", "removeListener"], isMethod);
        const asks = hasAny(["checkPermissions", "requestPermissions"], isMethod);
        if (listens || (!asks && hasAny(answersAgain, isPlugin))) return { rtype: "callback" };
        const hidden = isPlugin({ name: "SecureStorage" }) && !hasAny(secureStorage, isMethod);
        return hidden ? undefined : { rtype: "promise" };
      },
    },
  });

  function answerCall(call: string, asked: Record<string, unknown>): unknown {
    calls.push({ call, options: asked });
    const answer = answers[call];
    return typeof answer === "function" ? answer(asked) : answer;
  }

  const shell = {
    PluginHeaders: {
      find: (test: Test) =>
        hasAny(options.without ?? [], test) ? undefined : describePlugin(test),
    },
    async nativePromise(plugin: string, method: string, asked: Record<string, unknown> = {}) {
      return answerCall(`${plugin}.${method}`, asked);
    },
    nativeCallback(
      plugin: string,
      method: string,
      asked: Record<string, unknown>,
      listener: Listener,
    ) {
      const event = `${plugin}.${asked.eventName}`;
      if (method === "removeListener") {
        listeners.get(event)?.delete(String(asked.callbackId));
        return undefined;
      }
      lastId += 1;
      if (method === "addListener") {
        listeners.set(event, (listeners.get(event) ?? new Map()).set(String(lastId), listener));
      } else {
        const call = `${plugin}.${method}`;
        waiting.set(call, listener);
        try {
          const result = answerCall(call, asked);
          if (result !== undefined) listener({ result });
        } catch (error) {
          listener(null, error);
        }
      }
      return Promise.resolve(String(lastId));
    },
  };

  const page = globalThis as unknown as Record<string, unknown>;
  const bridge = platform === "ios" ? "webkit" : "androidBridge";
  page[bridge] = platform === "ios" ? { messageHandlers: { bridge: {} } } : {};
  page.Capacitor = Object.assign(page.Capacitor ?? {}, shell);

  const phone = {
    /** Every call that the app made to a plugin, oldest first. */
    calls,
    /** Sets the answer of a method from now on. A function may throw to make the call fail. */
    answer(call: string, answer: PretendAnswer) {
      answers[call] = answer;
    },
    /** Answers the last call of a device plugin's action once more. */
    answerAgain: (call: string, result: unknown) => waiting.get(call)?.({ result }),
    /** Triggers a plugin's event. */
    emit,
    pause: () => emit("App", "pause"),
    resume: () => emit("App", "resume"),
    pressBack: () => emit("App", "backButton", { canGoBack: true }),
    loseNetwork: () =>
      emit("Network", "networkStatusChange", { connected: false, connectionType: "none" }),
    regainNetwork: () =>
      emit("Network", "networkStatusChange", { connected: true, connectionType: "wifi" }),
    /** Delivers a push message. With `tapped`, it came earlier and the user opens it now. */
    push(message: { body?: string; data?: Record<string, unknown> }, tapped = false) {
      if (tapped) {
        emit("PushNotifications", "pushNotificationActionPerformed", { notification: message });
      } else emit("PushNotifications", "pushNotificationReceived", message);
    },
    /** The push service gives the phone a new token. */
    renewPushToken: (value: string) => emit("PushNotifications", "registration", { value }),
    /** Sets up biometrics; without a method the phone has none. */
    setBiometrics(method?: "finger" | "face", recognised = true) {
      answers["NativeBiometric.isAvailable"] = {
        isAvailable: method !== undefined,
        biometryType: { finger: 3, face: 4, none: 0 }[method ?? "none"],
      };
      answers["NativeBiometric.verifyIdentity"] = () => {
        if (!recognised) throw new Error("Not recognised");
      };
    },
    /** Removes the phone, so that the page runs in a plain browser again. */
    remove() {
      delete page[bridge];
    },
  };
  page.pretendPhone = phone;
  return phone;
}
