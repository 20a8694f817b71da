/*
 * Builds the rows for devices that come and go, lose power or contact, or are opened and locked.
 * Most additions and removals share one function through `forAll`, while key fobs, tags and
 * repeaters get entries with icons of their own. Events that make no sense for certain device
 * types are still built but marked with `isHidden`.
 */
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { type EventKind, type EventKinds, signs } from "@/services/history/event_look";

const { deviceTypes, historyEvents: events } = codes;

/**
 * Icons for events whose code settles the type of device. Codes that many types share, such as a
 * low battery or a lost connection, set no icon here.
 */
const keyFob = "icon-ic_remote_control light_grey_icon";
const tag = "icon-ic_tag light_grey_icon";
const keypad = "icon-ic_kpd light_grey_icon";
const repeater = "icon-ic_repeater light_grey_icon";
const lockSensor = "icon-lock_sensor light_grey_icon";
const garageDoor = "icon-ic_garage_door light_grey_icon";

/**
 * Turns names into a table in which every code points to the same function. This is harmless
 * because `kind` builds a new object at each call. The names are checked against `historyEvents`
 * by the type, so a misspelt one doesn't compile.
 */
const forAll = (names: (keyof typeof events)[], kind: EventKind): EventKinds =>
  Object.fromEntries(names.map((name) => [events[name], kind]));

/**
 * The icon is fixed once, when the table is built; the inner function runs for each event and puts
 * its user into the text.
 */
const addedTo =
  (icon: string): EventKind =>
  ({ user }) => ({
    icon,
    status: signs.added,
    description: getText("addedAndAssigned", { name: user }),
  });
/**
 * Has the same two steps as `addedTo`, but the text names no user.
 */
const removedFrom =
  (icon: string): EventKind =>
  () => ({ icon, status: signs.removed, description: texts.removedFor });

const connectionLost: EventKind = () => ({
  status: signs.lost,
  description: texts.connectionLost,
});
const connectionRestored: EventKind = () => ({
  status: signs.fine,
  description: texts.connectionRestored,
});

/** Events of devices that were added or removed, and what devices report about themselves. */
export const devices: EventKinds = {
  ...forAll(
    [
      "NewSecurityDevice",
      "NewSiren",
      "NewRFInputDevice",
      "NewIpCamera",
      "NewTagReader",
      "NewTagReaderKeypad",
      "ZwaveSecurityNodeInformationEvent",
      "ZwaveSecurityNodeInformationEventNew",
      "CmCameraAdded",
      "ProvisionCameraAdded",
    ],
    () => ({ status: signs.added, description: texts.added }),
  ),
  ...forAll(
    [
      "SecurityDeviceDeleted",
      "SirenDeleted",
      "RFInputDeviceDeleted",
      "TagReaderDeleted",
      "TagReaderKeypadDeleted",
      "IpCameraDeleted",
      "CmCameraDeleted",
      "ProvisionCameraDeleted",
    ],
    () => ({ status: signs.removed, description: texts.removed }),
  ),
  [events.NewKeyFob]: addedTo(keyFob),
  [events.NewTag]: addedTo(tag),
  [events.KeyFobDeleted]: removedFrom(keyFob),
  [events.TagDeleted]: removedFrom(tag),
  [events.RepeaterAdded]: () => ({ icon: repeater, status: signs.added, description: texts.added }),
  [events.RepeaterRemoved]: () => ({
    icon: repeater,
    status: signs.removed,
    description: texts.removed,
  }),
  [events.TagLockedOut]: () => ({ icon: tag, description: texts.tagLockout }),
  [events.DeviceLockoutTrue]: () => ({
    icon: keypad,
    status: "icon-kpd_locked red_icon",
    description: texts.keypadEVentLocked,
  }),
  [events.DeviceLockoutFalse]: () => ({
    icon: keypad,
    status: signs.fine,
    description: texts.keypadEVentUnlocked,
  }),
  // Doors show their state in `icon` and set no status, while garage doors and lock sensors keep a
  // fixed icon and show the state in `status`.
  [events.DoorOpened]: ({ record }) => ({
    icon: "icon-ic_mgl_unlock red_icon",
    description: texts.doorOpened,
    // Motion detectors send this event, too.
    isHidden:
      record.Header.DeviceType === deviceTypes.PhotoPir ||
      record.Header.DeviceType === deviceTypes.PirMotionDetector,
  }),
  [events.DoorClosed]: () => ({
    icon: "icon-ic_mgl_lock green_icon",
    description: texts.closed,
  }),
  // The colours run the other way from those of the doors above: here open is green and closed is
  // red, as with the lock sensors.
  [events.GarageDoorControllerOpened]: () => ({
    icon: garageDoor,
    status: "icon-ic_unlock green_icon",
    description: texts.garageDoorOpened,
  }),
  [events.GarageDoorControllerClosed]: () => ({
    icon: garageDoor,
    status: "icon-ic_lock red_icon",
    description: texts.garageDoorClosed,
  }),
  [events.LockSensorLocked]: () => ({
    icon: lockSensor,
    status: "icon-ic_lock_sensor_locked red_icon",
    description: texts.lockSensorLockedEvent,
  }),
  [events.LockSensorUnlocked]: () => ({
    icon: lockSensor,
    status: "icon-ic_lock_sensor_unlocked green_icon",
    description: texts.lockSensorUnlockedEvent,
  }),
  // A low battery reported by the control panel itself stays out of the list. The type must be
  // read from the record because the code is the same for all devices.
  [events.LowBattery]: ({ record }) => ({
    status: "icon-ic_empty red_icon",
    description: texts.hasLowBattery,
    isHidden: record.Header.DeviceType === deviceTypes.ControlPanel,
  }),
  [events.LowBatteryReset]: () => ({
    status: "icon-ic_full green_icon",
    description: texts.batteryRestored,
  }),
  [events.SupervisionLost]: connectionLost,
  [events.RepeaterSupervisionLost]: connectionLost,
  [events.SupervisionRestored]: connectionRestored,
  [events.RepeaterSupervisionRestored]: connectionRestored,
  [events.ChangeSirenVolume]: () => ({
    icon: "icon-ic_siren light_grey_icon",
    title: texts.ChangeSirenVolumeTitle,
    description: texts.ChangeSirenVolume,
  }),
};
