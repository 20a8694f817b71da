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

/** A push message. An id that comes again is the same message. */
interface PretendMessage {
  id?: string;
  body?: string;
  data?: Record<string, unknown>;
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
  const isIphone = platform === "ios";
  /** How long an iPhone needs to make the app active when it returns, in milliseconds. */
  const activationTime = 300;
  const listeners = new Map<string, Map<string, Listener>>();
  const secrets = new Map<string, unknown>();
  const waiting = new Map<string, Listener>();
  const calls: { call: string; options: Record<string, unknown> }[] = [];
  let lastId = 0;
  /** Whether the app is in front and takes input. */
  let isActive = true;
  /** Whether a dialog of the phone lies over the app. */
  let isCovered = false;
  let activation: ReturnType<typeof setTimeout> | undefined;

  const answers: Record<string, PretendAnswer> = {
    "Device.getInfo": {
      osVersion: options.version ?? (isIphone ? "17.2.1" : "14"),
      model: options.model ?? (isIphone ? "iPhone13,4" : "Pixel 8"),
    },
    "Device.getId": { identifier: "pretended-phone" },
    "App.getState": () => ({ isActive }),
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

  function setActive(active: boolean): void {
    isActive = active;
    emit("App", "appStateChange", { isActive });
  }

  function leave(): void {
    clearTimeout(activation);
    // On Android the app is paused first, and stops being active once it can't be seen any more. An
    // iPhone reports the two the other way round. Below a dialog, the first has already happened.
    const steps = [() => emit("App", "pause"), () => setActive(false)];
    if (isIphone) steps.reverse();
    for (const step of isCovered ? steps.slice(1) : steps) step();
    isCovered = false;
  }

  function comeBack(): void {
    if (isIphone) {
      emit("App", "resume");
      activation = setTimeout(() => setActive(true), activationTime);
    } else {
      setActive(true);
      emit("App", "resume");
    }
  }

  /**
   * Shows a dialog of the phone until it has been answered. Android pauses the app meanwhile, but
   * lets it stay active. On an iPhone it is the other way round.
   */
  async function showDialog(call: string, asked: Record<string, unknown>): Promise<unknown> {
    if (isIphone && !isActive) throw new Error("Caller is not running foreground.");
    isCovered = true;
    if (isIphone) setActive(false);
    else emit("App", "pause");
    try {
      return await answerCall(call, asked);
    } finally {
      // The app gets the answer just before it is in front again. If the user has left it in the
      // middle of the dialog, it isn't.
      setTimeout(() => {
        if (!isCovered) return;
        isCovered = false;
        setActive(true);
        if (!isIphone) emit("App", "resume");
      });
    }
  }

  function changeNetwork(connected: boolean, connectionType: "none" | "wifi"): void {
    answers["Network.getStatus"] = { connected, connectionType };
    emit("Network", "networkStatusChange", { connected, connectionType });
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
      const isDialog = ["verifyIdentity", "requestPermissions"].includes(method);
      return (isDialog ? showDialog : answerCall)(`${plugin}.${method}`, asked);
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
  const bridge = isIphone ? "webkit" : "androidBridge";
  page[bridge] = isIphone ? { messageHandlers: { bridge: {} } } : {};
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
    /** The user leaves the app, or puts the phone away. */
    pause: leave,
    /** The user comes back. */
    resume: comeBack,
    pressBack: () => emit("App", "backButton", { canGoBack: true }),
    loseNetwork: () => changeNetwork(false, "none"),
    /** Android calls a network "not connected" until it has checked it. */
    findNetwork: () => changeNetwork(false, "wifi"),
    regainNetwork: () => changeNetwork(true, "wifi"),
    /** Delivers a push message. With `tapped`, it came earlier and the user opens it now. */
    push({ id, body, data = {} }: PretendMessage, tapped = false) {
      lastId += 1;
      const message = { id: id ?? `${Date.now()}-${lastId}`, body, data };
      if (!tapped) emit("PushNotifications", "pushNotificationReceived", message);
      else {
        // Android reports a tapped message without its text.
        const notification = isIphone ? message : { id: message.id, data };
        emit("PushNotifications", "pushNotificationActionPerformed", { notification });
      }
    },
    /**
     * The phone hasn't asked the user yet whether the app may show messages. When it asks, the user
     * gives this answer, or closes the question without one.
     */
    answerPushQuestion(answer: "allow" | "refuse" | "close") {
      let receive = "prompt";
      answers["PushNotifications.checkPermissions"] = () => ({ receive });
      answers["PushNotifications.requestPermissions"] = () => {
        // Android would ask again after a first refusal, and says so. It would also ask again after
        // a closed question, but doesn't say so.
        const isFirstRefusal = answer === "refuse" && receive === "prompt" && !isIphone;
        receive = isFirstRefusal ? "prompt-with-rationale" : "denied";
        if (answer === "allow") receive = "granted";
        return { receive };
      };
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
