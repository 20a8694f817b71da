import { beforeEach, expect, test, vi } from "vitest";
import { PubSubService, type Topic } from "@/base/bus";
import { Vent } from "@/base/vent";
import { updateAgent } from "@/services/polling/update_agent";
import { loginRecord } from "@/services/session/login_record";
import type { PollingReply } from "@/wire/polling";
import { appState } from "./app_state";
import { navigationState } from "./navigation_state";

const reply = { Response: 0, panelSettings: { TemperatureUnit: 1 } } as PollingReply;
const loginService = Object.assign(new Vent(), { createFetchListener: vi.fn() });
/**
 * Keeps the last state in `model` as the app state expects. Without that, a repeated alarm would
 * be handled again.
 */
const alarmService = Object.assign(new Vent(), {
  model: undefined as number | undefined,
  handleAlarm: vi.fn((_state: object, alarmState: number) => {
    alarmService.model = alarmState;
  }),
});
const pushHandler = { prepare: vi.fn() };
appState.connect({ loginService, alarmService, pushHandler });
appState.start();

const heard: unknown[] = [];
const topics: Topic[] = [
  "openPopup",
  "hubsServiceRecoverData",
  "setPanelSettingsData",
  "openBlockingLayerPopup",
  "closeBlockingLayerPopup",
];
for (const topic of topics) PubSubService.subscribe(topic, () => heard.push(topic));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  loginRecord.set({ responseData: reply });
  // `startApp` neither checks the session nor starts polling while polling is active, so a test
  // must not inherit it.
  appState.stopPolling();
  loginService.createFetchListener.mockClear();
  // Emptied in place, because the subscriptions above push to this very array.
  heard.length = 0;
});

test("polling begins right after a login, but after a restart only once the stored session is checked", () => {
  // Only sets the flag that makes the next `startApp` skip the session check. That call also
  // removes the flag, so the second `startApp` below acts like a restart.
  loginService.trigger("user:logged");
  appState.startApp();
  expect(updateAgent.firstPollingReceived()).toBe(true);
  expect(heard).toEqual(["setPanelSettingsData", "hubsServiceRecoverData"]);

  appState.stopPolling();
  appState.startApp(true);
  expect(loginService.createFetchListener).toHaveBeenCalledOnce();
  expect(appState.isPollingActive()).toBe(false);
  loginService.trigger("validateCredentialsCompleted");
  expect(appState.isPollingActive()).toBe(true);
  // Push messages are told whether the user has just logged in.
  expect(pushHandler.prepare.mock.calls).toEqual([[true], [false]]);
});

test("a hub switch stops polling and leads to the home screen, where the app starts anew", () => {
  appState.initPolling(reply);
  navigationState.blockNavigation({ key: "screen" });
  location.hash = "#settings";
  PubSubService.publish("hubSwitched", { showSpinner: true });
  expect(appState.attributes).toMatchObject({ polling: false, navigatedFromSwitchHub: true });
  expect(navigationState.guard).toBeUndefined();
  expect(updateAgent.firstPollingReceived()).toBe(false);
  expect(location.hash).toBe("#dashboard");
  // "hubsServiceRecoverData" is absent because the switch itself doesn't call `startApp`.
  expect(heard).toEqual(["openPopup"]);
});

test("a logout ends polling for good", () => {
  appState.initPolling(reply);
  PubSubService.publish("session:logout", {});
  expect(appState.isPollingActive()).toBe(false);
  // No timer may be left that could start another poll.
  expect(vi.getTimerCount()).toBe(0);
});

test("an alarm that several polls return opens only one popup, and none on the home screen", () => {
  const alarm = (AlarmState?: number) =>
    PubSubService.publish("PanelsSynchronizationService:SystemAlarmed", {
      systemState: { AlarmState },
    });
  location.hash = "#dashboard";
  // A poll without an alarm state is ignored. Of the two equal states that follow, only the first
  // is passed on.
  alarm();
  alarm(1);
  alarm(1);
  location.hash = "#history";
  alarm(4);
  expect(alarmService.handleAlarm.mock.calls.map(([, ...rest]) => rest)).toEqual([
    [1, false],
    [4, true],
  ]);
});

test("a process on the hub shows at most 99 percent, since only the hub can end it", () => {
  const progress: number[] = [];
  appState.on("processProgressUpdated", ({ processPercentage }) =>
    progress.push(processPercentage),
  );
  // 0 passes unchanged, 100 is cut to 99, and a negative value isn't relayed at all.
  for (const processPercentage of [0, 100, -1]) {
    const processProgress = { processPercentage, processType: 0, processState: 0 };
    appState.initPolling({ ...reply, hasUpdate: true, processProgress });
  }
  expect(progress).toEqual([0, 99]);
});

test("a notice is shown while the phone is offline", () => {
  const change = (offline: boolean) =>
    PubSubService.publish("onlineService:change", { model: undefined, offline });
  change(true);
  change(false);
  expect(heard).toEqual(["openBlockingLayerPopup", "closeBlockingLayerPopup"]);
});
