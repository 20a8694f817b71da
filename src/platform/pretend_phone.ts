/** What a pretended plugin does when it is called: a fixed answer, or one made from the options. */
export type PretendAnswer = unknown | ((options: Record<string, unknown>) => unknown);

export interface PretendPhoneOptions {
  platform?: "android" | "ios";
  version?: string;
  model?: string;
  /** Answers by "Plugin.method", such as "NativeBiometric.isAvailable". */
  answers?: Record<string, PretendAnswer>;
  /** Plugins that this phone lacks. */
  without?: string[];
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
  type Listener = (data: unknown) => void;
  const platform = options.platform ?? "android";
  const listeners = new Map<string, Map<string, Listener>>();
  const secrets = new Map<string, unknown>();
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

  // The shell lists its plugins with their methods. This one has them all, but for the package of
  // the secure storage, whose own script stands between us and the native methods.
  type Test = (entry: { name: string }) => boolean;
  const hasAny = (names: string[], test: Test) => names.some((name) => test({ name }));
  const methodsOf = (plugin: string) => ({
    find(test: Test) {
      if (hasAny(["addListener", "removeListener"], test)) return { rtype: "callback" };
      if (plugin !== "SecureStorage") return { rtype: "promise" };
      const known = ["internalGetItem", "internalSetItem", "internalRemoveItem"];
      return hasAny(known, test) ? { rtype: "promise" } : undefined;
    },
  });

  const shell = {
    PluginHeaders: {
      find(test: Test) {
        if (hasAny(options.without ?? [], test)) return undefined;
        return { methods: methodsOf(test({ name: "SecureStorage" }) ? "SecureStorage" : "") };
      },
    },
    async nativePromise(plugin: string, method: string, asked: Record<string, unknown> = {}) {
      const call = `${plugin}.${method}`;
      calls.push({ call, options: asked });
      const answer = answers[call];
      return typeof answer === "function" ? answer(asked) : answer;
    },
    nativeCallback(
      plugin: string,
      method: string,
      asked: { eventName: string; callbackId?: string },
      listener: Listener,
    ) {
      const event = `${plugin}.${asked.eventName}`;
      if (method === "removeListener") {
        listeners.get(event)?.delete(asked.callbackId ?? "");
        return undefined;
      }
      lastId += 1;
      listeners.set(event, (listeners.get(event) ?? new Map()).set(String(lastId), listener));
      return String(lastId);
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
