/*
 * Tests the settings page of a device, and several screens that belong to it, against a simulated
 * house. A test first fills the app with devices, by a poll of the simulator or with a made-up
 * record, then opens a page on the device's draft, edits that draft or taps something, and lets
 * fake time pass so that requests and answers can run. What happened is read from three places:
 * the requests that reached the simulator, the messages gathered in `words`, and the address in
 * `location.hash`. The page and the services are shared by the tests, so the hooks have to reset
 * them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import type { OpenPopupMessage } from "@/lib/popups";
import { findPlace } from "@/modules/main/addresses";
import { settingsOf } from "@/modules/main/devices/kinds";
import { getCurrentWiFiNetwork } from "@/services/cameras/hd_camera_wifi";
import { sdCards } from "@/services/cameras/sd_card";
import { devicesManager } from "@/services/devices/devices_manager";
import { type DeviceDraft, editedDevice } from "@/services/devices/edit/edited_device";
import { kindNameOf, nodeKinds } from "@/services/devices/kinds";
import type { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { appState } from "@/services/navigation/app_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { dataHandler } from "@/services/polling/data_handler";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { rules } from "@/services/rules/rules";
import { pincodeService } from "@/services/session/pincode_service";
import { userManager } from "@/services/users/user_manager";
import { type } from "@/testing/form";
import { pretendPhone } from "@/testing/pretend_phone";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import type { PollingReply } from "@/wire/polling";
import type { RuleRecord } from "@/wire/rules";
import { addZwaveController } from "../../../../../simulator/devices";
import type { Simulator } from "../../../../../simulator/simulator";
import { password } from "../../../../../simulator/world";
import { setAttributes } from "../../../../../simulator/zwave_nodes";
import ChangeNetworkStatus from "./change_network_status";
import DeviceSecurityMode from "./device_security_mode";
import DeviceView from "./device_view";
import LockSensorLockedPosition from "./lock_sensor_locked_position";
import LockSensorReportingInterval from "./lock_sensor_reporting_interval";
import MimoGeneralInput from "./mimo_general_input";
import MimoGeneralOutput from "./mimo_general_output";
import MimoInputOutput from "./mimo_input_output";

// With `spy`, the module keeps its own code but its exports become spies. That lets a single test
// replace an answer with `mockResolvedValue`.
vi.mock("@/services/cameras/hd_camera_wifi", { spy: true });

const { deviceTypes, errors } = codes;
const house = useSimulatedHouse();
/**
 * The subscribers below write into this one array, so it is emptied in place and not replaced.
 * Many tests compare it as a whole, which also proves that no second message was shown.
 */
const words: string[] = [];
PubSubService.subscribe("openToast", (text) => words.push(String(text)));
// Popups with other names, such as a question whether to discard changes, don't count as messages.
PubSubService.subscribe("openPopup", ({ popupName, options }) => {
  if (popupName === "message") words.push(String(options?.modelParams.message));
});
// The services are singletons and are wired up once for the whole file. What a test puts into them
// must be cleared by a hook or by the test itself.
dataHandler.connect({ devices: devicesManager });
dataHandler.start();
installationToolService.start();
updateAgent.connect({ installation: installationToolService });

/**
 * Unset until the first call of `open`, which therefore uses `?.` to remove the page before. A
 * test may remove the page itself, and `afterEach` then removes it a second time.
 */
let page: DeviceView;

beforeEach(() => {
  panelCapabilitiesService.updateData([
    { type: 16, value: true },
    { type: 1024, value: true },
  ]);
  panelConfigurationsService.setAccessCodeLength("0000");
  // Tests tell from the address whether the page has closed: it is still this one if not, and
  // "#controls" after a successful save. The number doesn't have to match the device that `open`
  // shows.
  location.hash = "#controls/device/1";
  words.length = 0;
});

afterEach(() => {
  page.remove();
  // Some tests restrict what the user may do, and one of them also sets up a user. Both would
  // otherwise carry over to the next test.
  panelServicePackage.clear();
  userManager.reset([]);
});

/**
 * Opens the page of the device whose PkId is `key`, in place of the page before. The page edits
 * the draft that `editedDevice` returns, so `page.model` is what a save will send. No router runs
 * here, hence the call of `onShow` by hand. The element isn't put into the document; tests that
 * depend on that append it themselves.
 */
function open(key: number): DeviceView {
  page?.remove();
  const model = editedDevice.setEditItemOnTheSide(key) as DeviceDraft;
  page = new DeviceView({ model }).render();
  page.onShow();
  return page;
}

/**
 * Opens the page of a made-up device with the given type. `fields` is spread last, so it can
 * replace the defaults, as `{ isLockout: true }` does for a locked keypad.
 */
function openKind(Type: number, fields: Partial<DeviceRecord> = {}): DeviceView {
  const device = { PkId: 77, Id: 7, Type, Name: "It", PanelId: 1001, ...fields } as DeviceRecord;
  // The app gets a copy, so that nothing it does to the record can change the simulated house.
  const repeater = house.simulator.house().device("Garage");
  devicesManager.updateData([structuredClone(repeater), device], [], { overwrite: true });
  return open(77);
}

/**
 * Returns the titles of the rows and buttons below the name. Rows that can't be tapped are in
 * brackets.
 */
function shown(): string {
  // The matches come in the order of the document, whichever part of the selector they fit, so the
  // result shows the order on the page as well.
  const parts = page.el.querySelectorAll<HTMLElement>(
    ".row, .section-header h2, .stack .stack > .button",
  );
  return Array.from(parts, (part) => {
    // Headings and buttons have no ".row-title", so their whole text is taken.
    const text = (part.querySelector(".row-title") ?? part).textContent?.trim() ?? "";
    // A row that is a plain div can't be tapped, and neither can a disabled one. A div row with
    // the title "Role" becomes "(Role)", while a link with that title stays "Role".
    const isStill = part.matches("div.row, .is-disabled");
    return isStill ? `(${text})` : text;
  }).join(" | ");
}

/**
 * Groups of rows that several kinds of device share. They are joined into the expected text, so
 * their order and spelling must match the page exactly.
 */
const armed = "Settings | Arm modes | Detection Behavior";
const tested = "Connected to | test signal strength";
const info = "HD Camera Info";

// The last entry of a case adds fields to the device's record. The whole text is compared, so a
// row that is added, lost or moved makes a case fail. The type of the kind is taken from
// `deviceTypes`, which turns a misspelled kind into a type error.
test.each<[device: string, keyof typeof deviceTypes, string, Partial<DeviceRecord>?]>([
  ["a motion detector", "PirMotionDetector", `${armed} | Pet immune installed | ${tested}`],
  ["a camera detector", "PhotoPir", `${armed} | Pet immune installed | ${tested}`],
  ["a door sensor", "MagneticContact", `${armed} | Chime | ${tested}`],
  ["a security transmitter", "UniversalTransmitterSecurity", `${armed} | Chime | ${tested}`],
  ["a transmitter", "UniversalTransmitter", `Settings | ${tested}`],
  ["a smoke alarm", "SmokeDetector", `Settings | ${tested}`],
  ["a flood detector", "WaterLeakageDetector", `Settings | ${tested}`],
  ["a siren", "Siren", `Settings | ${tested}`],
  ["a key fob", "KeyFob", "Settings | Connected to"],
  ["a keypad with a tag reader", "TagReaderKeypad", `Settings | Passcode length | ${tested}`],
  [
    "a locked keypad with a tag reader",
    "TagReaderKeypad",
    "Settings | Passcode length | Connected to | Press to unlock | test signal strength",
    { isLockout: true },
  ],
  ["an indoor tag reader", "TagReader", `Settings | Passcode length | Indoor | ${tested}`],
  [
    "an outdoor tag reader",
    "TagReader",
    `Settings | Passcode length | Outdoor | Doorbell | ${tested}`,
    { isOutdoorMode: true },
  ],
  ["a tag", "Tag", "Settings | Passcode"],
  [
    "a cloud camera",
    "CameramanagerCamera",
    `Settings | Wi-Fi Network | Firmware Upgrade | Video Transmission | ${info} | (Model) | (MAC Address)`,
    { Available: true, SupportsWirelessMode: true },
  ],
  [
    "an offline cloud camera",
    "CameramanagerCamera",
    `Settings | (Firmware Upgrade) | Video Transmission | ${info} | (Model) | (MAC Address)`,
    { Available: false },
  ],
  [
    "an HD camera",
    "ProvisionCamera",
    `Settings | Wi-Fi Network | SD Card | Synch with phone time | ${info} | (UID) | (MAC Address)`,
  ],
])("the page of %s has exactly the settings meant for it", (_device, kind, rows, fields) => {
  openKind(deviceTypes[kind], fields);
  expect(shown()).toBe(rows);
});

// An empty text means that even the heading "Settings" is absent, because `shown` includes section
// headings.
test.each<[device: string, keyof typeof deviceTypes, Partial<DeviceRecord>?]>([
  ["an offline tag reader", "TagReader", { hasSupervisionFault: true }],
  ["a shock sensor", "ShockSensor"],
  ["a keypad without a tag reader", "Keypad"],
  ["an IP camera", "IpCamera"],
])("the page of %s has no settings", (_device, kind, fields) => {
  openKind(deviceTypes[kind], fields);
  expect(shown()).toBe("");
});

test("the pages of Z-Wave devices and extenders have exactly the settings meant for them", async () => {
  house.simulator.house().addRules();
  await house.takeDevices();
  const cases: Record<string, string> = {
    "Garden lights": "Settings | Swap On/Off",
    Desk: "Settings | Display as Power Strip",
    "Dining table": "",
    "Z-Wave controller": "Settings | (Chip type) | (Role)",
    "MIMO-4": "Settings | Set as smoke cannon | Input #1 | Input #2 | Output #1 | Output #2",
    "LOCK SENSOR-2": "Settings | Locked position | Reporting interval | LED indication",
    Garage: "Settings | (Ethernet) | (SIM)",
  };
  // The pages are checked in one test, so the name is passed to `expect` to tell which of them
  // failed.
  for (const [name, rows] of Object.entries(cases)) {
    open(findHeld(name).get("PkId") ?? 0);
    expect(shown(), name).toBe(rows);
  }
});

test("the Z-Wave controller of the hub can join and leave another network, but not that of an extender", async () => {
  const { hub } = house.simulator.house();
  const PanelId = Number(hub.repeaters[0]?.panelState?.PanelId);
  // The added controller gets the PanelId of the hub's first extender, which makes it a device of
  // that extender and not of the hub.
  Object.assign(addZwaveController(hub), { PanelId, Name: "Garage controller" });
  const isGuest = { CONTROLLER_IS_REAL_PRIMARY: "False", CONTROLLER_IS_SUC: "False" };
  // Both controllers get the same attributes, so the panel that they belong to has to make the
  // difference between them.
  for (const device of hub.devices) setAttributes(device, isGuest);
  await house.takeDevices();
  const actions = ["Join existing network", "Primary", "Exclude network"];
  // Returns the rows of the page, followed by those of the three actions whose names appear on the
  // page or on the screen of the role. The actions keep the order of `actions`, so the result can
  // be compared as a whole.
  const offers = (name: string) => {
    const key = Number(findHeld(name).id);
    // The screen of the role can also be reached by its address.
    const model = editedDevice.setEditItemOnTheSide(key) as DeviceDraft;
    const role = new ChangeNetworkStatus({ model }).render().el.textContent ?? "";
    // `open` has to run before `shown`, which reads the page that `open` has stored.
    const text = (open(key).el.textContent ?? "") + role;
    return [shown(), ...actions.filter((action) => text.includes(action))];
  };
  const rows = "Settings | (Chip type) |";
  expect(offers("Z-Wave controller")).toEqual([`${rows} Role`, ...actions]);
  // The role is in brackets and no action follows, so the screen of the role offers none either,
  // although it was rendered directly.
  expect(offers("Garage controller")).toEqual([`${rows} (Role)`]);
});

test("each setting that is saved for a Z-Wave device can be changed on the device's page", async () => {
  house.simulator.house().addSamples();
  await house.takeDevices();
  for (const [kind, row] of Object.entries(nodeKinds)) {
    const device = devicesManager.find((each) => kindNameOf(each) === kind);
    // A kind without a device among the samples is skipped, so passing says nothing about that
    // kind.
    if (!device) continue;
    const offered = settingsOf(device).flatMap((part) => part.fields ?? []);
    // The page may offer more fields than the kind saves, but not fewer. A kind without "saves"
    // gives an empty list, which any offer satisfies.
    expect(offered, kind).toEqual(expect.arrayContaining("saves" in row ? [...row.saves] : []));
    open(Number(device.id));
    for (const link of page.el.querySelectorAll("a.row")) {
      // The first character is the "#" of the link, which `findPlace` is not given.
      const address = link.getAttribute("href")?.slice(1) ?? "";
      expect(findPlace(address), address).toBeDefined();
    }
  }
});

test("an HD camera's page shows its Wi-Fi network and SD card only once the camera has answered", async () => {
  vi.mocked(getCurrentWiFiNetwork).mockResolvedValue({ ssid: "" });
  vi.spyOn(sdCards, "read").mockResolvedValue({ sdCardStatus: 0 } as never);
  openKind(deviceTypes.ProvisionCamera);
  // Nothing has been awaited since the page was opened, so the answers can't have arrived yet,
  // although their promises are already resolved. The step in time below lets them through.
  expect(page.el.textContent).not.toMatch(/None|Missing/);
  await vi.advanceTimersByTimeAsync(10);
  expect(page.el.textContent).toMatch(/Wi-Fi Network\s*None\s*SD Card\s*Missing/);
});

test("a device's setting that isn't known yet is shown neither as on nor as off", () => {
  // After this the settings are unknown, which has to look different from the empty report further
  // down: unknown shows no state, while a setting missing from a report shows "Disabled".
  panelConfigurationsService.clear();
  openKind(deviceTypes.TagReaderKeypad);
  expect(page.el.textContent).not.toContain("Disabled");
  // The hub has reported its settings, and this isn't one of them.
  panelConfigurationsService.updateData([]);
  openKind(deviceTypes.TagReaderKeypad);
  expect(page.el.textContent).toContain("Disabled");
  openKind(deviceTypes.SmartRepeater);
  expect(page.el.textContent).not.toMatch(/ON|OFF/);
  // Each panel state gets a page of its own. If it isn't known whether the main power is
  // connected, no battery may appear; if it is known to be disconnected, one does. Hence 0 and 1.
  const batteries = [{}, { IsMainPowerConnected: false }].map((panelState) => {
    openKind(deviceTypes.SmartRepeater, { panelState: panelState as never });
    return page.el.querySelectorAll("[aria-label^=Battery]").length;
  });
  expect(batteries).toEqual([0, 1]);
  // An offline extender may still have old readings in its record. The page must not present them
  // as current, so the reception level of 4 gives no percentage and the link and SIM card give
  // neither "ON" nor "OFF".
  const panelState = { IsPanelOffline: true, CommunicationLink: 1, IsSimCardReady: true };
  openKind(deviceTypes.SmartRepeater, {
    panelState: { ...panelState, ReceptionLevel: 4 } as never,
  });
  expect(page.el.textContent).toContain("Status Offline");
  expect(page.el.textContent).not.toMatch(/ON|OFF|%/);
});

test('"Press to unlock" disappears as soon as the keypad is unlocked', async () => {
  await house.takeDevices();
  const keypad = findHeld("Entrance keypad").set({ isLockout: true });
  open(Number(keypad.id));
  expect(shown()).toContain("Press to unlock");
  // Takes the first of the buttons. On the page of a locked keypad "Press to unlock" comes before
  // the signal test; on other pages the same selector finds the signal test.
  page.find(".stack .stack > .button")?.click();
  await vi.advanceTimersByTimeAsync(1000);
  expect(house.simulator.sent("SetDeviceLockoutState")).toHaveLength(1);
  expect(shown()).not.toContain("Press to unlock");
});

test("users who may not manage devices can't save anything on a device's page, except for their own tag", () => {
  const me = { id: 1, email: "demo@example.com", name: "Dana", roleId: 2 };
  userManager.reset([me as never]);
  panelServicePackage.set({
    userRestrictedActions: { ManageSecurityDevicesExceptTag: "", ManageSecurityTagDevices: "" },
  });
  openKind(deviceTypes.MagneticContact);
  // The brackets show that the rows remain visible but can't be tapped. The pattern is fixed at
  // the start and ends with "Chime", so the rows after it aren't checked here.
  expect(shown()).toMatch(/^Settings \| \(Arm modes\) \| \(Detection Behavior\) \| \(Chime\)/);
  const canSave = () => page.find("[type=submit]") !== null;
  expect(canSave()).toBe(false);
  // The owner has the id of the user set up above, which makes this the user's own tag.
  openKind(deviceTypes.Tag, { owner: 1 });
  expect(canSave()).toBe(true);
  // The tag's owner isn't known, so the tag doesn't count as the user's own.
  openKind(deviceTypes.Tag, { owner: 9 });
  expect(canSave()).toBe(false);
});

test("while a change that is saved at once is on its way, it doesn't count as unsaved", async () => {
  panelServicePackage.set({ userRestrictedActions: { ManageHdCameraDevices: "" } });
  openKind(deviceTypes.CameramanagerCamera, { ZoneProfile: "Custom" });
  // A click on a checkbox fires a change event only while the checkbox is in the document, so the
  // page has to be attached before the switch is clicked.
  document.body.append(page.el);
  page.find("[role=switch]")?.click();
  // Checked before any time passes, while the request is still under way. The draft already
  // differs from the device, yet the user must not be asked about unsaved changes.
  expect([page.model?.isChanged, page.model?.isUnsaved]).toEqual([true, false]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(page.model?.isChanged).toBe(false);
});

test.each([
  ["UnkownError", /^Unknown error occurred \(/],
  ["PanelNotConnected", /Please try again later\.$/],
  ["InSignalStrengthTest", /^Signal strength test is being processed/],
  ["UserNameError", /^There was an error/],
] as const)(
  "if a device's signal test is refused with error %s, exactly one message says so",
  async (name, said) => {
    await house.takeDevices();
    open(Number(findHeld("Siren").id));
    // The fault hits requests of this name only, so the devices and the page load as usual.
    house.simulator.faults.add({ refuse: errors[name] }, { on: "SignalStrengthTest" });
    page.find(".stack .stack > .button")?.click();
    await vi.advanceTimersByTimeAsync(1000);
    // Comparing with a list of one entry checks the text and also that the refusal isn't reported
    // twice.
    expect(words).toEqual([expect.stringMatching(said)]);
  },
);

describe("with a hub that reports late, a second signal test", () => {
  // Names of the popups that are open now. The subscriber below adds them, and closing a popup
  // takes its name out again.
  const onShow: string[] = [];
  const isOnShow = () => onShow.includes("addNewDevicePopup");
  const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  // Opens the device's page, starts a signal test and expects its popup a second later, or no
  // popup if the hub is meant to refuse. That second counts toward the times in the tests.
  const begin = async (name: string, isAccepted = true) => {
    open(Number(findHeld(name).id));
    page.find(".stack .stack > .button")?.click();
    await wait(1);
    expect(isOnShow()).toBe(isAccepted);
  };

  beforeEach(() => {
    // Stands in for the part of the app that shows popups. `opened` hands the sender an object
    // whose `close` takes the popup off the list, which is how a test sees that the app has closed
    // it.
    const { remove } = PubSubService.subscribe("openPopup", ({ popupName, opened }) => {
      onShow.push(popupName);
      opened?.({ close: () => void onShow.splice(onShow.indexOf(popupName), 1), whenGone() {} });
    });
    const { simulator } = house;
    simulator.house().reportLate(5);
    const account = { userName: "demo@example.com", password };
    // Polling starts from the simulator's own first reply. From here on a test just lets time
    // pass, and news of the house arrives with the polls.
    updateAgent.initPolling(simulator.handle("systemstatus/getState", account) as PollingReply);
    // Vitest runs a function returned by `beforeEach` as cleanup after the test. Without it, the
    // polling and the running signal test would go on into the next test.
    return () => {
      remove();
      onShow.length = 0;
      updateAgent.resetPolling();
      installationToolService.clearData();
    };
  });

  test.each([
    ["the same device", "Siren", "Siren", 9],
    ["the same device, if the first one was over before any poll showed it", "Siren", "Siren", 1],
    ["an extender's device", "Siren", "Workbench", 9],
    ["another device, which belongs to the hub", "Workbench", "Siren", 9],
  ])("stays on show until the hub ends it, for %s", async (_which, first, next, length) => {
    // `length` is the number of seconds between the start of the first test and leaving its page.
    // With 1 the page is left before a poll has shown that test, with 9 after one has.
    await begin(first);
    await wait(length);
    page.remove();
    await wait(1);
    await begin(next);
    await wait(6);
    // The hub ends the test now but reports it late. The popup has to wait for that report: it is
    // still there after 7 seconds and gone after 9.
    house.simulator.house().hub.radioTest = undefined;
    await wait(7);
    expect(isOnShow()).toBe(true);
    await wait(2);
    expect([isOnShow(), words]).toEqual([false, []]);
  });

  test("isn't taken for over because polls are refused for a while", async () => {
    await begin("Siren");
    page.remove();
    await begin("Siren");
    // A refused poll says nothing about the signal test, so the lack of news must not be read as
    // its end.
    house.simulator.faults.add({ refuse: 22 }, { on: "getState", times: 170 });
    await wait(30);
    expect(isOnShow()).toBe(true);
  });

  test("isn't ended by news of an extender that has refused a test before", async () => {
    const { simulator } = house;
    // Without `times` a fault hits a single request. The test of "Workbench" is refused, and that
    // of "Siren" goes through.
    simulator.faults.add({ refuse: 22 }, { on: "SignalStrengthTest" });
    await begin("Workbench", false);
    await begin("Siren");
    await wait(20);
    // Renaming the extender makes it part of the next news from the hub. Its earlier refusal must
    // not be applied to the test that is running for the siren.
    const extender = simulator.house().hub.devices.find(({ panelState }) => panelState);
    Object.assign(extender ?? {}, { Name: "Shed" });
    await wait(6);
    // The one message is that of the refused first test; the second has added none.
    expect([isOnShow(), words]).toEqual([true, [expect.any(String)]]);
  });

  test("isn't ended by batteries that were put into the wrong device before", async () => {
    const home = house.simulator.house();
    await begin("Siren");
    home.powerUp("Front door");
    await wait(9);
    // Batteries in the wrong device end the first test with one message. The second test must not
    // stumble over that old event, so its popup stays and the count remains 1.
    expect([isOnShow(), words.length]).toEqual([false, 1]);
    await begin("Siren");
    await wait(4);
    expect([isOnShow(), words.length]).toEqual([true, 1]);
    home.powerUp("Siren");
    await wait(6);
    // The popup that waited for the device is gone and the one for the test itself is open.
    // Comparing the whole list proves both.
    expect(onShow).toEqual(["signalStrengthTestPopup"]);
  });
});

/**
 * Saves the page as its button would: `requestSubmit` fires the submit event, which a call of
 * `submit` would skip. The second of fake time is for the request and its answer, so a save that
 * takes longer is still under way afterwards.
 */
const press = async () => {
  page.el.querySelector("form")?.requestSubmit();
  await vi.advanceTimersByTimeAsync(1000);
};

/**
 * Serves as the title of a case and as the mark by which the test picks the number 4711 in place
 * of an entry of `errors`.
 */
const unknown = "4711, which the app doesn't know";

test.each<[keyof typeof errors | typeof unknown, string]>([
  ["DuplicateDeviceName", "Invalid Device Name (Duplicate)"],
  ["TagAccessCodeWrongLength", "Code needs to be 4 digits"],
  ["TagAccessCodeDoesntMatchPattern", "Code can only include numbers"],
  ["TagNotOwnedByUser", "You can only edit your own tag access Code."],
  ["PanelArmed", "Disarm"],
  ["AccessCodeExists", "That access code is already taken."],
  ["Qb7AccessCodeOnlyZeros", "Access code cannot be only zeros."],
  ["WalkThroughAndEntryExitNotOnSamePanel", "need to be on the same hub or extender"],
  ["ActionInvalidByServicePackage", "Your user profile does not allow this action."],
  ["InSignalStrengthTest", "Signal strength test in progress."],
  ["PanelNotConnected", "Please try again later."],
  [unknown, "There was an error."],
])(
  "if a device's edits are refused with error %s, a message says so and no edit is lost",
  async (name, said) => {
    await house.takeDevices();
    const door = findHeld("Front door");
    open(Number(door.id));
    page.model?.change({ Name: "Main door", dayPartition: false });
    // The refusal applies to one request, so the same edits can succeed when they are sent again
    // below.
    house.simulator.faults.add(
      { refuse: name === unknown ? 4711 : errors[name] },
      { on: "ModifyDevice" },
    );
    await press();
    expect(words.join()).toContain(said);
    expect(location.hash).toBe("#controls/device/1");
    // The device that the app holds must keep its old values after a refusal, while the draft
    // keeps the edits.
    expect(door.attributes).toMatchObject({ Name: "Front door", dayPartition: true });
    // Nothing is edited again before this second attempt, so its success proves that the draft
    // still held both changes.
    await press();
    expect(location.hash).toBe("#controls");
    expect(door.attributes).toMatchObject({ Name: "Main door", dayPartition: false });
  },
);

test("a device's edits are saved in full even if the user opens and edits another device meanwhile", async () => {
  await house.takeDevices();
  const [lights, siren] = ["Garden lights", "Siren"].map(findHeld);
  open(Number(lights?.id));
  // Goes to the device that is being edited at the moment, so it has to come before the siren is
  // opened.
  editedDevice.changeAdditionalData({ reverseSwitch: true });
  page.model?.change({ Name: "Path lights" });
  // The delay is longer than the second that `press` waits. The lights are therefore still being
  // saved when the siren is opened.
  house.simulator.faults.add({ delay: 5000 });
  await press();
  open(Number(siren?.id));
  page.model?.change({ Name: "Horn" });
  await vi.advanceTimersByTimeAsync(9000);
  const names = [lights, siren].map((device) => device?.get("Name"));
  // The lights have their new name. The siren is unsaved, and its edit has survived the end of the
  // other save, which must not clear a draft that isn't its own.
  expect([names, page.model?.edits]).toEqual([["Path lights", "Siren"], { Name: "Horn" }]);
});

test.each(["Connected to", "Passcode length"])(
  'if a keypad has a new name that isn\'t saved yet, a tap on "%s" asks whether to discard the name',
  async (label) => {
    await house.takeDevices();
    const asked: OpenPopupMessage[] = [];
    const { remove } = PubSubService.subscribe("openPopup", (popup) => {
      asked.push(popup);
      popup.opened?.({ close() {}, whenGone() {} });
    });
    open(Number(findHeld("Entrance keypad").id));
    // Clicks the row with the label and returns whether the page stopped the click. False means
    // that the link is followed as usual; true means that the page has taken over to ask first.
    const tap = () => {
      const rows = Array.from(page.el.querySelectorAll<HTMLElement>("a.row"));
      const row = rows.find(({ textContent }) => textContent?.includes(label));
      // The event must be cancelable, or `defaultPrevented` would stay false whatever the page
      // does.
      const event = new MouseEvent("click", { bubbles: true, cancelable: true });
      row?.dispatchEvent(event);
      return event.defaultPrevented;
    };
    expect([tap(), asked.length]).toEqual([false, 0]);
    // The first tap was let through and may have changed the address, so it is set back before the
    // second.
    location.hash = "#controls/device/1";
    page.model?.change({ Name: "Hall keypad" });
    expect([tap(), asked.map(({ popupName }) => popupName)]).toEqual([true, ["exitConfiguration"]]);
    // Accepting the question has two effects, checked below: the tapped link is followed after
    // all, and the draft loses its changes.
    asked[0]?.acceptCb?.();
    await vi.advanceTimersByTimeAsync(0);
    expect(location.hash).toMatch(/connectToPanel|passcodeLength/);
    expect(page.model?.isChanged).toBe(false);
    remove();
  },
);

test.each([
  [
    'if a module\'s output is closed, "Set as smoke cannon" offers the screen where the output can be opened',
    [],
  ],
  [
    'before "Set as smoke cannon" opens another screen, it asks whether to discard an unsaved name',
    ["exitConfiguration"],
  ],
])("%s", async (_title, questions) => {
  await house.takeDevices();
  // Leaves no rule that could use the outputs, so that the closed output is what stands in the
  // way.
  rules.reset([]);
  const asked: OpenPopupMessage[] = [];
  const { remove } = PubSubService.subscribe("openPopup", (popup) => {
    asked.push(popup);
    popup.opened?.({ close() {}, whenGone() {} });
  });
  const module = findHeld("MIMO-4");
  // This value makes the output count as closed. It is set on the endpoint, not on the module
  // whose page is opened.
  findHeld("MIMO-4-3").set({ attributes: [{ name: "SWITCH_BINARY_Value", value: "255" }] });
  open(Number(module.id));
  if (questions.length) page.model?.change({ Name: "Gate" });
  const cannon = page.el.querySelector<HTMLInputElement>("[role=switch]");
  // The page isn't in the document, where a click on a checkbox would fire no change event. The
  // test therefore sets the state and sends the event itself.
  if (cannon) cannon.checked = true;
  cannon?.dispatchEvent(new Event("change"));
  // Answers the popups in the order in which they must come: first the offer to open the other
  // screen, then, if the name was edited, the question about discarding it.
  for (const name of ["dialog", ...questions]) {
    expect(asked.at(-1)?.popupName).toBe(name);
    asked.at(-1)?.acceptCb?.();
    await vi.advanceTimersByTimeAsync(0);
  }
  // An empty draft shows that the new name was dropped and that the switch left no edit behind.
  expect([location.hash, page.model?.edits]).toEqual([`#zwaves/${module.id}`, {}]);
  remove();
});

test("a choice on the screen \"Detection Behavior\" is kept for the device's page, even if that page wasn't open before", () => {
  openKind(deviceTypes.MagneticContact, { securityMode: 8 });
  location.hash = "#controls/securityMode/77";
  const model = editedDevice.setEditItemOnTheSide(77) as DeviceDraft;
  const choice = new DeviceSecurityMode({ model }).render();
  // The third row is "WalkThrough", by the order of `choices`. The tap changes the draft and leads
  // to the device's page, whose address has to be built from the device, since that page wasn't
  // open before.
  choice.el.querySelectorAll<HTMLElement>(".row")[2]?.click();
  expect(location.hash).toBe("#controls/device/77");
  choice.remove();
  // Asks for the draft of the same device again. Nothing was saved in between, so the new text can
  // come only from a draft that has outlived the other screen.
  open(77);
  expect(page.el.textContent).toContain("Allow Walk Through");
});

test.each([
  ["reporting interval", LockSensorReportingInterval],
  ["locked position", LockSensorLockedPosition],
])(
  "\"OK\" on the screen for a lock sensor's %s leads to the sensor's page, whatever page was open before",
  async (_setting, Setting) => {
    await house.takeDevices();
    const { id } = findHeld("LOCK SENSOR-2");
    const model = editedDevice.setEditItemOnTheSide(Number(id)) as DeviceDraft;
    // An address unrelated to the sensor. If "OK" just went back to where the user came from, the
    // sensor's page wouldn't be reached.
    location.hash = "#opened-after-another-page";
    const setting = new Setting({ model }).render();
    document.body.append(setting.el);
    setting.find(".btn-container-bottom button:last-child")?.click();
    setting.remove();
    expect(location.hash).toBe(`#controls/device/${id}`);
  },
);

test("a device's new name isn't sent if it is too short, taken or empty", async () => {
  await house.takeDevices();
  open(Number(findHeld("Siren").id));
  // " S " counts as one character once the spaces are cut off, "Front door" belongs to another
  // device, and the last name is empty. Each gives one message, and no request is sent.
  for (const Name of [" S ", "Front door", ""]) {
    page.model?.change({ Name });
    await press();
  }
  expect(words).toHaveLength(3);
  expect(house.simulator.requests).toEqual([]);
  // The spaces around a name aren't part of it, so " Horn " is sent as "Horn".
  page.model?.change({ Name: " Horn " });
  await press();
  expect(house.simulator.sent("RenameDevice")).toMatchObject([{ newName: "Horn" }]);
});

test("after a lock sensor's page is saved, a toast says that the sensor may take an hour to connect", async () => {
  await house.takeDevices();
  open(Number(findHeld("LOCK SENSOR-2").id));
  page.model?.change({ Name: "Back door lock" });
  await press();
  expect(words).toEqual([expect.stringContaining("may take up to one hour")]);
});

test("the page of a renamed tag closes once a poll has returned the tag with the new name", async () => {
  await house.takeDevices();
  house.simulator.house().change("Dana's tag", { accessCode: "0000" });
  await house.takeDevices();
  const tag = findHeld("Dana's tag");
  open(Number(tag.id));
  page.model?.change({ Name: "Key ring" });
  // Replaces the list of devices that the last poll returned. The test can then decide which
  // record a poll brings and announce it with the event below.
  const records = vi.spyOn(pollingRecord, "getUpdatedDevices");
  const poll = (record: object) => {
    records.mockReturnValue([record as DeviceRecord]);
    appState.trigger("updatedDevices:completed", []);
    return vi.advanceTimersByTimeAsync(10);
  };
  await press();
  expect(house.simulator.sent("ModifyTag")).toMatchObject([{ name: "Key ring", accessCode: "" }]);
  // Another device with the expected name must not close the page. The match needs the tag's own
  // PkId, which the next poll has.
  await poll({ PkId: 1, Name: "Key ring", Type: deviceTypes.Tag });
  expect(location.hash).toBe("#controls/device/1");
  await poll({ PkId: tag.id, Name: "Key ring", accessCode: "0000" });
  expect(location.hash).toBe("#controls");

  // If nothing was changed, no poll returns the tag.
  house.simulator.house().change("Key ring", { accessCode: "0000" });
  await house.takeDevices();
  location.hash = "#controls/device/1";
  open(Number(tag.id));
  await press();
  expect(location.hash).toBe("#controls");
});

test.each([
  ["stays on its page", () => {}, "Connection timeout. Try again later."],
  ["leaves its page", () => page.remove(), undefined],
])(
  "if no poll returns a renamed tag in time, the next one asks for everything, even if the user %s",
  async (_where, leave, told) => {
    await house.takeDevices();
    const forget = vi.spyOn(updateAgent, "forgetUpdateTime");
    open(Number(findHeld("Dana's tag").id));
    page.model?.change({ Name: "Key ring" });
    await press();
    leave();
    // `press` has used one second, so this looks at 21 seconds after the save began and the next
    // step at 32. The time limit lies between the two.
    await vi.advanceTimersByTimeAsync(20_000);
    expect([forget.mock.calls, words]).toEqual([[], []]);
    await vi.advanceTimersByTimeAsync(11_000);
    // The message is for a user who is still on the page; after leaving, `words[0]` is undefined.
    // The update time is forgotten in both cases, which makes the next poll ask for everything.
    expect([forget.mock.calls.length, words[0]]).toEqual([1, told]);
  },
);

test("an empty field isn't saved as a tag's code, but the code can be switched off, and is on again if the hub doesn't take that over", async () => {
  await house.takeDevices();
  house.simulator.house().change("Dana's tag", { accessCode: "2580" });
  await house.takeDevices();
  document.body.append(open(Number(findHeld("Dana's tag").id)).el);
  // The field is emptied while the switch is still on, so this is a missing code and not a wish to
  // have none. It gives a message and no request.
  type(page, "accessCode", "");
  await press();
  expect(words).toEqual(["Please enter a valid access code"]);
  expect(house.simulator.requests).toEqual([]);
  const isOn = () => page.find<HTMLInputElement>("[role=switch]")?.checked;
  page.find<HTMLInputElement>("[role=switch]")?.click();
  await press();
  expect(house.simulator.sent("ModifyTag")).toMatchObject([{ accessCode: "" }]);
  expect(isOn()).toBe(false);
  // Puts the old code back in the simulated house, as if the hub had ignored the change. Once the
  // wait for the tag is over, the next poll has to turn the switch on again.
  house.simulator.house().change("Dana's tag", { accessCode: "2580" });
  await vi.advanceTimersByTimeAsync(31_000);
  await house.takeDevices();
  appState.trigger("updatedDevices:completed");
  await vi.advanceTimersByTimeAsync(100);
  expect(isOn()).toBe(true);
});

test("a tag's code that the user has changed stays readable when the phone is put away, and is saved", async () => {
  const phone = pretendPhone();
  // With this protection the code is shown as dots until the user may see it. The second mock
  // grants that without asking for a PIN.
  vi.spyOn(pincodeService, "protectsDisarming").mockReturnValue(true);
  vi.spyOn(pincodeService, "mayDisarm").mockResolvedValue(true);
  await house.takeDevices();
  house.simulator.house().change("Dana's tag", { accessCode: "2580" });
  await house.takeDevices();
  document.body.append(open(Number(findHeld("Dana's tag").id)).el);
  const field = page.find<HTMLInputElement>("#accessCode");
  expect(field?.value).toBe("••••");
  page.find(".field button")?.click();
  // Advancing by zero milliseconds lets the resolved promise of the permission run before the
  // field is used.
  await vi.advanceTimersByTimeAsync(0);
  type(page, "accessCode", "3691");
  phone.pause();
  // The text typed by the user must not turn back into dots. The request below carries exactly
  // this text.
  expect(field?.value).toBe("3691");
  await press();
  expect(house.simulator.sent("ModifyTag")).toMatchObject([{ accessCode: "3691" }]);
  phone.remove();
});

test('if a module refuses the settings for a smoke cannon, "Set as smoke cannon" isn\'t saved', async () => {
  await house.takeDevices();
  const module = findHeld("MIMO-4");
  open(Number(module.id));
  editedDevice.changeAdditionalData({ isSmokeCannon: true });
  // The additional data is a JSON text, so the setting is looked up as a piece of that text.
  // Missing data counts as "no".
  const isCannon = () => module.get("additionalData")?.includes('"isSmokeCannon":true') ?? false;
  house.simulator.faults.add({ refuse: 4711 }, { on: "ExecuteActions" });
  await press();
  expect([words.length, isCannon()]).toEqual([1, false]);
  // The commands are refused once. The second attempt uses the same draft and stores the setting,
  // so the refusal hasn't thrown the edit away.
  await press();
  expect([location.hash, isCannon()]).toEqual(["#controls", true]);
});

test("the functions of a smoke cannon's outputs can't be swapped while a rule uses the outputs", async () => {
  const { hub } = house.simulator.house();
  const notes = { isSmokeCannon: true, isFirstTimeSetOutputConfigurationsValues: true };
  house.simulator.house().change("MIMO-4", { additionalData: JSON.stringify(notes) });
  await house.takeDevices();
  const setRules = (records: RuleRecord[]) =>
    rules.updateRules(records, { showErrors: false, overwrite: true });
  const module = findHeld("MIMO-4");
  const address = `#controls/output/arm/${module.id}`;
  // Opens the screen for the function "arm", taps the given output, counted from 1, and reports
  // what came of it.
  const choose = async (output: number) => {
    location.hash = address;
    const model = editedDevice.setEditItemOnTheSide(module.id) as DeviceDraft;
    const choice = new MimoInputOutput({ model, use: "arm" }).render();
    choice.el.querySelectorAll<HTMLElement>(".row")[output - 1]?.click();
    await vi.advanceTimersByTimeAsync(0);
    choice.remove();
    // `splice` empties the list while counting, so each call reports its own messages only.
    return {
      messages: words.splice(0).length,
      hasLeft: location.hash !== address,
      isChanged: model.isChanged,
    };
  };
  // With the hub's rules in force the tap on the second output gives a message, stays on the
  // screen and leaves the draft alone.
  setRules(hub.rules);
  expect(await choose(2)).toEqual({ messages: 1, hasLeft: false, isChanged: false });
  // This output has the function already.
  expect(await choose(1)).toEqual({ messages: 0, hasLeft: true, isChanged: false });
  setRules([]);
  expect(await choose(2)).toEqual({ messages: 0, hasLeft: true, isChanged: true });
  // Otherwise two functions would have the same endpoint, and the page couldn't be saved.
  editedDevice.changeAdditionalData({
    smokeCannonEndpointsConfigurations: { liquid: 1, error: 2, arm: 4, fire: 3 },
  });
  // The rules return after the choice was made. The save has to check them again, and it stops
  // with a message before any request.
  setRules(hub.rules);
  open(Number(module.id));
  await press();
  expect([words.length, house.simulator.requests]).toEqual([1, []]);
  setRules([]);
  await press();
  expect(house.simulator.house().device("MIMO-4").additionalData).toContain('"arm":4,"fire":3');
});

describe("setting up a smoke cannon", () => {
  const notes = { isSmokeCannon: true, isFirstTimeSetOutputConfigurationsValues: true };
  // The cases below start from "arm" on endpoint 3 and "fire" on 4. Here the two change places,
  // while "liquid" and "error" are on 1 and 2. Endpoint 3, the closed output "MIMO-4-3", thus goes
  // from "arm" to "fire".
  const swapped = { liquid: 1, error: 2, arm: 4, fire: 3 };
  let output: DeviceRecord;

  const isSaved = () => house.simulator.sent("UpdateDeviceAdditionalData").length > 0;
  // Looks the output up by its id on each call, since a poll may have put another model in its
  // place.
  const isClosed = () =>
    (devicesManager.getDeviceByPkId(output.PkId) as ZwaveMimoEndpoint).isClosed();
  // Brings the state of the simulated house into the app and then announces it. The event has to
  // come last, because a save that waits for an output reads the new state when it is told.
  async function poll() {
    await house.takeDevices();
    appState.trigger("updatedDevices:completed", []);
    await vi.advanceTimersByTimeAsync(1000);
  }

  beforeEach(async () => {
    rules.reset([]);
    const simulated = house.simulator.house();
    simulated.change("MIMO-4", { additionalData: JSON.stringify(notes) });
    output = simulated.device("MIMO-4-3");
    setAttributes(output, { SWITCH_BINARY_Value: "255" });
    await house.takeDevices();
    open(Number(findHeld("MIMO-4").id));
  });

  test.each([
    ['a closed output that was "Arm" is opened before it becomes "Smoke"', true],
    ["a closed output is opened before its module becomes a smoke cannon", false],
  ])("%s", async (_before, wasArm) => {
    const module = findHeld("MIMO-4");
    module.set({ additionalData: JSON.stringify({ ...notes, isSmokeCannon: wasArm }) });
    open(Number(module.id));
    editedDevice.changeAdditionalData({ ...notes, smokeCannonEndpointsConfigurations: swapped });
    await press();
    // The command to open the output has been sent, but the functions aren't saved yet. That waits
    // until a poll shows the output open.
    expect([house.simulator.sent("ExecuteActions").length, isSaved()]).toEqual([1, false]);
    await poll();
    expect([isClosed(), isSaved(), words]).toEqual([false, true, []]);
    expect(module.get("additionalData")).toContain('"arm":4,"fire":3');
  });

  test("nothing is saved if a rule begins to use an output that is being opened", async () => {
    editedDevice.changeAdditionalData({ smokeCannonEndpointsConfigurations: swapped });
    await press();
    const { hub } = house.simulator.house();
    // The rules arrive between the command and the poll. The output does get opened, but the save
    // is given up with one message.
    rules.updateRules(hub.rules, { showErrors: false, overwrite: true });
    await poll();
    expect([isClosed(), isSaved(), words.length]).toEqual([false, false, 1]);
  });

  test.each<[how: string, fail: (simulator: Simulator) => void, message: RegExp]>([
    ["refused", ({ faults }) => faults.add({ refuse: 4711 }, { on: "ExecuteActions" }), /error/],
    ["lost", ({ faults }) => faults.add({ status: 500 }, { on: "ExecuteActions" }), /connection/],
    [
      "never carried out",
      (simulator) => Object.assign(simulator.house().hub, { nodesMood: "silent" }),
      /^MIMO-4 is not responding/,
    ],
  ])("nothing is saved if the command to open an output is %s", async (_how, fail, message) => {
    editedDevice.changeAdditionalData({ smokeCannonEndpointsConfigurations: swapped });
    fail(house.simulator);
    await press();
    // Gives the save time to stop waiting for an output that doesn't open, as happens when the
    // nodes are silent.
    await vi.advanceTimersByTimeAsync(30_000);
    expect([words, isSaved()]).toEqual([[expect.stringMatching(message)], false]);
  });

  test.each([
    [
      "only the functions of the inputs were changed",
      { ...notes, smokeCannonEndpointsConfigurations: { liquid: 2, error: 1, arm: 3, fire: 4 } },
    ],
    [
      '"Set as smoke cannon" is switched off',
      { ...notes, isSmokeCannon: false, smokeCannonEndpointsConfigurations: swapped },
    ],
  ])("saving the module opens no closed output if %s", async (_when, edited) => {
    // In the first case "arm" and "fire" stay on 3 and 4, and just the inputs change places. In
    // the second the module stops being a smoke cannon. Neither needs an open output, so the save
    // goes straight through.
    editedDevice.changeAdditionalData(edited);
    await press();
    await poll();
    expect([isClosed(), isSaved()]).toEqual([true, true]);
  });
});

/** Returns what the page of a module's input or output is opened with. */
function endpointOptions(name: string) {
  // `root` is the draft of the module that the endpoint belongs to, because settings such as the
  // limits of an input are stored with the module.
  const endpoint = findHeld(name) as ZwaveMimoEndpoint;
  const module = endpoint.get("ParentDeviceId") ?? 0;
  return { endpoint, root: editedDevice.setEditItemOnTheSide(module) as DeviceDraft };
}

test("the page of a module's output shows what polls return, except in fields that the user has changed", async () => {
  await house.takeDevices();
  const form = new MimoGeneralOutput(endpointOptions("MIMO-4-3")).render();
  form.onShow();
  const poll = async (Name: string, additionalData: string) => {
    house.simulator.house().change(name, { Name, additionalData });
    // The simulator finds devices by name, so the new name is kept for the next call.
    name = Name;
    // A full poll may replace the device's model.
    devicesManager.remove(devicesManager.getDeviceByPkId(form.endpoint.id) ?? []);
    await house.takeDevices();
    appState.trigger("updatedDevices:completed", []);
    const field = form.find<HTMLInputElement>("input[name=name]");
    return [field?.value, form.find<HTMLInputElement>("[role=switch]")?.checked];
  };
  let name = "MIMO-4-3";
  expect(await poll("Gate", '{"controlEnabled":false}')).toEqual(["Gate", false]);
  // From here on the name belongs to the user: the next poll brings "Fence", but the field keeps
  // "Door". The switch wasn't touched and still follows the poll, from off to on.
  form.draft.change({ name: "Door" });
  expect(await poll("Fence", '{"controlEnabled":true}')).toEqual(["Door", true]);
  form.find("form")?.dispatchEvent(new Event("submit", { cancelable: true }));
  // The save goes on after the user has left.
  form.remove();
  await vi.advanceTimersByTimeAsync(1000);
  expect(house.simulator.house().device("Door").PkId).toBe(form.endpoint.id);
});

test("if a module's input is saved right after a pause, another phone's changes are kept, and wrong limits are told at once", async () => {
  await house.takeDevices();
  const form = new MimoGeneralInput(endpointOptions("MIMO-4-1")).render();
  form.onShow();
  // The limits of an input, by position. Position 1 is the high value and 2 the low one, so "2"
  // and "1" are in order.
  const own = { 0: true, 1: "2", 2: "1", 3: "4", 4: "3" };
  const others = { 0: true, 1: "6", 2: "5", 3: "8", 4: "7" };
  // Plays what a poll brings after a pause: another phone has set the limits of input 2 and
  // renamed input 1. It happens between the tap on save and the requests, so the save has to build
  // on the newer data.
  const catchUp = vi.spyOn(updateAgent, "catchUp").mockImplementation(async () => {
    // The user doesn't wait for the poll.
    form.remove();
    const additionalData = JSON.stringify({ inputsConfigurationsValues: { 2: others } });
    house.simulator.house().change("MIMO-4", { additionalData });
    house.simulator.house().change("MIMO-4-1", { Name: "Float" });
    await house.takeDevices();
    return true;
  });
  const save = (values: typeof own) => {
    form.draft.change({ values });
    form.find("form")?.dispatchEvent(new Event("submit", { cancelable: true }));
  };
  // A low value of 9 against a high one of 2 is wrong by itself. The message must come at once,
  // without catching up first.
  save({ ...own, 2: "9" });
  expect(words).toContain("The low value you entered is higher than the high value.");
  expect(catchUp).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(0);
  save(own);
  await vi.advanceTimersByTimeAsync(3000);
  expect(house.simulator.house().device("Float").PkId).toBe(form.endpoint.id);
  // Both inputs share one entry of the module. Writing back the older copy would lose input 2, so
  // the save has to merge its own limits into the newest entry.
  expect(JSON.parse(house.simulator.house().device("MIMO-4").additionalData ?? "")).toEqual({
    inputsConfigurationsValues: { 1: own, 2: others },
  });
});

test("if a device is saved right after the app returns from the background, other phones' changes are kept", async () => {
  await house.takeDevices();
  house.simulator.house().change("Dana's tag", { accessCode: "0000" });
  await house.takeDevices();
  // `save` fills this in just before it submits. The mocked `catchUp` then calls it, so the news
  // arrives after the user's tap but before anything is sent.
  let poll = () => {};
  vi.spyOn(updateAgent, "catchUp").mockImplementation(async () => {
    poll();
    return true;
  });
  const save = async (name: string, edits: Partial<DeviceRecord>, news: Partial<DeviceRecord>) => {
    const device = findHeld(name);
    open(Number(device.id));
    page.model?.change(edits);
    poll = () => {
      device.set(news);
      appState.trigger("updatedDevices:completed", []);
    };
    await press();
  };
  // The user has changed the chime, so "false" wins over the poll. The name and the night setting
  // weren't edited, so their new values are sent and not the old ones.
  await save("Front door", { chime: false }, { nightPartition: true, chime: true, Name: "Gate" });
  expect(house.simulator.sent("ModifyDevice")).toMatchObject([
    { newName: "Gate", partition: 6, chime: false },
  ]);
  // Just the name was edited. The code that another phone has set meanwhile must go out with it,
  // or the save would undo that change.
  await save("Dana's tag", { Name: "Key ring" }, { accessCode: "2580" });
  expect(house.simulator.sent("ModifyTag")).toMatchObject([{ accessCode: "2580" }]);

  open(Number(findHeld("Siren").id));
  // The device disappears while the app catches up, so there is nothing left to rename and no
  // request may be sent.
  poll = () => devicesManager.remove(findHeld("Siren"));
  await press();
  expect(house.simulator.sent("RenameDevice")).toEqual([]);
});

test("a device's page shows what polls return, except in edited fields, and closes if the device is removed", async () => {
  await house.takeDevices();
  const door = findHeld("Front door");
  open(Number(door.id));
  page.model?.change({ Name: "Main door" });
  // Changes an unedited field and an edited one at once: the page must show the door as open but
  // keep the user's name in the field.
  house.simulator.house().change("Front door", { isOpen: true, Name: "Entrance" });
  await house.takeDevices();
  appState.trigger("updatedDevices:completed", []);
  expect(page.el.textContent).toContain("Device Open");
  expect(page.find<HTMLInputElement>("#Name")?.value).toBe("Main door");
  // The app already holds the device under the name from the poll, although the page still shows
  // the edited one.
  devicesManager.remove(findHeld("Entrance"));
  appState.trigger("updatedDevices:completed", []);
  expect(location.hash).toBe("#controls");
});
