/*
 * Tests login, pings, registration and live playback of cloud cameras against a simulated server
 * and pretended native plugins. Time is fake, so each test moves the clock itself. It then
 * compares the requests sent, the plugin actions, the popup messages in `told` and the playback
 * events in `raised`. The subscriptions that fill those two arrays last for the whole run, so the
 * arrays are emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { playDevicePlugins } from "@/platform/device_plugins";
import { pretendPlugins } from "@/services/cameras/pretend_plugins";
import { Device } from "@/services/devices/device";
import { externalPartyAccountsService } from "@/services/external_party_accounts/external_party_accounts_service";
import { dataModel } from "@/services/session/data_model";
import { endSession } from "@/services/session/session_number";
import { createSimulator, type Simulator } from "../../../../simulator/simulator";
import { accounts, password } from "../../../../simulator/world";
import { cameramanagerAccountService as service } from "./cameramanager_account_service";
import { cameramanagerPlayback as playback } from "./cloud_playback";
import { cloudSession } from "./cloud_session";

const camera = new Device({ PkId: 991, Id: 8, Type: 130, CameraId: "camera-1" });
const told: string[] = [];
const raised: unknown[][] = [];
/**
 * Kept outside `beforeEach` so that it grows from test to test. The longest test moves the clock
 * by about 481 seconds, less than the step of 600, so the next one still starts later.
 */
let now = Date.parse("2026-05-04T08:00:00Z");
let simulator: Simulator;
let plugins: ReturnType<typeof pretendPlugins>;

PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") told.push(String(options?.modelParams.message));
});
playback.on("all", (name: string, ...rest: unknown[]) => void raised.push([name, ...rest]));

beforeEach(() => {
  // Each test later than the one before: the same request at once would count as a double tap.
  now += 600_000;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now });
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  dataModel.session.set({ username: accounts.demo.email, password, panelId: "1001" });
  endSession();
  service.clearData();
  plugins = pretendPlugins();
  // Setting `length` empties the arrays in place, since the subscriptions above push into these
  // same ones.
  told.length = 0;
  raised.length = 0;
  const { hub } = simulator.house();
  simulator.house().add("cloudCamera", "Garden");
  // A deep copy keeps the app's changes out of the simulator's own hub.
  externalPartyAccountsService.updateData(structuredClone(hub.externalParties));
});
afterEach(() => {
  service.clearData();
  playDevicePlugins(undefined);
  vi.useRealTimers();
  // Fails a test about which the simulator complained, even if the test's own expectations held.
  expect(simulator.complaints).toEqual([]);
});

/**
 * Joins the values of each request's details into one text: a ping reads "CameramanagerPing
 * session-1001", a login just "CameramanagerLogin".
 */
const sentTypes = () =>
  simulator
    .sent("ExternalPartyConnect")
    .map(({ ExternalPartyConnectDetails: details }) =>
      Object.values(details as Record<string, string>).join(" "),
    );

test("the login is handed to the plugin and kept alive, by one chain, until polling stops", async () => {
  await service.login();
  expect((await plugins.call("setData")).data).toMatchObject({
    accountUserName: "hub1001@cameras.example",
    cameraDefaultPassword: "60817",
    sessionId: "session-1001",
  });
  // The second login comes a second later, so that it isn't taken for a double tap. It is sent as
  // well, yet the next 60 seconds must bring one ping, not two.
  await vi.advanceTimersByTimeAsync(1000);
  await service.login();
  await vi.advanceTimersByTimeAsync(60_000);
  const ping = "CameramanagerPing session-1001";
  const login = "CameramanagerLogin";
  await vi.waitFor(() => expect(sentTypes()).toEqual([login, login, ping]));
  // A lost ping doesn't end the chain; the end of polling does, also with an answer under way.
  simulator.faults.add({ status: 503 });
  // The lost ping and the one after it raise the count from 3 to 5.
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(sentTypes()).toHaveLength(5));
  service.stopPinging();
  // Five ping intervals pass without a sixth request. `told` is still empty, so the lost ping
  // wasn't shown to the user either.
  await vi.advanceTimersByTimeAsync(300_000);
  expect([sentTypes().length, told]).toEqual([5, []]);
});

test("a hub without an account gets one, and every failure of it is told", async () => {
  externalPartyAccountsService.clearData();
  // Without account data, `login` gives false and sends nothing, whereas `register` sends a
  // registration and then logs in.
  expect([await service.login(), sentTypes()]).toEqual([false, []]);
  expect(await cloudSession.register()).toBe(true);
  expect(sentTypes()).toEqual(["CameramanagerRegister", "CameramanagerLogin"]);
  service.clearData();
  await vi.advanceTimersByTimeAsync(1000);
  simulator.faults.add({ refuse: 147 }, { on: "ExternalPartyConnect" });
  expect(await cloudSession.register()).toBe(false);
  expect(told).toEqual([expect.stringMatching(/^Error adding the camera.+\(600\)$/)]);
});

/**
 * Returns the plugin call that asks for a streamer, still unanswered, so that each test decides
 * what happens before `ok` delivers one.
 */
async function play() {
  await service.login();
  playback.startPlaybackLive(camera, true, false, true);
  return plugins.call("initWithVideoServerIp");
}

test("plays a camera, and tells of an error without leading back once the stream runs", async () => {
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
  const { ok: fail } = await plugins.call("onDidReceiveBadMjpgStream");
  // The same callback takes several errors: 501 is raised as a snapshot error, 402 as a stream
  // error that also stops the streamer.
  fail(501);
  fail(402);
  expect(raised).toEqual([
    ["cameramanager:streamStart"],
    ["cameramanager:onRecordedVideoTimestamp", 5],
    ["cameramanager:snapshotError"],
    ["cameramanager:streamError", 402, false],
  ]);
  expect([playback.isCameraPlaying(), plugins.actions().at(-1)]).toEqual([false, "stopStreamer"]);
  // The error only stopped the streamer; it is deleted here.
  playback.stopPlayback(true);
  expect(plugins.actions().at(-1)).toBe("stopAndDeleteStreamer");
});

test("a stream that comes after the logout is released", async () => {
  const { ok } = await play();
  // The logout falls between the request for a streamer and its answer, so the late "S1" must be
  // deleted and never started.
  endSession();
  service.clearData();
  ok({ streamer: "S1" });
  expect((await plugins.call("stopAndDeleteStreamer")).data).toEqual({ streamer: "S1" });
  expect([raised, plugins.actions().includes("startStreamer")]).toEqual([[], false]);
});

test("nothing plays without the login", () => {
  // No login comes first, so the user gets a message, the event is raised and no plugin is called.
  playback.startPlaybackLive(camera, true, false, false);
  expect(told).toEqual([expect.stringContaining("(6001)")]);
  expect([raised, plugins.calls]).toEqual([[["cameramanager:notLoggedIn"]], []]);
});
