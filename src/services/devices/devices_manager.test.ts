/*
 * Runs the real `devicesManager`, polling and session code against a simulated hub that answers
 * `fetch`. A test changes the simulated house, calls `poll`, and then compares the app's models
 * with the hub's records, or looks at the events collected in `heard` and the requests that the
 * simulator received. The services are shared by all tests, so the setup logs in and polls once,
 * and its cleanup ends the hub again.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { PubSubService, type Topic } from "@/base/bus";
import { codes } from "@/codes";
import { getAttributeValue, setAttributeValue } from "@/lib/zwave_util";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { dataHandler } from "@/services/polling/data_handler";
import { updateAgent } from "@/services/polling/update_agent";
import { errorManager } from "@/services/requests/error_manager";
import {
  getDevicesBySubTypesWithoutTrigger,
  getDevicesByTypesAndSubtype,
  getDevicesByTypesWithoutTrigger,
} from "@/services/rules/rule_devices";
import { dataModel } from "@/services/session/data_model";
import { endHub } from "@/services/session/lifetime";
import type { DeviceRecord } from "@/wire/devices";
import { addModule, addRepeater, addZwave } from "../../../simulator/devices";
import { createSimulator, type Simulator } from "../../../simulator/simulator";
import { password } from "../../../simulator/world";
import type { Device } from "./device";
import { extendAdditionalData } from "./device_update_additional_data";
import { devicesManager } from "./devices_manager";
import { devicesParser } from "./devices_parser";
import { deviceKinds, type KindName, kindNameOf } from "./kinds";
import type { RepeaterDevice } from "./kinds/repeater_device";

const hubs = { Home: 1001, Cottage: 1002 };
const garageDoor = "GARAGE DOOR CONTROLLER-8";

/**
 * Vitest moves `vi.mock` above the imports, so its factory can't use an ordinary constant of this
 * module. `vi.hoisted` creates the spy early enough.
 */
const reported = vi.hoisted(() => vi.fn());
vi.mock("@/base/report_error", () => ({ reportError: reported }));

let simulator: Simulator;
/**
 * Bus topics are stored as [topic, payload], but events of `devicesManager` as [event] alone, so
 * expectations must use the matching form.
 */
let heard: unknown[][] = [];

// The services are wired once for the whole run, since they are module-level objects that outlive
// a test. Doing this in `beforeEach` would add another listener per test and so count events
// twice.
dataHandler.connect({ devices: devicesManager, devicesParser });
dataHandler.connect({ shortcuts: { updateShortcuts() {} } });
dataHandler.start();
const topics: Topic[] = ["ZWaveNetworkUpdateDone", "openToast"];
for (const topic of topics)
  PubSubService.subscribe(topic, (payload) => heard.push([topic, payload]));
devicesManager.on("all", (event: string) => heard.push([event]));

beforeEach(async () => {
  // The clock must be fake before the first `poll`, which moves it by hand.
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockImplementation(() => {});
  simulator = createSimulator();
  vi.stubGlobal("fetch", simulator.fetch);
  logIn("Home");
  updateAgent.agentModel.set({ polling: true });
  await poll();
  // Vitest runs the returned function after the test, as its cleanup.
  return () => {
    // An error reported in any test fails that test, even if its own expectations hold. A test
    // that provokes an error must clear the spy before it ends.
    expect(reported.mock.calls).toEqual([]);
    updateAgent.resetPolling();
    endHub();
    vi.useRealTimers();
  };
});

function logIn(hub: keyof typeof hubs) {
  dataModel.session.set({ username: "demo@example.com", password, panelId: hubs[hub] });
}

async function poll() {
  vi.advanceTimersByTime(1000);
  // Emptied after the time step and before the request, so that `heard` holds what this update
  // triggers and nothing from earlier steps.
  heard = [];
  await updateAgent.requestUpdate();
}

/** The fields that must be the same in the hub and in the app. */
const summary = ({
  PkId,
  Name,
  PanelId,
  isOpen,
  isTampered,
  additionalData,
}: Partial<DeviceRecord>) => ({ PkId, Name, PanelId, isOpen, isTampered, additionalData });
const held = () => devicesManager.map((device) => summary(device.attributes));
const inHouse = (hub: keyof typeof hubs) => simulator.house(hub).hub.devices.map(summary);
/**
 * Sorting by key makes the comparison independent of order, since the app and the hub may list the
 * same devices differently.
 */
const byKey = (list: { PkId?: number }[]) =>
  list.toSorted((a, b) => Number(a.PkId) - Number(b.PkId));
const expectAgreement = (hub: keyof typeof hubs = "Home") =>
  expect(byKey(held())).toEqual(byKey(inHouse(hub)));

const find = (name: string) => {
  const device = devicesManager.findWhere({ Name: name });
  // Throwing names the missing device, where an `undefined` would fail later with a less clear
  // message.
  if (!device) throw new Error(`There is no "${name}"`);
  return device;
};

test("the app has the same devices as the hub after changes, additions, removals and a hub switch", async () => {
  const house = simulator.house("Home");
  expectAgreement();
  const door = find("Front door");

  house.open("Front door");
  await poll();
  expectAgreement();
  // The model must be the same object, not an equal one: a partial update writes into the held
  // model, so references to it stay valid.
  expect(find("Front door")).toBe(door);
  // `poll` emptied `heard`, so the count covers this one update.
  expect(heard.filter(([event]) => event === "change")).toHaveLength(1);

  house.add("contact", "Attic window");
  house.remove("Siren");
  await poll();
  expectAgreement();

  // Makes the next poll a full one, as the `devices:reset` event expected below shows. A removed
  // device is then simply absent from the list, instead of being reported as deleted.
  updateAgent.syncFromBackground();
  house.remove("Attic window");
  await poll();
  expectAgreement();
  expect(heard).toContainEqual(["devices:reset"]);

  endHub();
  expect(devicesManager.length).toBe(0);
  logIn("Cottage");
  updateAgent.resetPolling();
  updateAgent.agentModel.set({ polling: true });
  await poll();
  expectAgreement("Cottage");

  // An empty full reply must clear the list, and not be taken for a poll without news.
  simulator.house("Cottage").hub.devices = [];
  updateAgent.syncFromBackground();
  await poll();
  expect(held()).toEqual([]);
});

test("a device's fields that a poll leaves out keep their values", async () => {
  simulator.house("Home").addSamples();
  await poll();
  for (const device of devicesManager.models) {
    // The update writes into the same model, so the old values have to be copied first. Without
    // the copy, the expectation would compare the attributes with themselves.
    const attributes = structuredClone(device.attributes);
    const record = { PkId: device.id, rfLevel: 1 } as DeviceRecord;
    // With `overwrite: false` the record is merged. It holds just the key and `rfLevel`, so all
    // other fields must come from the held model.
    devicesManager.updateData([record], [], { overwrite: false });
    expect(devicesManager.getDeviceByPkId(device.id)).toBe(device);
    expect(device.attributes).toEqual({ ...attributes, rfLevel: 1 });
  }
  // Fields that were filled in from the model aren't news, so a device's old state must not raise
  // a toast again.
  expect(heard).not.toContainEqual(["openToast", expect.anything()]);
});

test("if a poll returns one device that can't be read, the other devices are still updated", async () => {
  const house = simulator.house("Home");
  // The record sent below has the opposite value, so an update that got through would be noticed.
  const isOpen = find("Back door").get("isOpen");
  // `attributes` is a text where a list belongs, so this record can't be read and the door keeps
  // its old state.
  house.change("Back door", { isOpen: !isOpen, attributes: "" as never });
  house.change(garageDoor, { attributes: [{ name: "IsPreSuspended", value: true as never }] });
  house.open("Front door");
  await poll();
  expect(find("Back door").get("isOpen")).toBe(isOpen);
  expect(find("Front door").get("isOpen")).toBe(true);
  expect(reported).toHaveBeenCalled();
  // The error was expected. Without this, the cleanup would fail the test.
  reported.mockClear();
});

test("`devicesManager` triggers a change when polling stops and when the next poll returns, so that screens are drawn again", async () => {
  const changes = () => heard.filter(([event]) => event === "change").length;
  // No poll happens before the first check, so the events of the setup have to be dropped by hand.
  heard = [];
  updateAgent.stopPolling();
  expect(changes()).toBe(1);
  updateAgent.agentModel.set({ polling: true });
  await poll();
  // `poll` has emptied `heard` again, so this is a separate change and not the one counted above.
  expect(changes()).toBe(1);
});

test("changing a copy of a device doesn't change the device", () => {
  const lights = find("Garden lights");
  // A shallow copy would share the nested list of attributes with the original, and this write
  // would then switch on both.
  setAttributeValue(lights.clone(), "SWITCH_BINARY_Value", "255");
  expect(lights.isDeviceOn()).toBe(false);
});

test("an extender is added on the left or right of the home screen, and removed together with its devices", async () => {
  const house = simulator.house("Home");
  const repeater = addRepeater(house.hub, "Barn", 10_000_560);
  // Neither extender has notes now, so the app has to choose a position for both and send it to
  // the server.
  repeater.additionalData = null;
  house.change("Garage", { additionalData: null });
  house.add("motion", "Hayloft", { PanelId: 10_000_560 });
  await poll();
  await poll();
  house.change("Barn", { isTampered: true });
  await poll();
  // The repeated polls and this full one must not send the positions again. `toMatchObject` also
  // compares the length of an array, so a third request would fail the check below.
  updateAgent.syncFromBackground();
  await poll();
  expect(simulator.sent("Panels/UpdateDeviceAdditionalData")).toMatchObject([
    { devicePkId: find("Garage").id, additionalData: '{"dashboardPosition":1}' },
    { devicePkId: repeater.PkId, additionalData: '{"dashboardPosition":0}' },
  ]);
  expect(simulator.complaints).toEqual([]);

  // Only the extender is removed here. The sensor behind it has to go as well, because its
  // `PanelId` is the extender's serial number.
  house.remove("Barn");
  await poll();
  expect(devicesManager.findWhere({ Name: "Hayloft" })).toBeUndefined();
});

test("saving one value in a device's `additionalData` doesn't delete the other values", async () => {
  const garage = find("Garage") as RepeaterDevice;
  garage.setRsuStatus(true);
  // Called before any poll, so the request can contain `inRSU` only if the first call has already
  // put it into the model. The same holds for `dashboardPosition` in the request before it.
  extendAdditionalData(garage, { dashboardPosition: 1 });
  expect(simulator.sent("Panels/UpdateDeviceAdditionalData")).toMatchObject([
    { panelId: hubs.Home, additionalData: '{"dashboardPosition":0,"inRSU":true}' },
    { panelId: hubs.Home, additionalData: '{"dashboardPosition":1,"inRSU":true}' },
  ]);
  // The poll brings back the notes that the server stored, and they must equal those that the app
  // has set locally.
  await poll();
  expectAgreement();
});

test("the user isn't told if the server refuses a note that the app writes by itself, and no full poll follows", async () => {
  const notes = "Panels/UpdateDeviceAdditionalData";
  const reportCode = vi.spyOn(errorManager, "triggerError");
  // Two refusals, for the two notes written below: the position that the app chooses after the
  // poll, and the status set by `setRsuStatus`.
  simulator.faults.add({ refuse: codes.errors.AccessDenied }, { on: notes, times: 2 });
  simulator.house("Home").change("Garage", { additionalData: null });
  await poll();
  (find("Garage") as RepeaterDevice).setRsuStatus(true);
  await poll();
  // Shows that both requests were really sent. Otherwise the check for no error would pass without
  // testing anything.
  expect(simulator.sent(notes)).toHaveLength(2);
  expect(reportCode).not.toHaveBeenCalled();
});

describe("Z-Wave", () => {
  const multiChannel = (subType: number, type: string, name: string) => {
    const { hub } = simulator.house("Home");
    const values = { GENERIC_DEVICE_TYPE: `GENERIC_TYPE_${type}` };
    return addZwave(hub, name, subType, "BASIC MULTI_CHANNEL", values);
  };
  // Channels of both roots are created with the same subtype and values and differ in their
  // parent, so the root alone decides whether a channel is listed.
  const addChannel = (root: DeviceRecord, name: string) =>
    addZwave(simulator.house("Home").hub, name, 16, "BASIC", {}, { ParentDeviceId: root.PkId });

  test("each channel of a double switch is listed as a device, but not the channels of a double dimmer", async () => {
    const dimmer = multiChannel(17, "SWITCH_MULTILEVEL", "Double dimmer");
    const plug = multiChannel(16, "SWITCH_BINARY", "Double plug");
    addChannel(dimmer, "Dimmer 1");
    addChannel(plug, "Plug 1");
    await poll();
    // The first channels arrived together with their roots. These arrive in a later poll, when the
    // root may have to be looked up among the devices already held.
    addChannel(dimmer, "Dimmer 2");
    addChannel(plug, "Plug 2");
    await poll();
    const names = devicesManager.map((device) => device.get("Name"));
    expect(names.filter((name) => /^(Dimmer|Plug) \d/.test(name ?? ""))).toEqual([
      "Plug 1",
      "Plug 2",
    ]);
    expect(find("Double dimmer").isMultiChannelRoot()).toBe(false);
    expect(find("Double plug").isMultiChannelRoot()).toBe(true);
  });

  test("a switch that turns out to be a power strip keeps its place in the list", async () => {
    // Taken before the change, because the model at this place is replaced by one of another class
    // and the old reference no longer helps.
    const place = devicesManager.indexOf(find("Garden lights"));
    simulator.house("Home").change("Garden lights", { additionalData: '{"isPowerStrip":true}' });
    await poll();
    expect(devicesManager.at(place)?.getSubTypeName()).toBe("ZWavePowerStrip");
    // A power strip is sorted as if it were a switch, so it stays among the switches in lists
    // ordered by `getZwaveOrder`.
    expect(devicesManager.at(place)?.getZwaveOrder()).toBe(codes.subdeviceTypes.ZWaveSwitch);
    expectAgreement();
  });

  test("if only a later poll says that a Z-Wave device is a module, its channels still become inputs and outputs", async () => {
    const { hub } = simulator.house("Home");
    addModule(hub, "Late module");
    const entries = simulator.house("Home").device("Late module").attributes ?? [];
    const isRecognition = ({ name }: { name: string }) => name === "RecognizedDeviceType";
    // Takes the entry out of the hub's own record, so the first poll delivers the module without
    // the sign that it is one.
    const [recognition] = entries.splice(entries.findIndex(isRecognition), 1);
    await poll();
    // Until the root is recognised, its channels count as ordinary devices that shortcuts may use.
    expect(find("Late module-3").get("enabledForShortcuts")).toBe(true);
    if (recognition) entries.push(recognition);
    // Only the root's record has changed in the house. Its channels must be read again all the
    // same, as their kind follows from that of the root: 1 and 2 become inputs, 3 and 4 outputs.
    await poll();
    const channels = [1, 2, 3, 4].map((number) => find(`Late module-${number}`));
    const { ZWaveMIMOInput: input, ZWaveMIMOOutput: output } = codes.subdeviceTypes;
    expect(channels.map((channel) => channel.get("subType"))).toEqual([
      input,
      input,
      output,
      output,
    ]);
    expect(channels.some((channel) => channel.get("enabledForShortcuts"))).toBe(false);
    expectAgreement();
  });

  test('a garage door that reports "pre-suspended" several times in a row shows "Please try again" only once', async () => {
    const answer = () => getAttributeValue(find(garageDoor), "IsPreSuspended");
    const report = async (IsPreSuspended: string) => {
      const door = simulator.house("Home").device(garageDoor);
      // Drops the previous answer first, so that the record never holds two entries of this name.
      const others = door.attributes?.filter(({ name }) => name !== "IsPreSuspended") ?? [];
      door.attributes = [...others, { name: "IsPreSuspended", value: IsPreSuspended }];
      // Makes the record differ from the last one even if the answer is repeated, so that the poll
      // has a change to report.
      door.batteryLevel = Number(door.batteryLevel) - 1;
      await poll();
      return answer();
    };
    expect(await report("True")).toBe("True");
    // The same answer again, this time in lower case, reads as "False", so the message isn't shown
    // twice.
    expect(await report("true")).toBe("False");
    const named = { PkId: find(garageDoor).id, Name: garageDoor } as DeviceRecord;
    // An update without the answer must not count as a break in the series: the next "True" is
    // still a repetition. Only a reported "False" ends the series, after which "True" is shown
    // again.
    devicesManager.updateData([named], [], { overwrite: false });
    expect(await report("True")).toBe("False");
    expect(await report("False")).toBe("False");
    expect(await report("True")).toBe("True");
  });

  test("a known Z-Wave device of the next hub isn't taken for the one that the user was adding before the hub switch", async () => {
    devicesManager.setOnAddZwaveDeviceFlag(true);
    // The flag set above is never switched off by the test, so ending the hub has to do it.
    endHub();
    updateAgent.syncFromBackground();
    await poll();
    simulator.house("Home").change("Dining table", { addedOrResetTime: "2999-01-01T00:00:00Z" });
    await poll();
    // Proves that the changed record did arrive. Without this, the missing event below could just
    // mean that the poll brought nothing.
    expect(heard).toContainEqual(["change"]);
    expect(heard).not.toContainEqual(["zWaveDevice:tryToAddExistingDevice"]);
  });

  test("events are triggered when a Z-Wave network update ends and when a known device is added again", async () => {
    const house = simulator.house("Home");
    const controller = house.device("Z-Wave controller");
    controller.attributes?.push({ name: "NETWORK_UPDATE_STATUS", value: "Done" });
    const added = { addedOrResetTime: "2999-01-01T00:00:00Z" };
    house.change("Garden lights", added);
    await poll();
    expect(heard).toContainEqual(["ZWaveNetworkUpdateDone", {}]);
    // The lights have a new time of adding, but the user isn't adding a device, so this is no
    // attempt to add a known one.
    expect(heard).not.toContainEqual(["zWaveDevice:tryToAddExistingDevice"]);

    devicesManager.setOnAddZwaveDeviceFlag(true);
    controller.attributes?.push({ name: "NETWORK_UPDATE_STATUS_FAILED_DEVICES", value: "3,7" });
    house.change("Dining table", added);
    // The lights change again but keep their time of adding, so of the two devices only the dining
    // table's may trigger the event. Hence exactly one is expected.
    house.change("Garden lights", { rfLevel: 2 });
    await poll();
    // Switched off before the checks, so that a failing one doesn't leave the flag set on the
    // shared manager.
    devicesManager.setOnAddZwaveDeviceFlag(false);
    expect(heard).not.toContainEqual(["ZWaveNetworkUpdateDone", {}]);
    const addedAgain = heard.filter(([event]) => event === "zWaveDevice:tryToAddExistingDevice");
    expect(addedAgain).toHaveLength(1);
  });
});

test("a toast says that a keypad has locked itself", async () => {
  simulator.house("Home").change("Entrance keypad", { isLockout: true });
  await poll();
  expect(heard).toContainEqual(["openToast", "Keypad Entrance keypad locked"]);
});

test("the simulator has a sample of every kind of device that the app can recognise", async () => {
  const house = simulator.house("Home");
  house.addSamples();
  house.addRules();
  await poll();
  expectAgreement();
  const found = devicesManager.map(kindNameOf);
  // Kinds for Z-Wave devices that can't be recognised as anything else. They have no sample.
  const unclear = ["ZWaveExtender", "ZWaveUnknown", "ZWaveMultiChannel"];
  // Compares the complete list of kinds with those found, so a newly added kind without a sample
  // fails here, and so does an unclear kind that gets recognised.
  const missing = (Object.keys(deviceKinds) as KindName[]).filter((name) => !found.includes(name));
  expect(missing).toEqual(unclear);
});

test("`devicesManager` returns devices by type, by hub or extender, and by what they can do", () => {
  const names = (devices: Device[]) => devices.map((device) => device.get("Name"));
  const { MagneticContact, Siren } = codes.deviceTypes;
  const { ZWaveSwitch, ZWaveMIMO } = codes.subdeviceTypes;
  const siren = find("Siren");

  // The siren comes first because its type is asked for first. One type is passed as text and the
  // other as a number, and both must match.
  expect(names(devicesManager.getDevicesByTypes([String(Siren), MagneticContact]))).toEqual([
    "Siren",
    "Front door",
    "Back door",
    "Kitchen window",
    "Garage side door",
  ]);
  // For an extender's id, the extender itself heads the list. Without an id, as below, extenders
  // are left out.
  expect(names(devicesManager.getDevicesOfPanel("10000559"))).toEqual([
    "Garage",
    "Garage side door",
    "Workbench",
  ]);
  const ofHub = names(devicesManager.getDevicesOfPanel());
  expect(ofHub).toContain("Dana's tag");
  expect(ofHub).not.toContain("Garage");
  expect(names(devicesManager.getControllableDevices()).at(-1)).toBe("Basement (EA96)");
  expect(names(devicesManager.getTemperatureDevices())).toContain("Basement (EA96)");
  // Set directly on the model, so no poll is needed. It is set back afterwards, so that the later
  // checks see the thermostat online again.
  find("Basement (EA96)").set({ IsOnline: false });
  expect(names(devicesManager.getTemperatureDevices())).not.toContain("Basement (EA96)");
  find("Basement (EA96)").set({ IsOnline: true });
  expect(names(devicesManager.filterByErrors())).toEqual([]);
  expect(getDevicesByTypesWithoutTrigger([Siren], [{ device: siren }])).toEqual([]);
  expect(
    names(getDevicesByTypesAndSubtype([{ subType: ZWaveSwitch }, { subType: ZWaveMIMO }])),
  ).toEqual(["Garden lights"]);
  expect(devicesManager.getDeviceByPkId(String(siren.id))).toBe(siren);
  expect(devicesManager.isMainHubEmpty()).toBe(false);

  // `where` returns a new array, so removing devices inside the loop doesn't skip any. With the
  // readers and the keypad gone, nothing can read a tag, and the hub's tags disappear from its
  // list.
  for (const tag of devicesManager.where({ Type: codes.deviceTypes.TagReader }))
    devicesManager.remove(tag);
  devicesManager.remove(find("Entrance keypad"));
  expect(names(devicesManager.getDevicesOfPanel())).not.toContain("Dana's tag");
  expect(devicesManager.isDongleConnected()).toBe(true);
  // Without the controller the Z-Wave nodes are no longer controllable, although they are still
  // held. The thermostat remains.
  devicesManager.remove(find("Z-Wave controller"));
  expect(names(devicesManager.getControllableDevices())).toEqual(["Basement (EA96)"]);
});

test("`devicesManager` finds names and access codes that two devices share", async () => {
  const house = simulator.house("Home");
  const tag = house.add("tag", "Kim's tag", { Id: 9, accessCode: "2580" });
  // The same tag on an extender: equal `Id`, other `PanelId`. Neither its name nor its code may
  // count as shared with itself.
  house.add("tag", "Kim's tag", { Id: 9, PanelId: 10_000_559, accessCode: "2580" });
  // Of these codes only "1234" is to be reported. "0000" occurs twice as well but doesn't count as
  // a duplicate.
  const others = ["1234", "1234", "0000", "0000", ""];
  for (const accessCode of others) house.add("tag", "Lee's tag", { accessCode });
  await poll();
  const sameName = (Name: string, key: number) =>
    devicesManager.getDeviceWithTheSameName({ Name }, key);
  const siren = find("Siren");
  expect(sameName("Siren", Number(siren.id))).toEqual([]);
  expect(sameName("Siren", tag.PkId)).toEqual([siren]);
  expect(sameName("Kim's tag", tag.PkId)).toEqual([]);
  expect(devicesManager.getTagAccessCodeDuplications()).toEqual(["1234"]);
});

test("dimmers and a module's inputs can trigger rules only if the hub supports it", async () => {
  const { ZWaveDimmer, ZWaveMIMOInput } = codes.subdeviceTypes;
  const triggers = (isAble: boolean) => {
    const type = codes.panelCapabilities.StartAllSirensDimmerTriggerMIMOPowerStripTapSupport;
    // There is no poll between the two calls, so the capability has to be read when the list is
    // asked for, and not when the devices are created.
    panelCapabilitiesService.updateData([{ type, value: isAble }]);
    return getDevicesBySubTypesWithoutTrigger([ZWaveDimmer, ZWaveMIMOInput], []).map((device) =>
      device.get("Name"),
    );
  };
  expect(triggers(true)).toEqual(["Dining table", "MIMO-4-1", "MIMO-4-2"]);
  expect(triggers(false)).toEqual([]);
});
