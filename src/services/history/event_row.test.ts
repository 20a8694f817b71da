/*
 * Checks what `describeEvent` makes of an event: its texts, icons and flags, and whether it is
 * visible at all. Most cases go through `describe`, which builds a complete record from an event's
 * name and the few details that matter to the case. The last three tests compare whole tables
 * instead: the kinds that can be shown with the simulator's samples, with the kinds that the
 * history requests, and with the alarms known elsewhere. They fail when a kind is added in one
 * place only.
 */
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { looseNameByCode } from "@/codes/lookups/find";
import { getDefaultEventTypeList } from "@/codes/lookups/history_events";
import type { EventRecord } from "@/wire/events";
import { createSimulator } from "../../../simulator/simulator";
import { describeEvent, type EventRow } from "./event_row";
import { eventKinds } from "./kinds";

const { deviceTypes, historyEvents: events, subdeviceTypes } = codes;
const { MagneticContact, PhotoPir, SmartRepeater, TagReader, ZWave } = deviceTypes;

/**
 * Turns codes back into names, so that a failed comparison shows which events are concerned. It is
 * given codes as text here, since they come from object keys and from a split list.
 */
const nameOf = looseNameByCode(events);

/**
 * What a case may change in the usual record. `data`, `type`, `subType` and `label` are put into
 * `AdditionalData` and `Header`, which is why those two can't be given directly. The other fields
 * replace the record's own under the same name.
 */
interface Details extends Partial<Omit<EventRecord, "Header" | "AdditionalData">> {
  data?: unknown;
  type?: number;
  subType?: number;
  label?: string | null;
}

/**
 * Describes an event of a door contact named "Hall", caused by Ann, unless the details say
 * otherwise. The other fields are spread last, so they win over the defaults: `UserName: ""` gives
 * an event without a user, and `Header: undefined` one that can't be read.
 */
function describe(name: keyof typeof events, details: Details = {}): EventRow {
  // The defaults apply only to details that are left out. A label of null stays null, which the
  // case of the Z-Wave device without a name needs.
  const { data = null, type = MagneticContact, subType = 0, label = "Hall", ...fields } = details;
  // An object is sent as JSON, and a text goes in as it is, so that a case can also have data that
  // isn't valid JSON, such as `"a":"b"}`. The quotes inside `LocalTime` are deliberate:
  // `describeEvent` must strip them before it reads the time. `Time` is the same moment in
  // milliseconds.
  return describeEvent({
    EventCodeId: events[name],
    AdditionalData: typeof data === "object" && data ? JSON.stringify(data) : (data as string),
    UserName: "Ann",
    UserId: 1,
    ImageGroupId: null,
    Header: {
      LocalTime: '"2026-05-02T23:30:00.000Z"',
      Time: "1777764600000",
      DeviceType: type,
      SubDeviceType: subType,
      DeviceLabel: label,
      IsZwaveDongleDevice: false,
    },
    ...fields,
  });
}

/**
 * Says nothing about the reason. An event is hidden if its kind is unknown, if the kind hides it,
 * or if reading it threw an error, and all three look the same here.
 */
const hidden = { visible: false };
/**
 * For this sub-type, `ZwaveData` holds a level, shown in percent: "50,1" gives 50%, and the
 * highest level, 99, gives 100%. For a door lock, "255" gives "Close" instead.
 */
const dimmer = { type: ZWave, subType: subdeviceTypes.ZWaveDimmer };
/**
 * Additional data with a `PanelHierarchyType` of 1 makes the event one of an extender, and `Name`
 * goes into the title: "Disarmed (Garage)". With 0, as in the case of an arming, the title has the
 * mode: "Armed (Away)".
 */
const ofRepeater = { PanelHierarchyType: 1, Name: "Garage" };

// Each case has its title, the name of the event, the details that differ from the usual record,
// and the fields of the row that matter. Many cases come in pairs that differ in one detail, such
// as a door's opening reported by a door contact, which is shown, and by a motion detector, which
// is hidden. A change to one of a pair should leave the other as it is.
test.each<[string, keyof typeof events, Details, Partial<EventRow>]>([
  [
    "an alarm is shown with its device, its time and a red sign",
    "BurglaryAlarm",
    {},
    {
      visible: true,
      title: "Hall",
      description: "Intrusion alarm activated",
      dateTime: "05/02/2026, 11:30 PM",
      familyFont: "icon-ic_door_window_sensor light_grey_icon",
      familyStatusFont: "icon-ic_intrusion red_icon",
      isPlayable: false,
    },
  ],
  [
    'the server\'s code for a technician is shown as "technician"',
    "FireAlarmCancelled",
    { UserName: "#{t}AssistantUser" },
    { title: "technician" },
  ],
  [
    'the server\'s code for a deleted user is shown as "deleted user"',
    "FireAlarmCancelled",
    { UserName: "{deleted_user}17" },
    { title: "deleted user" },
  ],
  [
    "an alarm dismissed by an unknown user is shown with its device",
    "FireAlarmCancelled",
    { UserName: "" },
    { title: "Hall" },
  ],
  [
    "a panic alarm has the red icon of the device that raised it",
    "PanicAlarm",
    { type: 8 },
    { familyFont: "icon-ic_remote_control red_icon" },
  ],
  [
    "a panic alarm without a user takes the user's name from its additional data",
    "PanicAlarm",
    { UserName: "", data: { UserName: "Bob" } },
    { description: "By Bob" },
  ],
  [
    "a panic alarm names no user if its additional data has several fields, so that the name isn't certain",
    "PanicAlarm",
    { UserName: "", data: { Id: 4, Name: "Bob" } },
    { description: null },
  ],
  [
    "a panic alarm names no user if its additional data can't be read",
    "PanicAlarm",
    { UserName: "", data: '"a":"b"}' },
    { description: null },
  ],
  [
    'the opening of a door is shown as "Opened"',
    "DoorOpened",
    {},
    { visible: true, description: "Opened" },
  ],
  [
    'the event "door opened" is hidden if it comes from a motion detector',
    "DoorOpened",
    { type: PhotoPir },
    hidden,
  ],
  ["a low battery is hidden if it is the hub's", "LowBattery", { type: 0 }, hidden],
  [
    'the removal of the hub\'s battery has the title "Hub"',
    "BatteryRemoved",
    { type: 0 },
    { title: "Hub", description: "Missing battery" },
  ],
  [
    'a request for a fast response unit is shown as successful if its additional data is "TRUE"',
    "FastResponseRequested",
    { data: "TRUE" },
    { description: "Successful" },
  ],
  [
    "a request for a fast response unit is shown as failed if it has no additional data",
    "FastResponseRequested",
    {},
    { description: "failed" },
  ],
  [
    "an arming is shown with its mode",
    "RegularUserArm",
    { data: { PanelHierarchyType: 0 } },
    { title: "Armed (Away)" },
  ],
  ["an arming without additional data is hidden", "RegularUserArm", { data: "" }, hidden],
  [
    "an arming by an unknown user names only the tag reader",
    "RegularUserArm",
    { data: "255", type: TagReader },
    { description: "From Hall" },
  ],
  [
    "an arming at a tag reader names the user and the reader",
    "RegularUserArm",
    { data: "{}", type: TagReader },
    { description: "By Ann from Hall" },
  ],
  [
    "a disarming by tag names the tag and the device",
    "RegularUserDisarm",
    { data: { TagName: "Key" } },
    { description: "By Key from Hall" },
  ],
  [
    "a disarming of an extender is shown with the extender's name and icon",
    "RegularUserDisarm",
    { data: ofRepeater },
    { title: "Disarmed (Garage)", familyFont: "icon-ic_repeater purple_icon" },
  ],
  [
    'the return of the hub\'s mains power has the title "Hub"',
    "ACPowerStatus",
    { data: "True", type: 0 },
    { title: "Hub", description: "Power restored" },
  ],
  [
    "the loss of an extender's mains power has the extender's name as its title",
    "ACPowerStatus",
    { data: "False", type: SmartRepeater },
    { title: "Hall" },
  ],
  [
    "an extender's switch to its backup connection has the extender's name as its title",
    "PanelSwitchedToBackupLink",
    { PanelHierarchyType: 1, PanelName: "Barn" },
    { title: "Barn" },
  ],
  [
    "a clip names the user who took it, and can be played",
    "VideoMessageEnded",
    {},
    { description: "Video taken by Ann", isPlayable: true },
  ],
  [
    "a clip has no play button if the user who took it has been deleted",
    "VideoMessageEnded",
    { UserName: "{deleted_user}1" },
    { isPlayable: false },
  ],
  [
    "a security clip that may be incomplete is shown as being in transfer, but can be played",
    "VideoClipMessageEnded",
    { data: "no record" },
    { description: "Security video taken, transfer in progress", isPlayable: true },
  ],
  [
    "a complete security clip isn't shown as being in transfer",
    "VideoClipMessageEnded",
    { data: { IsForced: true } },
    { description: "Security video taken" },
  ],
  [
    "a Z-Wave device that was added is shown",
    "ZwaveStatusEvent",
    { data: "AddRemoveDongleStatus,1" },
    { description: "Added" },
  ],
  [
    "an unknown status of a Z-Wave device is hidden",
    "ZwaveStatusEvent",
    { data: "AddRemoveDongleStatus,2" },
    hidden,
  ],
  [
    "the removal of a Z-Wave device without a name is hidden",
    "ZwaveStatusEventNew",
    { data: "DeviceRemovedStatus", label: null },
    hidden,
  ],
  [
    "a dimmer's level is shown in percent",
    "ZwaveData",
    { ...dimmer, data: "50,1" },
    { description: "Turned on (50%). By Ann" },
  ],
  [
    "a dimmer's highest level, 99, is shown as 100 percent",
    "ZwaveData",
    { ...dimmer, data: "99" },
    { description: "Turned on (100%). By Ann" },
  ],
  [
    'the locking of a door lock is shown as "Close", not as "Turned on"',
    "ZwaveData",
    { type: ZWave, subType: 64, data: "255", UserName: "" },
    { description: "Close" },
  ],
  [
    "a rule that has run is shown with its name",
    "RuleExecuted",
    { data: { Name: "Night", StatusCode: "3" } },
    { title: "Night" },
  ],
  [
    "a rule's event is hidden if its status isn't a text",
    "RuleExecuted",
    { data: { Name: "Night", StatusCode: 3 } },
    hidden,
  ],
  [
    "a rule's event is hidden if it lacks the rule's name",
    "RuleExecuted",
    { data: { StatusCode: "3" } },
    hidden,
  ],
  [
    "a Nest home's event is shown with the home's name",
    "NestHomeStateChanged",
    { data: { HomeName: "Town", State: 1 } },
    { title: "Town" },
  ],
  [
    "a Nest home's event is hidden if the code of the home's new state is unknown",
    "NestHomeStateChanged",
    { data: { HomeName: "Town", State: 9 } },
    hidden,
  ],
  [
    "the event that a cloud camera lost or regained its connection is hidden if it doesn't say which",
    "CmCameraStatusChanged",
    { data: {} },
    hidden,
  ],
  [
    "the event about a cloud camera's software update is hidden if the update's status is unknown",
    "CmSwUpdrageStatusChanged",
    { data: { Status: "Busy" } },
    hidden,
  ],
  [
    "if an outside service such as IFTTT has started the sirens, the service is named",
    "StartStopSirenStatus",
    { data: { IsStart: true, Source: 128 } },
    { description: "by IFTTT" },
  ],
  [
    "a signal test of the installation mode is hidden",
    "InstallationModeConfiguration",
    { data: { InstallationModeType: 2 } },
    hidden,
  ],
  [
    "an event of the installation mode is shown even if its type is unknown",
    "InstallationModeConfiguration",
    { data: { InstallationModeType: 7 } },
    { visible: true },
  ],
  [
    'the end of the service mode is shown as "Ended by system" if the event names no user',
    "ServiceModeEnd",
    { UserName: "" },
    { description: "Ended by system" },
  ],
  ["the event that a user was added is hidden", "NewUser", {}, hidden],
  [
    "an event that can't be read is hidden",
    "BurglaryAlarm",
    { Header: undefined } as never,
    hidden,
  ],
])("%s", (_title, name, details, row) => {
  // Compares only the fields that the case names, so a row may change in other fields without
  // failing here.
  expect(describe(name, details)).toMatchObject(row);
});

// Each case has its title, the additional data, the sub-type and the expected icon. Neither the
// data nor the sub-type decides alone. Sub-type 16 gives a switch even if the data says
// `LockSensor`, but a dry contact if it says `MIMO`. Sub-type 17 with colours gives an LED bulb,
// except for the one combination of manufacturer and product that is listed. The spaces around
// `MIMO` and the text after the comma check that neither prevents the match.
test.each<[string, string, number, string]>([
  [
    "a dimmer with colours is shown as an LED bulb",
    "COMMAND_CLASS_SWITCH_COLOR",
    17,
    "icon-ic_led_bulb",
  ],
  [
    "a model of dimmer that wrongly reports colours is shown as a dimmer, not as an LED bulb",
    "COMMAND_CLASS_SWITCH_COLOR,MANUFACTURER_SPECIFIC_ManufacturerID:134,MANUFACTURER_SPECIFIC_ProductID:99",
    17,
    "icon-ic_dimmer",
  ],
  [
    "a device that the server recognises as a module has a module's icon, whatever its sub-type is",
    "RecognizedDeviceType: MIMO ,x",
    16,
    "icon-ic_dry_contact",
  ],
  [
    "a device with the sub-type of a lock sensor is shown as a lock sensor",
    "RecognizedDeviceType:LockSensor",
    263,
    "icon-lock_sensor",
  ],
  [
    "a device with the sub-type of a switch is shown as a switch, even if it was recognised as a lock sensor",
    "RecognizedDeviceType:LockSensor",
    16,
    "icon-ic_switch",
  ],
  ["a second Z-Wave controller is shown as a remote control", "", 2, "icon-ic_zwave_remote"],
  [
    "a Z-Wave device of an unknown sub-type has the general Z-Wave icon",
    "",
    4711,
    "icon-ic_other_zwave",
  ],
])("%s", (_title, data, subType, icon) => {
  const row = describe("ZwaveSecurityNodeInformationEvent", { type: ZWave, subType, data });
  // An exact comparison, so the colour class counts too. An event that can't be read would have an
  // empty icon and fail here.
  expect(row.familyFont).toBe(`${icon} light_grey_icon`);
});

test("the simulator has a sample of every kind of event, and the history hides only the five that it should", () => {
  // A new simulator's hub already has a past. It is used unchanged here, as the set of samples.
  const past = createSimulator().house().hub.events;
  // Object keys are texts, so the numeric codes are converted. Otherwise every kind would seem to
  // lack a sample.
  const seen = new Set(past.map((event) => String(event.EventCodeId)));
  const missing = Object.keys(eventKinds).filter((code) => !seen.has(code));
  expect(missing.map(nameOf)).toEqual([]);
  // A kind that throws on its own sample ends up here as well, so the comparison below also shows
  // samples that can't be read.
  const unseen = past.filter((event) => !describeEvent(event).visible);
  const { NewUser, UserDeleted, ServiceModeReminder } = events;
  const { CmSwUpdrageStatusChanged, InstallationModeConfiguration } = events;
  // A code is in the set if at least one of its samples is hidden, not only if all are.
  // `InstallationModeConfiguration`, for instance, is shown or hidden depending on its type.
  expect(new Set(unseen.map((event) => event.EventCodeId))).toEqual(
    new Set([
      NewUser,
      UserDeleted,
      ServiceModeReminder,
      CmSwUpdrageStatusChanged,
      InstallationModeConfiguration,
    ]),
  );
});

test("the history requests the kinds of events that it can show", () => {
  const asked = new Set(getDefaultEventTypeList().split(","));
  const known = Object.keys(eventKinds);
  const notAsked = known.filter((code) => !asked.has(code)).map(nameOf);
  // These kinds can be described but aren't in the default list. A new kind must be added to that
  // list, or to this one if the history isn't meant to request it. The names are sorted because
  // their order has no meaning.
  expect(notAsked.sort()).toEqual(["IpCameraDeleted", "NewIpCamera", "ZwaveData"]);
  const notShown = [...asked].filter((code) => !known.includes(code)).map(nameOf);
  // These are requested although no kind describes them, so `describeEvent` takes them for unknown
  // and hides them.
  expect(notShown.sort()).toEqual(["NewUser", "ServiceModeReminder", "UserDeleted"]);
});

test("the same events are alarms in the history and in push messages about another hub", () => {
  const names = Object.keys(events) as (keyof typeof events)[];
  // Each event is described with the default details, so without additional data. A kind that
  // throws without it gives the empty row, which isn't an alarm, and would be missing here.
  const alarms = names.filter((name) => describe(name).isAlarm);
  // Both sides are names, not codes, so an entry of `alarmEvents` must have the same key as in
  // `historyEvents`.
  expect(alarms.sort()).toEqual(Object.keys(codes.alarmEvents).sort());
});
