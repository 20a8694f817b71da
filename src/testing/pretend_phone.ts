/** What a pretended plugin does when it is called: a fixed answer, or one made from the options. */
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

/** Tells the page of them as the shell does. It runs in the page, so it uses nothing from outside. */
export function pretendBars({ top = 0, right = 0, bottom = 0, left = 0 }: Bars): void {
  const tell = () => {
    for (const [side, size] of Object.entries({ top, right, bottom, left })) {
      document.documentElement.style.setProperty(`--safe-area-inset-${side}`, `${size}px`);
    }
  };
  // Before the page has begun, there is nobody to tell.
  if (document.documentElement) tell();
  else document.addEventListener("readystatechange", tell, { once: true });
}

export type PretendPhone = ReturnType<typeof pretendPhone>;

/**
 * Puts a pretended phone under the app, at the place where the shell's native side would be.
 *
 * In a unit test call it before the code that asks for a plugin. In a browser test hand it to the
 * page before the app loads, `page.addInitScript(pretendPhone, { platform: "ios" })`, and reach it
 * there as `window.pretendPhone`; so it uses nothing from outside its own body.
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

  // The shell lists each plugin with its methods. This phone has nearly all that it is asked for.
  type Test = (entry: { name: string }) => boolean;
  const hasAny = (names: string[], test: Test) => names.some((name) => test({ name }));
  // These may answer one call several times.
  const answersAgain = [
    "ProvisionPlugin",
    "CameramanagerPlugin",
    "CameraManagerVideoStreamingPlugin",
    "NestPlugin",
  ];
  // Its package has a script that stands between the app and these methods.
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
    /** Changes what a method answers from now on; a function may throw to refuse. */
    answer(call: string, answer: PretendAnswer) {
      answers[call] = answer;
    },
    /** Answers once more the last call of a device plugin's action. */
    answerAgain: (call: string, result: unknown) => waiting.get(call)?.({ result }),
    /** Raises a plugin's event. */
    emit,
    pause: () => emit("App", "pause"),
    resume: () => emit("App", "resume"),
    pressBack: () => emit("App", "backButton", { canGoBack: true }),
    loseNetwork: () =>
      emit("Network", "networkStatusChange", { connected: false, connectionType: "none" }),
    regainNetwork: () =>
      emit("Network", "networkStatusChange", { connected: true, connectionType: "wifi" }),
    /** A push message arrives; with `tapped` it came earlier and the user now opens it. */
    push(message: { body?: string; data?: Record<string, unknown> }, tapped = false) {
      if (tapped) {
        emit("PushNotifications", "pushNotificationActionPerformed", { notification: message });
      } else emit("PushNotifications", "pushNotificationReceived", message);
    },
    /** Its push service gives the phone another name. */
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
    /** Makes the page a plain browser again. */
    remove() {
      delete page[bridge];
    },
  };
  page.pretendPhone = phone;
  return phone;
}
