/*
 * Runs the login, search, adding and live view of cloud cameras against a simulated house and
 * pretend plugins. Requests to the server end up in the simulator, where `sentTypes` reads them. A
 * test waits for a plugin call by its name, looks at its data and answers it with `ok` or `fail`,
 * at a moment of its choice. Messages to the user collect in `told` and playback events in
 * `raised`. The services are shared by all tests, so the hub session is ended before and after
 * each one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { playDevicePlugins } from "@/platform/device_plugins";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { endHub } from "@/services/session/lifetime";
import { cloudCamera } from "@/testing/devices";
import { pretendPhone } from "@/testing/pretend_phone";
import { pretendPlugins } from "@/testing/pretend_plugins";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { cameramanagerAccountService as service } from "./cameramanager_account_service";
import { addCamera, startSniffer } from "./cloud_adding";
import { cameramanagerPlayback as playback } from "./cloud_playback";
import { register } from "./cloud_registration";
import { cloudSession } from "./cloud_session";

const camera = cloudCamera({ CameraId: "camera-1" });
const told: string[] = [];
/**
 * Each entry is the name of an event followed by its arguments.
 */
const raised: unknown[][] = [];
const house = useSimulatedHouse();
let plugins: ReturnType<typeof pretendPlugins>;

const goBack = vi.fn();

// These subscriptions are made once for the whole file, so the records they fill are emptied in
// place before each test.
PubSubService.subscribe("routeBack", goBack);
PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(String(options?.modelParams.message));
});
playback.on("all", (name: string, ...rest: unknown[]) => void raised.push([name, ...rest]));

beforeEach(() => {
  endHub();
  plugins = pretendPlugins();
  told.length = 0;
  goBack.mockClear();
  raised.length = 0;
  const home = house.simulator.house();
  home.add("cloudCamera", "Garden");
  // The service gets its own copy, so that changes to its data can't reach the simulated house.
  externalPartyAccountsService.updateData(structuredClone(home.hub.externalParties));
});
afterEach(() => {
  endHub();
  playDevicePlugins(undefined);
});

/**
 * Joins the values of each request's details in their order. A ping with its session becomes
 * "CameramanagerPing session-1001", while a login is just "CameramanagerLogin".
 */
const sentTypes = () =>
  house.simulator
    .sent("ExternalPartyConnect")
    .map(({ ExternalPartyConnectDetails: details }) =>
      Object.values(details as Record<string, string>).join(" "),
    );

test("the hub's login for cloud cameras is kept alive by one ping a minute, until polling stops", async () => {
  await cloudSession.open();
  expect((await plugins.call("setData")).data).toMatchObject({
    accountUserName: "hub1001@cameras.example",
    cameraDefaultPassword: runtimeService.get("cameramanagerCameraDefaultPassword"),
    sessionId: "session-1001",
  });
  await vi.advanceTimersByTimeAsync(1000);
  // A second login must not start a second series of pings: a minute later, one ping has been
  // sent, not two.
  await cloudSession.open();
  await vi.advanceTimersByTimeAsync(60_000);
  const ping = "CameramanagerPing session-1001";
  const login = "CameramanagerLogin";
  await vi.waitFor(() => expect(sentTypes()).toEqual([login, login, ping]));
  // A lost ping doesn't stop the following ones. `stopPinging` does, even while an answer is
  // awaited.
  house.simulator.faults.add({ status: 503 });
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.advanceTimersByTimeAsync(60_000);
  // Two logins and three pings, including the one that got lost.
  await vi.waitFor(() => expect(sentTypes()).toHaveLength(5));
  cloudSession.stopPinging();
  await vi.advanceTimersByTimeAsync(300_000);
  expect([sentTypes().length, told]).toEqual([5, []]);
});

test("a hub without an account for cloud cameras gets one, and a message says if that fails", async () => {
  externalPartyAccountsService.clearData();
  // Without an account, `open` fails before it sends a request. It also stays silent, since `told`
  // holds just the message of the failed registration at the end.
  expect([await cloudSession.open(), sentTypes()]).toEqual([false, []]);
  expect(await register()).toBe(true);
  expect(sentTypes()).toEqual(["CameramanagerRegister", "CameramanagerLogin"]);
  endHub();
  await vi.advanceTimersByTimeAsync(1000);
  house.simulator.faults.add({ refuse: 147 }, { on: "ExternalPartyConnect" });
  expect(await register()).toBe(false);
  expect(told).toEqual([expect.stringMatching(/^Error adding the camera.+\(600\)$/)]);
});

test("the login for cloud cameras succeeds even if a poll and the user start it at the same time", async () => {
  // Neither call is awaited before the other starts, so the two logins overlap.
  const polled = cloudSession.open();
  const registered = register();
  expect([await polled, await registered, told]).toEqual([true, true, []]);
});

test("if the plugin refuses the login for cloud cameras, the next ping logs in again", async () => {
  await cloudSession.open();
  (await plugins.call("setData")).fail({});
  await vi.waitFor(() => expect(cloudSession.login).toBeUndefined());
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(cloudSession.login).toBeDefined());
  // The last request is the ping, so no separate login has followed it.
  expect(sentTypes().at(-1)).toBe("CameramanagerPing session-1001");
});

test.each([
  ["a new login for cloud cameras gets lost", { status: 503 }, () => cloudSession.open()],
  ["the cloud refuses a ping", { refuse: 147 }, () => vi.advanceTimersByTimeAsync(60_000)],
])(
  "if %s, the view that plays keeps its sound, and the next one logs in again",
  async (_title, fault, goOn) => {
    // The fault is added only after the view has started, so it hits the request that `goOn`
    // causes and not the first login.
    (await play()).ok({ streamer: "S1" });
    await plugins.call("shouldMuteAudio");
    await vi.advanceTimersByTimeAsync(1000);
    house.simulator.faults.add(fault, { on: "ExternalPartyConnect" });
    await goOn();
    await vi.waitFor(() => expect(cloudSession.login).toBeUndefined());
    playback.muteAudio(true);
    // The streamer still takes the mute command although the login is gone, and the user sees no
    // message.
    expect([plugins.calls.at(-1)?.data, told]).toEqual([{ streamer: "S1", isMuted: true }, []]);
    await vi.advanceTimersByTimeAsync(1000);
    playback.startPlaybackLive(camera, true, false, false);
    // The login has to come before the plugin is asked for a new streamer.
    await vi.waitFor(() => expect(sentTypes().at(-1)).toBe("CameramanagerLogin"));
    await vi.waitFor(() => expect(plugins.actions().at(-1)).toBe("initWithVideoServerIp"));
  },
);

test("a ping that the cloud refuses only after a new login doesn't end that login", async () => {
  await cloudSession.open();
  // Holds back the refusal of the coming ping until `answer` is called, which happens after the
  // second login.
  const answer = house.simulator.faults.hold("ExternalPartyConnect", { refuse: 147 });
  await vi.advanceTimersByTimeAsync(60_000);
  await cloudSession.open();
  answer();
  await vi.advanceTimersByTimeAsync(1000);
  // The three requests are the login, the ping and the new login. The late refusal belongs to the
  // old login, so the new one stays.
  expect([sentTypes().length, cloudSession.login]).toEqual([3, expect.anything()]);
});

test("a search for cloud cameras reports each camera that it finds, until a hub switch or logout", async () => {
  const found = vi.fn();
  // The first search fails at the login: it leads back once and shows one message, without calling
  // `found`.
  house.simulator.faults.add({ refuse: 1 }, { on: "ExternalPartyConnect" });
  expect(await startSniffer(found)).toEqual({ kind: "left" });
  expect([goBack.mock.calls.length, told.length]).toEqual([1, 1]);
  await vi.advanceTimersByTimeAsync(1000);
  const search = startSniffer(found);
  const { ok } = await plugins.call("startSniffer");
  ok({ mac: "00:1B" });
  ok({ mac: "00:1C" });
  endHub();
  // The session is over, so this third camera must not reach `found`.
  ok({ mac: "00:1D" });
  expect(await search).toEqual({ kind: "left" });
  expect(found.mock.calls).toEqual([[{ mac: "00:1B" }], [{ mac: "00:1C" }]]);
  // The plugin is told to stop after the session has ended, and the code of a failure at that
  // point is still shown.
  (await plugins.call("stopSniffer")).fail({ code: 602 });
  await vi.waitFor(() => expect(told.at(-1)).toMatch(/^Error adding the camera.+\(602\)$/));
});

/**
 * The serial number must differ from that of `camera`, which is in the list when the adding
 * starts. Otherwise this one would never count as new.
 */
const newCamera = { PkId: 992, Id: 9, Type: 130, serialNumber: "new" };

/**
 * Starts the adding and returns once the plugin has been called. The promise is wrapped in an
 * object, because an async function that returned it directly would wait for it, and it can't
 * settle before the test answers the plugin.
 */
async function add(isPending?: () => void) {
  await cloudSession.open();
  devicesManager.reset([camera]);
  const adding = addCamera("00:1B:44", isPending);
  return { adding, ...(await plugins.call("addCamera")) };
}

test("a new camera is added once the plugin has set it up and the cloud has activated it", async () => {
  const isPending = vi.fn();
  const { adding, data, ok } = await add(isPending);
  expect(data).toEqual({ name: "001B44", zoneName: "001B44", mac: "00:1B:44" });
  // The camera joins the list before the plugin has answered. `isPending` isn't called yet,
  // because the wait for the activation starts after that answer.
  devicesManager.add(new Device({ ...newCamera, AddStatus: "Pending" }));
  expect([service.isAddingCamera, isPending.mock.calls.length]).toEqual([true, 0]);
  ok({});
  await vi.waitFor(() => expect(isPending).toHaveBeenCalledOnce());
  // The plugin's part is over, but the screen stays open until the camera is active.
  expect([service.isAddingCamera, goBack.mock.calls.length]).toEqual([false, 0]);
  devicesManager.updateDeviceAddStatus(newCamera.PkId, "Active");
  const outcome = await adding;
  expect(outcome.kind === "added" && outcome.camera.id).toBe(newCamera.PkId);
  expect(goBack).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(house.simulator.sent("ExternalPartyRefresh")).toHaveLength(1));
});

test("after a hub switch, a camera of the next hub isn't taken for the one that is being added", async () => {
  const { adding, ok } = await add();
  ok({});
  await vi.waitFor(() => expect(service.isAddingCamera).toBe(false));
  endHub();
  // This camera is unknown and active, so it would match if the wait were still running. The end
  // of the session has to stop the wait first.
  devicesManager.reset([new Device({ ...newCamera, AddStatus: "Active" })]);
  expect([await adding, goBack.mock.calls]).toEqual([{ kind: "left" }, []]);
});

// Both errors carry the code 601. Only `isCredentialsValidate: false` tells them apart, and the
// code is then left out of the outcome.
test.each([
  [
    "a camera that the plugin can't add is reported with the error code",
    { code: 601 },
    { kind: "failed", code: 601 },
  ],
  [
    "a camera with an unknown password has to be reset before it can be added",
    { code: 601, isCredentialsValidate: false },
    { kind: "resetRequired" },
  ],
])("%s", async (_title, error, outcome) => {
  const { adding, fail } = await add();
  fail(error);
  expect([await adding, service.isAddingCamera]).toEqual([outcome, false]);
});

/**
 * Returns the plugin call unanswered, so that each test decides when the streamer is ready, or
 * whether the session ends first.
 */
async function play() {
  await cloudSession.open();
  playback.startPlaybackLive(camera, true, false, true);
  return plugins.call("initWithVideoServerIp");
}

test("an error during a cloud camera's live view ends the live view, but doesn't close the screen", async () => {
  const { data, ok } = await play();
  expect(data).toMatchObject({
    serverIp: "192.0.2.10",
    serverPort: 80,
    cameraId: "camera-1",
    highBandwidth: true,
    imagesServerPort: 55555,
  });
  ok({ streamer: "S1" });
  await plugins.call("shouldMuteAudio");
  expect(plugins.actions().slice(-2)).toEqual(["startStreamer", "shouldMuteAudio"]);
  (await plugins.call("onDidStart")).ok({});
  (await plugins.call("onDidReceiveMjpgFrame")).ok({ timestamp: 5 });
  // The plugin reports stream errors as ordinary answers to a call that stays open, hence `ok`
  // under the name `fail`. The code 501 raises a snapshot error, and 402 a stream error.
  const { ok: fail } = await plugins.call("onDidReceiveBadMjpgStream");
  fail(501);
  fail(402);
  expect(raised).toEqual([
    ["cameramanager:streamStart"],
    ["cameramanager:onRecordedVideoTimestamp", 5],
    ["cameramanager:snapshotError"],
    ["cameramanager:streamError", 402, false],
  ]);
  // The error stops the streamer but doesn't delete it. That happens when playback is stopped
  // below.
  expect([playback.isCameraPlaying(), plugins.actions().at(-1)]).toEqual([false, "stopStreamer"]);
  playback.stopPlayback(true);
  expect(plugins.actions().at(-1)).toBe("stopAndDeleteStreamer");
});

test("on Android, a dialog of the phone doesn't end a cloud camera's live view, but leaving the app does", async () => {
  const phone = pretendPhone();
  playback.start();
  await vi.advanceTimersByTimeAsync(1);
  phone.emit("App", "pause");
  // A copy, since `raised` grows when the app is left.
  const duringDialog = [...raised];
  phone.pause();
  // Removed before the check, so that a failing check doesn't leave the pretend phone to the next
  // tests.
  phone.remove();
  expect([duringDialog, raised]).toEqual([[], [["cameramanager:onPause"]]]);
});

test("a camera's live view that is ready only after the logout never starts", async () => {
  const { ok } = await play();
  endHub();
  ok({ streamer: "S1" });
  // A streamer that arrives too late is deleted, so that it doesn't stay behind in the plugin.
  expect((await plugins.call("stopAndDeleteStreamer")).data).toEqual({ streamer: "S1" });
  expect([raised, plugins.actions().includes("startStreamer")]).toEqual([[], false]);
});

test("a camera that is opened during the login for cloud cameras plays after the login as its buttons say, unless it was closed", async () => {
  const login = cloudSession.open();
  // This view is closed before the login is done, so just the second one may reach the plugin. Its
  // settings count: `highBandwidth` is false.
  playback.startPlaybackLive(camera, true, false, false);
  playback.stopPlayback(true);
  playback.startPlaybackLive(camera, false, false, false);
  // No streamer exists yet. The wish is kept and passed on once the plugin has delivered one.
  playback.muteAudio(true);
  await login;
  const { data, ok } = await plugins.call("initWithVideoServerIp");
  expect(data).toMatchObject({ highBandwidth: false });
  expect([raised, told]).toEqual([[], []]);
  expect(plugins.actions()).toEqual(["setData", "initWithVideoServerIp"]);
  ok({ streamer: "S1" });
  expect((await plugins.call("shouldMuteAudio")).data).toMatchObject({ isMuted: true });
});

test("if the login for cloud cameras fails, the camera doesn't play, and a message says so", async () => {
  house.simulator.faults.add({ refuse: 1 }, { on: "ExternalPartyConnect" });
  playback.startPlaybackLive(camera, true, false, false);
  await vi.waitFor(() => expect(raised).toHaveLength(1));
  expect(told).toEqual([expect.stringContaining("(6001)")]);
  // The plugin isn't called at all, not even to create a streamer.
  expect([raised, plugins.calls]).toEqual([[["cameramanager:notLoggedIn"]], []]);
});
