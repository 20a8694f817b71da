/*
 * Runs `editedDevice` against a simulated house to check that a draft keeps edits apart from the
 * device in `devicesManager` until a save succeeds. The tests load the devices, open one by name
 * through `edit`, change the draft and then look at the held device, the requests sent or the
 * simulator's own state. Opening another device drops the draft, so the order of `edit` calls
 * matters. Later tests fix the exact fields sent for several kinds and how a lock sensor's
 * settings are read back.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { View } from "@/base/view";
import type { DeviceFields } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { deviceKinds, kindNameOf } from "@/services/devices/kinds";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import type { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import { navigationState } from "@/services/navigation/navigation_state";
import { endHub } from "@/services/session/lifetime";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import { type DeviceDraft, editedDevice } from "./edited_device";

const house = useSimulatedHouse();

beforeEach(() => house.takeDevices());

/**
 * Finds the device by the name it has now, not by the one in a draft. The cast hides the undefined
 * that comes back for a device that was removed.
 */
const edit = (name: string) => editedDevice.setEditItemOnTheSide(findHeld(name).id) as DeviceDraft;

test("unsaved edits of a device are kept until the user edits another device or goes to another hub", async () => {
  edit("Front door").change({ Name: "Main door" });
  expect(edit("Front door").get("Name")).toBe("Main door");
  // Opening the siren drops the draft of the door, so the next line sees the door's old name
  // again.
  expect(edit("Siren").isChanged).toBe(false);
  expect(edit("Front door").get("Name")).toBe("Front door");

  edit("Siren").change({ Name: "Horn" });
  endHub();
  await house.takeDevices();
  expect(edit("Siren").get("Name")).toBe("Siren");
});

test("a device that was removed can't be edited any more, even if it has unsaved edits", () => {
  edit("Siren").change({ Name: "Horn" });
  const siren = findHeld("Siren");
  devicesManager.remove(siren);
  expect(editedDevice.setEditItemOnTheSide(siren.id)).toBeUndefined();
});

test.each([
  ["from the device's page", () => void edit("Siren")],
  ["directly by its address", () => editedDevice.clearData()],
])("a device's sub-screen opened %s asks before its unsaved edits are lost", (_where, come) => {
  come();
  const screen = new View();
  // Both callbacks read this variable when navigation is tried, so one assignment later lifts both
  // guards.
  let isEdited = true;
  const go = vi.fn();
  editedDevice.keepWhile(screen, { hasOwnEdits: () => isEdited });
  navigationState.checkIfCanGoBack(go);
  editedDevice.keepWhile(screen, { isNeeded: () => isEdited });
  navigationState.checkIfCanNavigate(go);
  expect(go).not.toHaveBeenCalled();
  isEdited = false;
  navigationState.checkIfCanNavigate(go);
  expect(go).toHaveBeenCalledOnce();
  screen.remove();
});

test("only the edited fields of a device change, and only after the server has accepted them", async () => {
  const door = findHeld("Front door");
  const draft = edit("Front door");
  draft.change({ Name: "Siren", chime: false });
  // Meanwhile somebody else changed the device.
  door.set({ nightPartition: true, isOpen: true });

  // Another device is called "Siren", and the hub refuses the draft with the response 88. Neither
  // edit may reach the held device, not even `chime`, which the next save gets accepted.
  expect(await editedDevice.saveEditDeviceToServer()).toMatchObject({ reply: { Response: 88 } });
  expect(door.attributes).toMatchObject({ Name: "Front door", chime: true });

  draft.change({ Name: "Main door" });
  // Not awaited yet, so that the next line sees the device while the save is under way.
  const saving = editedDevice.saveEditDeviceToServer();
  expect(door.get("Name")).toBe("Front door");
  await saving;
  const sent = house.simulator.sent("ModifyDevice").at(-1);
  // The `chime` edit is still in the draft after the refusal and goes out with the new name.
  // `partition` is sent without having been edited, since the request carries other settings of
  // the device too.
  expect(sent).toMatchObject({ partition: 6, chime: false });
  // `isOpen` stays true: writing the whole draft back could undo what changed in the device
  // meanwhile.
  expect(door.attributes).toMatchObject({ Name: "Main door", chime: false, isOpen: true });
  expect(draft.isChanged).toBe(false);
});

const lockSettings = {
  lockedPosition: "Vertical",
  reportingInterval: 30,
  ledIndication: 2,
} as const;

/** Valid values for fields that are neither switches nor take any number. */
const values: Partial<DeviceFields> = {
  securityMode: 32,
  accessCode: "1234",
  lockedPosition: "Vertical",
  modifyDeviceParameters: lockSettings,
};

function another(field: keyof DeviceFields, present: unknown): unknown {
  // Listed values come first, as a security mode of 16 would otherwise become 17, and an object
  // false. Numbers grow by one, and whatever is left is negated, so a missing value becomes true.
  // An unlisted string throws, because no valid one can be made up here.
  if (field in values) return values[field];
  if (typeof present === "number") return present + 1;
  if (typeof present === "string") throw new Error(`"values" above lacks another "${field}"`);
  return !present;
}

test("every field that a kind of device lists in `saves` reaches the hub", async () => {
  house.simulator.house().addSamples();
  await house.takeDevices();
  for (const [kind, row] of Object.entries(deviceKinds)) {
    // A kind without a device falls back to its own name, which is looked up only if the kind
    // lists fields to save.
    const name = devicesManager.find((device) => kindNameOf(device) === kind)?.get("Name") ?? kind;
    for (const field of "saves" in row ? row.saves : []) {
      const value = another(field, findHeld(name).get(field));
      edit(name).change({ [field]: value });
      const outcome = await editedDevice.saveEditDeviceToServer();
      expect(outcome, `${field} of ${kind}`).toMatchObject({ reply: { Response: 0 } });
      // A device that sleeps reports later.
      await vi.advanceTimersByTimeAsync(1000);
      await house.takeDevices();
      expect(read(field, name), `${field} of ${kind}`).toEqual(value);
    }
  }
});

/** Returns the field's value after the save. */
function read(field: keyof DeviceFields, name: string): unknown {
  // These settings are read from the held sensor after the reload. Other fields come from the
  // simulated hub itself, so a change that got no further than the app's own copy would fail.
  if (field === "modifyDeviceParameters") return (findHeld(name) as ZwaveLockSensor).getSettings();
  return (house.simulator.house().device(name) as Partial<DeviceFields>)[field];
}

// `settings` is the exact end of the request's JSON, after the panel's id, with PK in place of the
// device's key. Order counts, and so does null against a missing field: the keypad sends null for
// `isOutdoorMode`, whereas an unedited tag has no `accessCode` at all.
test.each<[what: string, name: string, edits: Partial<DeviceFields>, settings: string]>([
  [
    "a motion detector",
    "Living room",
    { nightPartition: true, petImmune: true },
    '"deviceId":PK,"modifyDeviceParameters":{"deviceType":"PirMotionDetector","deviceName":"It","securityMode":8,"chime":false,"bypass":0,"petImmune":true,"partition":4}',
  ],
  [
    "a door contact",
    "Front door",
    { chime: false },
    '"deviceId":1,"newName":"It","deviceType":2,"securityMode":16,"chime":false,"bypass":0,"partition":6,"methodToInvoke":"ModifyDevice"',
  ],
  [
    "a keypad",
    "Entrance keypad",
    {},
    '"deviceId":1,"newName":"It","isBeepEnable":true,"fullExitBeepsEnabled":true,"isOutdoorMode":null,"doorBellEnabled":null,"methodToInvoke":"ModifyTagReaderKeypad"',
  ],
  [
    "a tag reader",
    "TagReader-1",
    { isOutdoorMode: true },
    '"deviceId":1,"newName":"It","isBeepEnable":true,"fullExitBeepsEnabled":null,"isOutdoorMode":true,"doorBellEnabled":false,"methodToInvoke":"ModifyTagReader"',
  ],
  ["a tag", "Dana's tag", {}, '"deviceId":1,"name":"It"'],
  [
    "a tag whose access code was deleted",
    "Dana's tag",
    { accessCode: "" },
    '"deviceId":1,"name":"It","accessCode":""',
  ],
  [
    "a siren",
    "Siren",
    {},
    '"deviceId":1,"newName":"It","deviceType":24,"methodToInvoke":"RenameDevice"',
  ],
  [
    "a garage door controller",
    "GARAGE DOOR CONTROLLER-8",
    {},
    '"deviceId":PK,"modifyDeviceParameters":{"deviceType":"ZWaveController","zwaveDeviceType":"GarageDoorController","deviceName":"It"}',
  ],
  [
    "a lock sensor",
    "LOCK SENSOR-2",
    { lockedPosition: "Vertical", modifyDeviceParameters: lockSettings },
    '"deviceId":PK,"modifyDeviceParameters":{"lockedPosition":"Vertical","reportingInterval":30,"ledIndication":2,"deviceType":"ZWaveController","zwaveDeviceType":"LockSensor","deviceName":"It"}',
  ],
])("saving %s sends exactly the fields that its kind needs", async (_, name, edits, settings) => {
  house.simulator.house().addSamples();
  await house.takeDevices();
  edit(name).change({ Name: "It", ...edits });
  await editedDevice.saveEditDeviceToServer();
  const text = JSON.stringify(house.simulator.requests[0]?.body);
  // The added brace closes the body. The key is looked up under "It", the name that the device has
  // once the save was accepted. Rows with a fixed `deviceId` contain no PK to replace.
  expect(text.split('"panelId":1001,')[1]).toBe(
    `${settings}}`.replace("PK", String(findHeld("It").id)),
  );
});

test("after a lock sensor's settings were saved, the app reads them back from the sensor", async () => {
  const draft = edit("LOCK SENSOR-2");
  // `modifyDeviceParameters` is replaced as a whole, so the present settings are copied and one is
  // changed. The request below then still has "Horizontal" and 1 for the others.
  const settings = (editedDevice.getCopy() as ZwaveLockSensor).getSettings();
  draft.change({ modifyDeviceParameters: { ...settings, reportingInterval: 30 } });
  await editedDevice.saveEditDeviceToServer();
  expect(house.simulator.requests.map(({ path }) => path)).toEqual([
    "ZolDevices/ModifyDevice",
    "ZWaveDevices/ExecuteActions",
  ]);
  expect(house.simulator.requests[0]?.body.modifyDeviceParameters).toEqual({
    lockedPosition: "Horizontal",
    reportingInterval: 30,
    ledIndication: 1,
    deviceType: "ZWaveController",
    zwaveDeviceType: "LockSensor",
    deviceName: "LOCK SENSOR-2",
  });
  await vi.advanceTimersByTimeAsync(1000);
  await house.takeDevices();
  const held = findHeld("LOCK SENSOR-2");
  expect(held).toBeInstanceOf(ZwaveLockSensor);
  expect((held as ZwaveLockSensor).getReportingInterval()).toBe(30);
});

test("until a sleeping lock sensor wakes up and reports its settings, the app uses those last saved", async () => {
  const sensor = findHeld("LOCK SENSOR-2") as ZwaveLockSensor;
  const settings = { ...sensor.getSettings(), reportingInterval: 30, ledIndication: 3 };
  // A copy from before the save, with the settings that the sensor reported earlier. The
  // simulator's own records may change with the save.
  const records = structuredClone(house.simulator.house().hub.devices);
  edit("LOCK SENSOR-2").change({ modifyDeviceParameters: settings });
  await editedDevice.saveEditDeviceToServer();
  // Another phone has changed the locked position, and a poll returns all devices.
  const turned = records.map((record) => ({ ...record, lockedPosition: "Vertical" as const }));
  devicesManager.updateData(turned, [], { overwrite: true });
  edit("LOCK SENSOR-2").change({ Name: "Key" });
  await editedDevice.saveEditDeviceToServer();
  // 30 and 3 come from the last save, although the poll repeated the older reports.
  // `lockedPosition` follows the poll, where it is a field of the record and not a report.
  const renaming = house.simulator.sent("ZolDevices/ModifyDevice").at(-1);
  expect(renaming?.modifyDeviceParameters).toMatchObject({
    reportingInterval: 30,
    ledIndication: 3,
    lockedPosition: "Vertical",
  });

  // The sensor reports its settings one by one.
  const attributes = [
    ...(sensor.get("attributes") ?? []).filter(({ name }) => !name.endsWith("_REPORT")),
    {
      name: "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT",
      value: '[{"parameterNumber":1,"configurationValue":[45]}]',
    },
  ];
  // Only parameter 1 is reported, with 45, and the older reports are left out. So the interval
  // becomes 45, while `ledIndication` has no report and stays at the saved 3.
  const record = { PkId: sensor.id, attributes } as DeviceRecord;
  devicesManager.updateData([record], [], { overwrite: false });
  expect((findHeld("Key") as ZwaveLockSensor).getSettings()).toMatchObject({
    reportingInterval: 45,
    ledIndication: 3,
  });
});

test("edits of a device's `additionalData` or Z-Wave attributes change only the draft, not the device", () => {
  edit("MIMO-4");
  editedDevice.changeAdditionalData({ isSmokeCannon: true });
  expect((editedDevice.getCopy() as ZwaveMimo).isSmokeCannon()).toBe(true);
  // The copy and the held device must not share this data, or the held one would change before a
  // save.
  expect((findHeld("MIMO-4") as ZwaveMimo).isSmokeCannon()).toBe(false);

  const draft = edit("Z-Wave controller");
  // `UNKNOWN` isn't among the controller's attributes and is ignored, while the known one is
  // replaced rather than added. The unchanged length below shows both.
  editedDevice.updateItemDataZWave({ CONTROLLER_IS_REAL_PRIMARY: "False", UNKNOWN: "1" });
  const attributes = draft.get("attributes");
  expect(attributes).toContainEqual({ name: "CONTROLLER_IS_REAL_PRIMARY", value: "False" });
  expect(attributes).toHaveLength(findHeld("Z-Wave controller").get("attributes")?.length ?? 0);
});
