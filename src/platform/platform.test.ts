/*
 * Exercises the platform modules in a plain browser page and on a pretended phone, and checks what
 * the app sees in either place. A test that raises phone events first puts the phone under the
 * page, then registers its listeners, waits a moment, and only then raises them, because an event
 * without a listener is lost. The checks look at what the app's functions return, at what its
 * listeners heard, or at the phone's own log of plugin calls. The current phone sits in one shared
 * variable, so that the cleanup after each test can take it away.
 */
import { afterEach, expect, test, vi } from "vitest";
import { type PretendPhone, type PretendPhoneOptions, pretendPhone } from "@/testing/pretend_phone";
import { isAway, onBackKey, onLeave, onPause, onResume } from "./app_life";
import { getBiometricMethod, verifyBiometrics } from "./biometrics";
import { getDevice } from "./device";
import { callDevicePlugin } from "./device_plugins";
import { hasNetwork, isOnline, onNetworkChange } from "./network";
import { getPushToken, onPushMessage } from "./push";
import { scanQrCode } from "./qr_scanner";
import { lockOrientation } from "./screen";
import { loadSecret, removeSecret, saveSecret } from "./secrets";
import { isNative } from "./shell";
import { startPlatform } from "./start";
import { storage, tabStorage } from "./storage";
import { zolnative } from "./zol_native";

let phone: PretendPhone | undefined;

/**
 * Remembers the new phone for the cleanup. Only the latest one is kept, so a test that makes
 * several has to remove the earlier ones itself.
 */
function usePhone(options?: PretendPhoneOptions): PretendPhone {
  phone = pretendPhone(options);
  return phone;
}

/** Waits until the listeners have reached the native side, which takes a moment. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

// Taking the phone away removes its native bridge from the page, so the next test runs in a
// browser unless it asks for a phone. Values left in localStorage could otherwise decide the
// outcome of a later test.
afterEach(() => {
  phone?.remove();
  phone = undefined;
  localStorage.clear();
  vi.unstubAllGlobals();
});

test("functions that need a phone can also be called in a browser", async () => {
  await startPlatform();
  expect(isNative()).toBe(false);
  expect(getDevice()).toBeUndefined();
  expect(isOnline()).toBe(true);
  expect(await getBiometricMethod()).toBeUndefined();
  onPause(() => {}).remove();
  const answer = vi.fn();
  expect(zolnative.isSettingsEnablePushNotifications(answer)).toBe(true);
  expect(zolnative.isSettingsPushNotificationsAlarmSound(answer)).toBe(true);
  expect(answer).not.toHaveBeenCalled();

  const network = vi.fn();
  const subscription = onNetworkChange(network);
  // The loss is heard and the return is not, because `remove` aborts the one signal that both
  // window listeners share.
  window.dispatchEvent(new Event("offline"));
  subscription.remove();
  window.dispatchEvent(new Event("online"));
  expect(network.mock.calls).toEqual([[false]]);
});

test("the phone reports its model, its network, its back key, and when the app goes to the background", async () => {
  const device = usePhone({ platform: "ios", version: "16.1", model: "iPhone12,1" });
  await startPlatform();
  expect(getDevice()).toEqual({
    platform: "ios",
    version: "16.1",
    model: "iPhone12,1",
    uuid: "pretended-phone",
  });

  const heard: unknown[] = [];
  const subscriptions = [
    onPause(() => heard.push("pause")),
    onResume(() => heard.push("resume")),
    onBackKey(() => heard.push("back")),
    onNetworkChange((online) => heard.push(online)),
  ];
  await settle();
  device.pause();
  device.resume();
  device.pressBack();
  device.loseNetwork();
  expect(isOnline()).toBe(false);
  expect(hasNetwork()).toBe(false);
  // A network that is found but not yet checked: `connected` is still false while the connection
  // type is no longer "none", so the two functions disagree here.
  device.findNetwork();
  expect([isOnline(), hasNetwork()]).toEqual([false, true]);
  device.regainNetwork();
  expect(isOnline()).toBe(true);
  for (const subscription of subscriptions) subscription.remove();
  device.pause();
  device.loseNetwork();
  // Losing, finding and regaining the network give false, false, true, since each status change is
  // passed on even if `connected` stays the same. The pause and the loss after the removal add
  // nothing.
  expect(heard).toEqual(["pause", "resume", "back", false, false, true]);
});

test.each(["android", "ios"] as const)(
  "on %s, a dialog of the phone doesn't count as leaving the app",
  async (platform) => {
    const device = usePhone({ platform });
    await startPlatform();
    const heard: string[] = [];
    // Reads `isAway` at the moment of the event, so the texts also show that the flag has already
    // changed when the listeners run.
    const note = (event: string) => () => heard.push(`${event}, ${isAway() ? "away" : "here"}`);
    const subscriptions = [onLeave(note("left")), onResume(note("back"))];
    await settle();
    device.setBiometrics("finger");
    await verifyBiometrics({ title: "Authentication" });
    await settle();
    expect(isAway()).toBe(false);
    expect(heard).not.toContain("left, away");
    // Empties the array in place, because the listeners hold on to this same array.
    heard.length = 0;
    device.pause();
    device.resume();
    expect(heard).toEqual(["left, away", "back, here"]);
    for (const subscription of subscriptions) subscription.remove();
  },
);

test("the screen is held upright on iPhones only, since Android's turns with the phone from the start", async () => {
  for (const [platform, count] of [
    ["android", 0],
    ["ios", 1],
  ] as const) {
    const device = usePhone({ platform });
    await lockOrientation("portrait");
    expect(device.calls).toHaveLength(count);
    // The two platforms put their bridges under different names, so an Android bridge left behind
    // would still be there beside the iPhone's in the next round.
    device.remove();
  }
});

test("texts follow the iPhone's text size from the start and after each return, up to twice their size", async () => {
  let size = 25.5;
  let isApple = false;
  vi.stubGlobal("CSS", { supports: () => isApple });
  // Stands in for the browser's layout: an element with a font size of its own reports that, and
  // others report `size`, which plays the text size chosen on the phone.
  vi.spyOn(window, "getComputedStyle").mockImplementation(
    ({ style }: Element & Partial<HTMLElement>) =>
      ({ fontSize: style?.fontSize || `${size}px` }) as CSSStyleDeclaration,
  );
  usePhone({ platform: "ios" });
  const { style: root } = document.documentElement;
  root.fontSize = "";
  await startPlatform();
  // Without the CSS support that the stub denies, the page's own text size is left alone.
  expect(root.fontSize).toBe("");
  isApple = true;
  await startPlatform();
  expect(root.fontSize).toBe("150%");
  // The scale is relative to 17 pixels: 25.5 gave 150%. Here 53 would be about 312% and is capped
  // at 200%, while 14 would be about 82% and is raised to 100%.
  for (const [chosen, shown] of [
    [53, "200%"],
    [14, "100%"],
    [17, "100%"],
  ] as const) {
    size = chosen;
    document.dispatchEvent(new Event("visibilitychange"));
    expect(root.fontSize).toBe(shown);
  }
});

test.each([
  ["en-US", "M/d/yyyy", "h:mm a"],
  ["de-DE", "d.M.yyyy", "HH:mm"],
  ["es-ES", "d/M/yyyy", "H:mm"],
])("on a phone set to %s, dates have the pattern %s and times %s", async (locale, date, time) => {
  // Loads the real module even where a mock is registered for it.
  const phone = await vi.importActual<typeof import("./globalization")>("./globalization");
  // Ignores the locale that the caller passes and formats in the phone's. The class is built on
  // the real formatter before `Intl` is replaced below.
  class OfPhone extends Intl.DateTimeFormat {
    constructor(_locale?: string, options?: Intl.DateTimeFormatOptions) {
      super(locale, options);
    }
  }
  vi.stubGlobal("Intl", { DateTimeFormat: OfPhone });
  expect([phone.getLocaleDatePattern(), phone.getLocaleTimePattern()]).toEqual([date, time]);
});

test("a push message is marked as tapped by the user, or as received while the app was open", async () => {
  const device = usePhone();
  expect(await getPushToken()).toBe("pretended-token");
  const heard = vi.fn();
  onPushMessage(heard);
  await settle();
  device.push({ body: "Alarm", data: { panelId: "7" } });
  // Here the text is inside `data`, whose fields are spread over the message's own, so "Door"
  // takes the place of the absent body.
  device.push({ data: { panelId: "8", body: "Door" } }, true);
  const arrivedAt = expect.any(Number);
  expect(heard.mock.calls).toEqual([
    [{ body: "Alarm", panelId: "7", foreground: true, wasTapped: false, arrivedAt }],
    [{ body: "Door", panelId: "8", foreground: false, wasTapped: true, arrivedAt }],
  ]);
});

test.each([
  // Android starts the app anew with the tap that started it before.
  ["counts once on Android, however often the phone reports it", "android", ["a"]],
  ["counts each time on an iPhone, where messages may share an id", "ios", ["a", "a", "a"]],
] as const)("a tap on a push message %s", async (_what, platform, counted) => {
  const device = usePhone({ platform });
  const heard: unknown[] = [];
  onPushMessage(({ name }) => heard.push(name));
  await settle();
  const tap = (name: string) => device.push({ id: `0:${name}`, data: { name } }, true);
  // Android remembers 50 ids. Each round adds 40 new ones, so "a" would drop out after 80 if a
  // repeated tap didn't move it back to the front. The 120 others have distinct ids and count on
  // both platforms.
  for (let round = 0; round < 3; round += 1) {
    tap("a");
    for (let other = 0; other < 40; other += 1) tap(`${round}-${other}`);
  }
  expect(heard.filter((name) => name === "a")).toEqual(counted);
  expect(heard).toHaveLength(counted.length + 120);
});

test("a QR code without a text is skipped, and the scan goes on", async () => {
  const device = usePhone();
  const scanned = scanQrCode();
  await settle();
  // The first code has no `rawValue` and must leave the promise pending; the second settles it.
  for (const barcode of [{ bytes: [195, 40] }, { rawValue: "HOME1001" }]) {
    device.emit("BarcodeScanner", "barcodesScanned", { barcodes: [barcode] });
  }
  expect(await scanned).toBe("HOME1001");
});

test("the phone says which biometric method the app may use, and rejects a face that it doesn't recognise", async () => {
  const device = usePhone();
  expect(await getBiometricMethod()).toBeUndefined();
  device.setBiometrics("face");
  expect(await getBiometricMethod()).toBe("face");
  await verifyBiometrics({ title: "Authentication" });
  expect(device.calls.at(-1)?.options).toMatchObject({ useFallback: false, maxAttempts: 5 });
  device.setBiometrics("face", false);
  await expect(verifyBiometrics({ title: "Authentication" })).rejects.toThrow("Not recognised");
  // Both reports say that biometrics are unavailable and differ only in `errorCode`. Code 1 yields
  // no method, while code 2 still yields "face", so `isAvailable` alone doesn't decide.
  const [refused, locked] = [1, 2];
  const report = { isAvailable: false, biometryType: 2 };
  device.answer("NativeBiometric.isAvailable", { ...report, errorCode: refused });
  expect(await getBiometricMethod()).toBeUndefined();
  device.answer("NativeBiometric.isAvailable", { ...report, errorCode: locked });
  expect(await getBiometricMethod()).toBe("face");
});

test.each([
  ["in a browser", false],
  ["on a phone", true],
])("%s, secrets are saved and removed in the order of the calls", async (_where, native) => {
  const device = native ? usePhone() : undefined;
  // Deliberately not awaited: the load that follows must see the saved value, and further down the
  // removal must win over the save before it.
  void saveSecret("password", "pässword");
  expect(await loadSecret("password")).toBe("pässword");
  void saveSecret("password", "later");
  void removeSecret("password");
  expect(await loadSecret("password")).toBeUndefined();
  const calls = device?.calls.map(({ call }) => call) ?? [];
  expect(calls.includes("SecureStorage.internalSetItem")).toBe(native);
});

test("a secret that the phone can no longer decrypt is treated as missing", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const device = usePhone();
  await saveSecret("password", "pässword");
  // The throw becomes a rejected plugin call, which `loadSecret` has to turn into `undefined`
  // instead of passing it on.
  device.answer("SecureStorage.internalGetItem", () => {
    throw new Error("key lost");
  });
  expect(await loadSecret("password")).toBeUndefined();
});

test("a camera maker's plugin can answer the same call several times", async () => {
  const device = usePhone({ answers: { "ProvisionPlugin.searchCameras": ["one"] } });
  const answered = vi.fn();
  callDevicePlugin("ProvisionPlugin", "searchCameras", { timeout: 5000 }, answered);
  await settle();
  device.answerAgain("ProvisionPlugin.searchCameras", ["two"]);
  // The outer list holds the calls, the next one the arguments of a call, and the innermost is the
  // answer itself. A promise could have delivered only the first.
  expect(answered.mock.calls).toEqual([[["one"]], [["two"]]]);
  expect(device.calls.at(-1)?.options).toEqual({ data: { timeout: 5000 } });
});

test("if the phone has emptied the web view's storage, the app restores it from a second copy at the start", async () => {
  usePhone({
    answers: {
      "Preferences.keys": { keys: ["app-locale"] },
      "Preferences.get": { value: "da" },
    },
  });
  await startPlatform();
  expect(storage.get("app-locale")).toBe("da");
});

test("`tabStorage` keeps a value for one browser tab only, and on a phone even after a restart", () => {
  tabStorage.set("step", "browser");
  expect([tabStorage.get("step"), storage.get("step")]).toEqual(["browser", undefined]);
  tabStorage.remove("step");
  usePhone();
  tabStorage.set("step", "phone");
  // Stands for the restart, which empties the tab's own storage. The value survives, so
  // `tabStorage` must have noticed the phone after it was imported.
  sessionStorage.clear();
  expect(tabStorage.get("step")).toBe("phone");
});
