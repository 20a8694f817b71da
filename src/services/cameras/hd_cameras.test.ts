/*
 * Checks how HD cameras are added, played, read, connected to Wi-Fi and removed, with pretend
 * plugins in place of the phone's and a simulated house in place of the server. A test starts an
 * action without awaiting it, picks up the plugin call that this causes, and then answers it,
 * fails it or lets fake time run past the limit. Messages and toasts collect in `told` and the
 * names of open popups in `open`, so a test can also prove that nothing was shown. Both are
 * emptied before each test, together with the hub's data.
 */
import { html, render } from "lit-html";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { messageMarkup } from "@/i18n/markup";
import { leaveHere } from "@/lib/screen_router";
import { enText } from "@/lib/texts";
import { playDevicePlugins } from "@/platform/device_plugins";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import { hdCamera } from "@/testing/devices";
import { pretendPlugins } from "@/testing/pretend_plugins";
import { useSimulatedHouse } from "@/testing/simulated_house";
import { addCamera, isAddingCamera } from "./hd_camera_adding";
import { isCameraPlaying, leavePlayer, startPlayback } from "./hd_camera_player";
import { joinNetwork, searchNetworks } from "./hd_camera_wifi";
import { provisionAccountService as service } from "./provision_account_service";
import { sdCards } from "./sd_card";

/**
 * The UID patterns in the refusal test are written against this value: "HD0+" matches it, and
 * "^LVXX" doesn't.
 */
const uid = "LVHD0000000001A";
/**
 * The stored login is encrypted with a key made of the UID, the panel ID and the app's own key.
 * The playback test gets "admin" and "secret" back only if the app builds the same key.
 */
const key = (panelId = "1001") =>
  `${uid}${panelId}${globalThis.appProperties?.cameraCredentialKey}`;
/**
 * Nothing keeps the controller, so this signal can't be aborted: it stands for a user who stays on
 * the screen.
 */
const staying = new AbortController().signal;

const house = useSimulatedHouse();
let plugins: ReturnType<typeof pretendPlugins>;
let camera: Device;
const told: string[] = [];
const open = new Set<string>();

// Stands in for the app's popups. A message is rendered through the real markup code and then read
// as plain text, so the tests compare what a user would read, without tags.
PubSubService.subscribe("openPopup", ({ popupName, options, opened }) => {
  if (popupName === "message") {
    const shown = document.createElement("p");
    render(html`${messageMarkup(options?.modelParams.message)}`, shown);
    told.push(shown.textContent);
  }
  open.add(popupName);
  // The code that opens a popup gets a handle to close it. Closing removes the name from `open`,
  // which is how the tests notice a spinner that was left behind.
  opened?.({ close: () => void open.delete(popupName), whenGone() {} });
});
PubSubService.subscribe("closePopup", ({ popupName }) => void open.delete(popupName));
PubSubService.subscribe("openToast", (toast) => void told.push(String(toast)));

beforeEach(async () => {
  // Comes before the new pretend plugins, because ending a hub can itself call the plugin, and
  // such calls must not count for the next test.
  endHub();
  plugins = pretendPlugins();
  told.length = 0;
  open.clear();
  // Adding a camera moves on from this screen to "#controls/add". A test can therefore tell from
  // the hash whether the plugin's answer was used.
  location.hash = "#controls/add/manualIpCamera";
  camera = hdCamera({
    Name: "../Drive",
    Uid: uid,
    Username: await enText("admin", key()),
    Password: await enText("secret", key()),
  });
  devicesManager.reset([]);
  externalPartyAccountsService.clearData();
});
afterEach(() => playDevicePlugins(undefined));

/** Adds a camera, up to the moment when it has its new password. */
async function add() {
  // Not awaited here, as it settles only after the registration and a poll, which the tests bring
  // about themselves.
  const added = addCamera(uid, "", staying);
  const { data, ok } = await plugins.call("addCamera");
  const { cameraNewPassword } = data as { cameraNewPassword: string };
  const login = { cameraUsername: "admin", cameraPassword: cameraNewPassword };
  ok({ cameraId: uid, cameraMac: "M1", ...login });
  await vi.waitFor(() => expect(location.hash).toBe("#controls/add"));
  // The promise is wrapped in an object because an async function that returned it directly would
  // wait for it to settle.
  return { added, data };
}

const registrations = () => house.simulator.sent("ExternalPartyConnect");

test("a new camera gets a password of its own, and is registered with the hub ten seconds later", async () => {
  const { added, data } = await add();
  // The time zone is in seconds and negative east of Greenwich: two hours ahead of UTC gives -120
  // minutes, so -7200.
  expect(data).toEqual({
    cameraType: 2,
    cameraId: uid,
    cameraMac: "",
    cameraUsername: runtimeService.get("provisionCameraDefaultUsername"),
    cameraPassword: runtimeService.get("provisionCameraDefaultPassword"),
    cameraNewPassword: expect.stringMatching(/^\w{15}$/),
    timezone: new Date().getTimezoneOffset() * 60,
    now: 0,
  });
  expect(isAddingCamera()).toBe(true);
  await vi.advanceTimersByTimeAsync(9000);
  expect(registrations()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  // The login is encrypted after the ten seconds are over, which takes no fake time, so the
  // request has to be waited for.
  await vi.waitFor(() => expect(registrations()).toHaveLength(1));
  const [{ ExternalPartyConnectDetails: details }] = registrations() as [
    { ExternalPartyConnectDetails: Record<string, string> },
  ];
  expect(details).toMatchObject({ CameraUid: uid, CameraMacAddress: "M1" });
  // The new password may reach the hub only in encrypted form, so its plain text must not occur
  // anywhere in the request.
  expect(JSON.stringify(details)).not.toContain((data as typeof details).cameraNewPassword);
  expect(open).toContain("AddIpCameraManagerPopup");
  // Plays the poll that shows the new camera. Until the hub lists a camera with this UID, `added`
  // stays pending and the progress popup stays open.
  devicesManager.reset([camera]);
  expect(await added).toBe(true);
  expect([...open]).toEqual([]);
});

/**
 * From here on the session belongs to panel 1002, so a registration that is still sent would put
 * the camera on the wrong hub.
 */
function switchHub() {
  dataModel.session.set({ panelId: "1002" });
  endHub();
}

test.each<[string, () => void]>([
  ["the camera restarts", switchHub],
  [
    "the camera's password is being encrypted",
    () => {
      // Switches hubs in the middle of the encryption, when the ten seconds are over but the
      // request hasn't been sent. The empty result would matter only if adding went on regardless.
      vi.spyOn(crypto.subtle, "encrypt").mockImplementationOnce(async () => {
        switchHub();
        return new ArrayBuffer();
      });
      vi.advanceTimersByTime(10_000);
    },
  ],
])(
  "a new camera isn't added to the next hub if the user switches hubs while %s",
  async (_when, leave) => {
    const { added } = await add();
    leave();
    expect(await added).toBe(false);
    // Runs past both the ten-second pause and the 180 seconds of waiting for a poll, so that a
    // step that was merely postponed would show up.
    await vi.advanceTimersByTimeAsync(200_000);
    expect([registrations(), told, [...open]]).toEqual([[], [], []]);
  },
);

test("if no poll shows the new camera in time, a message says that adding it failed", async () => {
  const { added } = await add();
  await vi.advanceTimersByTimeAsync(10_000);
  await vi.waitFor(() => expect(registrations()).toHaveLength(1));
  // The wait for a poll may begin only after the clock was moved. Each retry therefore moves it by
  // another three minutes, until the message appears.
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(180_000);
    expect(told).toEqual([expect.stringContaining("Error adding the camera")]);
  });
  expect(await added).toBe(false);
  expect([...open]).toContain("message");
  expect([...open]).not.toContain("AddIpCameraManagerPopup");
});

// The hub has the camera in all three rows, so the pattern alone decides. "([" isn't a valid
// regular expression, and in that case the app falls back on its own list of devices.
test.each([
  [
    "a camera is refused if its UID doesn't match the server's pattern for UIDs",
    "^LVXX",
    "UID not valid",
  ],
  [
    "if a camera's UID matches the server's pattern, the app doesn't check whether the hub has the camera already",
    "HD0+",
    undefined,
  ],
  [
    "if the server's pattern for UIDs can't be read, a camera that the hub has already is refused",
    "([",
    "This device is already in the system.",
  ],
])("%s", async (_title, UidRegex, refusal) => {
  devicesManager.reset([camera]);
  externalPartyAccountsService.updateData({ Provision: { UidRegex } });
  const added = addCamera(uid, "", staying);
  if (refusal) {
    expect(await added).toBe(false);
    // The empty list of calls shows that the refusal comes before the camera is contacted.
    expect([told, plugins.calls]).toEqual([[refusal], []]);
    return;
  }
  // The second row gets as far as the plugin. Error 5 then ends up in the message as " (5)", which
  // `withCode` puts behind the text.
  (await plugins.call("addCamera")).fail({ action: "addCamera", errorCode: 5 });
  expect(await added).toBe(false);
  expect(told).toEqual([expect.stringMatching(/Error adding the camera.+\(5\)$/)]);
});

test("adding a camera that doesn't answer ends after 30 seconds, and a later answer is ignored", async () => {
  const added = addCamera(uid, "", staying);
  const { ok } = await plugins.call("addCamera");
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await added).toBe(false);
  expect(plugins.actions()).toEqual(["addCamera", "disconnectCamera"]);
  // By now the app has given up and disconnected. Using this answer would change the screen and
  // register a camera whose failure the user was already told about.
  ok({ cameraId: uid, cameraMac: "", cameraUsername: "admin", cameraPassword: "new" });
  await vi.advanceTimersByTimeAsync(200_000);
  expect([location.hash, registrations(), told.length]).toEqual([
    "#controls/add/manualIpCamera",
    [],
    1,
  ]);
});

test('a camera that is named "../Drive" can\'t save its snapshots in another folder', async () => {
  const playing = startPlayback(camera);
  const { data, ok } = await plugins.call("playLiveVideo");
  // The plugin gets the name unchanged for display, but a cleaned one for the file: "../Drive"
  // becomes ".._Drive" when the slash is replaced, and "__Drive" when the leading dots are. The
  // space before it separates it from the folder's name.
  expect(data).toMatchObject({
    cameraUsername: "admin",
    cameraPassword: "secret",
    cameraName: "../Drive",
    snapshotSaveFileName: expect.stringMatching(/ __Drive$/),
  });
  expect(open).toContain("spinner");
  ok({ state: "started" });
  await playing;
  expect([isCameraPlaying(), [...open]]).toEqual([true, []]);
  // The plugin answers the same call again when the player closes. The toast about a cancelled
  // download is for recordings, so a live view ends without one.
  ok({ state: "stopped", isDownloadInProgress: true });
  expect([isCameraPlaying(), told]).toEqual([false, []]);
});

test("a live view that is still opening when the server ends the session is closed as soon as it starts", async () => {
  const playing = startPlayback(camera);
  const { ok } = await plugins.call("playLiveVideo");
  leavePlayer();
  await playing;
  ok({ state: "started" });
  expect(isCameraPlaying()).toBe(false);
  // The first stop comes from `leavePlayer`, as the player counts as open from the moment it is
  // requested. The second is the reply to the late "started", which would otherwise leave a video
  // running after the session.
  expect(plugins.actions()).toEqual(["playLiveVideo", "stopLiveVideo", "stopLiveVideo"]);
});

test("a video that starts after the time limit still plays, but is closed if the user has logged out", async () => {
  const playing = startPlayback(camera, { filePath: "20260501083000_0100000" });
  const { ok } = await plugins.call("sdCardPlayRecordedVideo");
  await vi.advanceTimersByTimeAsync(30_000);
  await playing;
  expect(told).toEqual([expect.stringContaining("An error occurred while playing")]);
  // The time limit ends the wait and shows the error, but `later` still listens, so this answer
  // marks the player as playing again.
  ok({ state: "started" });
  expect(isCameraPlaying()).toBe(true);

  endHub();
  // Skips the call that opened the video. The player is stopped before the connection to the
  // camera is dropped.
  expect(plugins.actions().slice(1)).toEqual(["stopLiveVideo", "disconnectCamera"]);
  // Once the user has logged out, the same answer is too late: it closes the player instead of
  // marking it as playing.
  ok({ state: "started" });
  expect(isCameraPlaying()).toBe(false);
  expect(plugins.actions().at(-1)).toBe("stopLiveVideo");
});

// A failure to connect gets a code behind its text, with a general one if the plugin gives none.
// Error 8 has a message of its own without a code, and an error without a state falls through to
// the default text.
test.each([
  [
    "if the app can't reach a camera to read its SD card, the message has the error code",
    { state: "connect", errorCode: 6 },
    /later\. \(6\)$/,
  ],
  [
    "if the app can't reach a camera to read its SD card and gets no error code, the message has a general code",
    { state: "connect" },
    /\(4294967295\)$/,
  ],
  [
    "if the app can't reach a camera to read its SD card because of error 8, the message asks to reset the camera",
    { state: "connect", errorCode: 8 },
    /^Can't connect.+again\.$/,
  ],
  [
    "if an SD card can't be read for an unknown reason, the message has no code",
    {},
    /^Could not connect/,
  ],
])("%s", async (_title, error, message) => {
  const read = sdCards.read(camera);
  (await plugins.call("sdCardGetSettings")).fail(error);
  expect(await read).toBeUndefined();
  expect(told).toEqual([expect.stringMatching(message)]);
});

test("the message about a camera that can't be reached shows the markup of its language, with the code behind it", async () => {
  const { IpCameraFailed } = texts.ipCameraManagerSection.popups;
  // The text is replaced through its getter, with markup as some languages have it. The line break
  // leaves no space in the plain text, hence "kamera.Prøv" in the result.
  vi.spyOn(IpCameraFailed, "message", "get").mockReturnValue("<b>Intet kamera.</b><br>Prøv igen.");
  const read = sdCards.read(camera);
  (await plugins.call("sdCardGetSettings")).fail({ state: "connect", errorCode: 6 });
  await read;
  expect(told).toEqual(["Intet kamera.Prøv igen. (6)"]);
});

test("if a camera answers late about its SD card, the app still uses the answer", async () => {
  const read = sdCards.read(camera, true);
  const { ok } = await plugins.call("sdCardGetSettings");
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await read).toBeUndefined();
  ok({ sdCardStatus: 1 });
  expect([told, sdCards.held.card]).toEqual([[], { sdCardStatus: 1 }]);
});

test("if a camera answers late about its SD card, but the user has opened another camera, the answer is ignored", async () => {
  void sdCards.read(camera, true);
  const { ok } = await plugins.call("sdCardGetSettings");
  await vi.advanceTimersByTimeAsync(15_000);
  // The card that is held belongs to the camera opened last. This second read stays unanswered, so
  // anything held at the end could only come from the first camera.
  void sdCards.read(hdCamera({ ...camera.attributes, PkId: 992 }));
  ok({ sdCardStatus: 1 });
  expect(sdCards.held.card).toBeUndefined();
});

// Each row ends the first camera's call in its own way, after the user has left and the other
// camera's list has arrived.
test.each<[string, (call: Awaited<ReturnType<typeof plugins.call>>) => unknown]>([
  ["sends its list late", ({ ok }) => ok([{ filePath: "20260501083000_0100000" }])],
  ["can't be reached", ({ fail }) => fail({ state: "connect" })],
  ["doesn't answer in time", () => vi.advanceTimersByTimeAsync(45_000)],
])(
  "the user can leave while a camera lists its recordings, and if it %s, there is no message and another camera's list stays",
  async (_end, end) => {
    document.body.innerHTML = `<div class="js-main-container"></div>`;
    const covered: unknown[] = [];
    const { remove } = PubSubService.subscribe("openPopup", ({ options }) => {
      covered.push(options?.container);
    });
    const list = sdCards.list(camera);
    const slow = await plugins.call("sdCardGetRecordedVideos");
    // The popup covers the main container rather than the whole page, which leaves the rest of the
    // screen usable for going back.
    expect(covered).toEqual([document.body.firstElementChild]);
    remove();
    leaveHere();
    const other = hdCamera({ ...camera.attributes, PkId: 992 });
    const otherList = sdCards.list(other);
    await vi.waitFor(() => expect(plugins.calls).toHaveLength(2));
    // Both cameras use the same action, so the second call is picked by its position.
    plugins.calls[1]?.ok([]);
    expect(await otherList).toBe(true);
    await end(slow);
    // The other camera has an empty list, so a recording that slipped in from the first camera
    // would show here.
    expect([await list, sdCards.recordingsOf(other), told]).toEqual([false, [], []]);
  },
);

test("if the user has left while a camera's SD card is read, no message says that it failed", async () => {
  const read = sdCards.read(camera);
  const { fail } = await plugins.call("sdCardGetSettings");
  leaveHere();
  // The same error gives a message with a general code when the user stays.
  fail({ state: "connect" });
  expect([await read, told]).toEqual([undefined, []]);
});

test("half a minute after the start of formatting, the SD card can be read again and the spinner closes", async () => {
  const formatted = sdCards.format(camera);
  // The answer only confirms that formatting has begun. The card counts as busy for another 30
  // seconds, which also keeps the spinner open.
  (await plugins.call("sdCardFormat")).ok({});
  expect([sdCards.held.isFormatting, [...open]]).toEqual([true, ["spinner"]]);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await formatted).toBe(true);
  expect([sdCards.held.isFormatting, [...open], told]).toEqual([false, [], []]);
});

test("if a camera connects to the Wi-Fi only after the app has shown an error, the app still notices the connection", async () => {
  const joined = vi.fn();
  const joining = joinNetwork(camera, "M2", "pass", joined);
  const { data, ok } = await plugins.call("setWifi");
  expect(data).toMatchObject({ cameraId: uid, mac: "M2", password: "pass" });
  await vi.advanceTimersByTimeAsync(10_000);
  await joining;
  expect([[...open], told]).toEqual([["message"], ["Wi-Fi Error. Please try again later."]]);
  // `joined` wasn't called when the ten seconds ran out, so the single call comes from this late
  // answer.
  ok({});
  expect(joined).toHaveBeenCalledOnce();
});

test("Wi-Fi networks are listed by name, the strongest of the same name first, and those without a name are left out", async () => {
  const search = searchNetworks(camera, staying);
  // A missing strength counts as 0, so that "Home" comes after the ones with 88 and 9. Strength is
  // compared only between networks of the same name.
  const network = (ssid?: string, dbm0?: number) => ({ ssid, dbm0, mac: "M", security: 4 });
  (await plugins.call("searchWifi")).ok([
    network("Shed"),
    network(),
    network("Home"),
    network("Home", 9),
    network("Home", 88),
  ]);
  expect((await search)?.map(({ ssid, dbm0 }) => [ssid, dbm0])).toEqual([
    ["Home", 88],
    ["Home", 9],
    ["Home", undefined],
    ["Shed", undefined],
  ]);
});

test("a camera gets its default password back once the server has removed the camera from the hub", async () => {
  house.simulator.house().add("hdCamera", "Drive", { Id: 8 });
  await service.externalPartyDisconnect(camera);
  expect((await plugins.call("deleteCamera")).data).toMatchObject({
    cameraPassword: "secret",
    cameraNewPassword: runtimeService.get("provisionCameraDefaultPassword"),
  });
  await vi.advanceTimersByTimeAsync(1000);
  // The server no longer has the camera and doesn't accept this request, so the plugin gets no
  // second "deleteCamera".
  await service.externalPartyDisconnect(camera);
  expect(plugins.actions()).toEqual(["deleteCamera"]);
});
