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

const nameOf = looseNameByCode(events);

interface Details extends Partial<Omit<EventRecord, "Header" | "AdditionalData">> {
  data?: unknown;
  type?: number;
  subType?: number;
  label?: string | null;
}

function describe(name: keyof typeof events, details: Details = {}): EventRow {
  const { data = null, type = MagneticContact, subType = 0, label = "Hall", ...fields } = details;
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

const hidden = { visible: false };
const dimmer = { type: ZWave, subType: subdeviceTypes.ZWaveDimmer };
const ofRepeater = { PanelHierarchyType: 1, Name: "Garage" };

test.each<[keyof typeof events, Details, Partial<EventRow>]>([
  [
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
  ["FireAlarmCancelled", { UserName: "#{t}AssistantUser" }, { title: "technician" }],
  ["FireAlarmCancelled", { UserName: "{deleted_user}17" }, { title: "deleted user" }],
  ["FireAlarmCancelled", { UserName: "" }, { title: "Hall" }],
  ["PanicAlarm", { type: 8 }, { familyFont: "icon-ic_remote_control red_icon" }],
  ["PanicAlarm", { UserName: "", data: { UserName: "Bob" } }, { description: "By Bob" }],
  ["PanicAlarm", { UserName: "", data: { Id: 4, Name: "Bob" } }, { description: null }],
  ["PanicAlarm", { UserName: "", data: '"a":"b"}' }, { description: null }],
  ["DoorOpened", {}, { visible: true, description: "Opened" }],
  ["DoorOpened", { type: PhotoPir }, hidden],
  ["LowBattery", { type: 0 }, hidden],
  ["BatteryRemoved", { type: 0 }, { title: "Hub", description: "Missing battery" }],
  ["FastResponseRequested", { data: "TRUE" }, { description: "Successful" }],
  ["FastResponseRequested", {}, { description: "failed" }],
  ["RegularUserArm", { data: { PanelHierarchyType: 0 } }, { title: "Armed (Away)" }],
  ["RegularUserArm", { data: "" }, hidden],
  ["RegularUserArm", { data: "255", type: TagReader }, { description: "From Hall" }],
  ["RegularUserArm", { data: "{}", type: TagReader }, { description: "By Ann from Hall" }],
  ["RegularUserDisarm", { data: { TagName: "Key" } }, { description: "By Key from Hall" }],
  [
    "RegularUserDisarm",
    { data: ofRepeater },
    { title: "Disarmed (Garage)", familyFont: "icon-ic_repeater purple_icon" },
  ],
  ["ACPowerStatus", { data: "True", type: 0 }, { title: "Hub", description: "Power restored" }],
  ["ACPowerStatus", { data: "False", type: SmartRepeater }, { title: "Hall" }],
  ["PanelSwitchedToBackupLink", { PanelHierarchyType: 1, PanelName: "Barn" }, { title: "Barn" }],
  ["VideoMessageEnded", {}, { description: "Video taken by Ann", isPlayable: true }],
  ["VideoMessageEnded", { UserName: "{deleted_user}1" }, { isPlayable: false }],
  [
    "VideoClipMessageEnded",
    { data: "no record" },
    { description: "Security video taken, transfer in progress", isPlayable: true },
  ],
  ["VideoClipMessageEnded", { data: { IsForced: true } }, { description: "Security video taken" }],
  ["ZwaveStatusEvent", { data: "AddRemoveDongleStatus,1" }, { description: "Added" }],
  ["ZwaveStatusEvent", { data: "AddRemoveDongleStatus,2" }, hidden],
  ["ZwaveStatusEventNew", { data: "DeviceRemovedStatus", label: null }, hidden],
  ["ZwaveData", { ...dimmer, data: "50,1" }, { description: "Turned on (50%). By Ann" }],
  ["ZwaveData", { ...dimmer, data: "99" }, { description: "Turned on (100%). By Ann" }],
  ["ZwaveData", { type: ZWave, subType: 64, data: "255", UserName: "" }, { description: "Close" }],
  ["RuleExecuted", { data: { Name: "Night", StatusCode: "3" } }, { title: "Night" }],
  ["RuleExecuted", { data: { Name: "Night", StatusCode: 3 } }, hidden],
  ["RuleExecuted", { data: { StatusCode: "3" } }, hidden],
  ["NestHomeStateChanged", { data: { HomeName: "Town", State: 1 } }, { title: "Town" }],
  ["NestHomeStateChanged", { data: { HomeName: "Town", State: 9 } }, hidden],
  ["CmCameraStatusChanged", { data: {} }, hidden],
  ["CmSwUpdrageStatusChanged", { data: { Status: "Busy" } }, hidden],
  ["StartStopSirenStatus", { data: { IsStart: true, Source: 128 } }, { description: "by IFTTT" }],
  ["InstallationModeConfiguration", { data: { InstallationModeType: 2 } }, hidden],
  ["InstallationModeConfiguration", { data: { InstallationModeType: 7 } }, { visible: true }],
  ["ServiceModeEnd", { UserName: "" }, { description: "Ended by system" }],
  ["NewUser", {}, hidden],
  ["BurglaryAlarm", { Header: undefined } as never, hidden],
])("%s with %j shows %j", (name, details, row) => {
  expect(describe(name, details)).toMatchObject(row);
});

test.each<[string, string, number, string]>([
  ["a bulb with colours", "COMMAND_CLASS_SWITCH_COLOR", 17, "icon-ic_led_bulb"],
  [
    "the dimmer that only claims to have them",
    "COMMAND_CLASS_SWITCH_COLOR,MANUFACTURER_SPECIFIC_ManufacturerID:134,MANUFACTURER_SPECIFIC_ProductID:99",
    17,
    "icon-ic_dimmer",
  ],
  ["a recognized module", "RecognizedDeviceType: MIMO ,x", 16, "icon-ic_dry_contact"],
  ["a lock sensor by its sub-type", "RecognizedDeviceType:LockSensor", 263, "icon-lock_sensor"],
  ["what calls itself one", "RecognizedDeviceType:LockSensor", 16, "icon-ic_switch"],
  ["another controller", "", 2, "icon-ic_zwave_remote"],
  ["something unheard of", "", 4711, "icon-ic_other_zwave"],
])("%s has its own icon", (_name, data, subType, icon) => {
  const row = describe("ZwaveSecurityNodeInformationEvent", { type: ZWave, subType, data });
  expect(row.familyFont).toBe(`${icon} light_grey_icon`);
});

test("the simulated house has a past with every kind of event, and each can be read", () => {
  const past = createSimulator().house().hub.events;
  const seen = new Set(past.map((event) => String(event.EventCodeId)));
  const missing = Object.keys(eventKinds).filter((code) => !seen.has(code));
  expect(missing.map(nameOf)).toEqual([]);
  const unseen = past.filter((event) => !describeEvent(event).visible);
  const { NewUser, UserDeleted, ServiceModeReminder } = events;
  const { CmSwUpdrageStatusChanged, InstallationModeConfiguration } = events;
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

test("the history asks for the kinds that it can show", () => {
  const asked = new Set(getDefaultEventTypeList().split(","));
  const known = Object.keys(eventKinds);
  const notAsked = known.filter((code) => !asked.has(code)).map(nameOf);
  expect(notAsked.sort()).toEqual(["IpCameraDeleted", "NewIpCamera", "ZwaveData"]);
  const notShown = [...asked].filter((code) => !known.includes(code)).map(nameOf);
  expect(notShown.sort()).toEqual(["NewUser", "ServiceModeReminder", "UserDeleted"]);
});

test("the alarms in the history are those that another house tells at once", () => {
  const names = Object.keys(events) as (keyof typeof events)[];
  const alarms = names.filter((name) => describe(name).isAlarm);
  expect(alarms.sort()).toEqual(Object.keys(codes.alarmEvents).sort());
});
