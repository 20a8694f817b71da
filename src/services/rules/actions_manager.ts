import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import type { RuleAction } from "@/wire/rules";
import { availableActions } from "./allowed_actions";
import { type ArmModeRow, armModes } from "./arm_modes";
import { getFireEndpoint, getSmokeCannon } from "./kinds/modules";
import type { Rule } from "./rule";
import { type ActionCode, getActionCode } from "./rule_codes";
import { getDevice } from "./rule_parts";

const { deviceTypes, subdeviceTypes } = codes;

interface ActionRow {
  code: ActionCode;
  /** Its name in `rules.newEventTypes`. */
  eventType: string;
  icon?: string;
  type?: number;
  subTypes?: readonly number[];
}

const switches = [
  subdeviceTypes.ZWaveSwitch,
  subdeviceTypes.ZWaveDimmer,
  subdeviceTypes.ZWavePowerStrip,
];

/** What rules can do. */
const catalogue = [
  { code: "c1", eventType: "Arm" },
  { code: "c2", eventType: "Disarm" },
  {
    code: "c3",
    eventType: "z-thermostat",
    icon: "icon-ic_thermostat",
    subTypes: [subdeviceTypes.ZWaveThermostat],
  },
  {
    code: "c4",
    eventType: "z-switch",
    icon: "icon-ic_switch",
    subTypes: [subdeviceTypes.ZWaveSwitch, subdeviceTypes.ZWavePowerStrip],
  },
  {
    code: "c5",
    eventType: "z-lock",
    icon: "icon-ic_door_lock",
    subTypes: [subdeviceTypes.ZWaveDoorLock],
  },
  {
    code: "c6",
    eventType: "z-dimmer",
    icon: "icon-ic_dimmer",
    subTypes: [subdeviceTypes.ZWaveDimmer],
  },
  { code: "c8", eventType: "ipd", icon: "icon-ic_camera_detector", type: deviceTypes.PhotoPir },
  { code: "c9", eventType: "siren", icon: "icon-ic_siren", type: deviceTypes.Siren },
  {
    code: "c10",
    eventType: "z-switch-random-minutes",
    icon: "icon-ic_switch",
    subTypes: switches,
  },
  { code: "c11", eventType: "z-switch-on-minutes", icon: "icon-ic_switch", subTypes: switches },
  { code: "c12", eventType: "send-message", icon: "icon-ic_send_message" },
  {
    code: "c13",
    eventType: "ipcamera-video",
    icon: "icon-ic_camera_detector",
    type: deviceTypes.IpCamera,
  },
  { code: "c14", eventType: "alarm", icon: "icon-ic_mobile_alarm" },
  {
    code: "c15",
    eventType: "z-LEDBulb",
    icon: "icon-ic_led_bulb",
    subTypes: [subdeviceTypes.ZWaveLEDBulb],
  },
  { code: "c16", eventType: "z-LEDBulb", icon: "icon-ic_led_bulb" },
  {
    code: "c17",
    eventType: "z-MIMO",
    icon: "icon-ic_dry_contact",
    subTypes: [subdeviceTypes.ZWaveMIMOOutput],
  },
  { code: "c19", eventType: "StartAllSiren", icon: "icon-ic_siren", type: deviceTypes.Siren },
  {
    code: "c21",
    eventType: "z-GARAGEDoor",
    icon: "icon-ic_garage_door",
    subTypes: [subdeviceTypes.ZWaveGarageDoorController],
  },
] as const satisfies readonly ActionRow[];

export type ActionKindRow = (typeof catalogue)[number];

/** Nothing can be set for them. */
const withoutScreen: readonly ActionCode[] = ["c1", "c2", "c14"];
/** Its screen is still missing, so it isn't offered. */
const unfinished: ActionCode = "c13";

export interface Offer {
  devices: Device[];
  /** The kinds of device action, and what needs no device. */
  deviceTypes: ActionKindRow[];
  /** Nothing where the rule may not arm or disarm. */
  armModes?: readonly ArmModeRow[];
}

const findRow = (code: string | undefined): ActionRow | undefined =>
  catalogue.find((row) => row.code === code);

/** The name of an action in `rules.newEventTypes`. */
export function getTypeName(action: RuleAction): string {
  const row = findRow(getActionCode(action));
  return row?.eventType ?? (action.TypeId === 6 ? "ipcamera-video" : "z-waveUnknown");
}

export const getIconFor = (action: RuleAction) => findRow(getActionCode(action))?.icon;

/** Whether the action has a screen of its own. */
export function hasDetails(action: RuleAction): boolean {
  const code = getActionCode(action);
  return code !== undefined && !withoutScreen.includes(code);
}

const isOfKind = (device: Device, row: ActionRow | undefined) =>
  row?.type === device.get("Type") || row?.subTypes?.includes(device.get("subType") ?? -1);

/** What the rule can do next. */
export function getPossibleActions(rule: Rule): Offer {
  const codesOfRule = rule.getActionCodes();
  const allowed = availableActions(rule).filter((code) => code !== unfinished);
  const devices = findDevices(rule, allowed);
  const canPlayAllSirens =
    panelCapabilitiesService.isStartAllSirensDimmerTriggerMIMOPowerStripSupport() &&
    !codesOfRule.includes("c19");
  const rowsOf = (codes: readonly ActionCode[]) =>
    codes.flatMap((code) => catalogue.find((row) => row.code === code) ?? []);
  const ofDevices = devices
    .filter(canBeOffered)
    .flatMap((device) => rowsOf(allowed).filter((row) => isOfKind(device, row)))
    .filter(({ code }) => code !== "c19" || canPlayAllSirens);
  const ofPhone = allowed.filter(
    (code) => (code === "c12" || code === "c14") && !codesOfRule.includes(code),
  );
  return {
    devices,
    deviceTypes: [...new Set([...ofDevices, ...rowsOf(ofPhone)])],
    ...(allowed.includes("c1") && { armModes: armModes.slice(0, -1) }),
  };
}

/** Photo detectors take clips, which not every plan shows. */
const canBeOffered = (device: Device) =>
  device.get("Type") !== deviceTypes.PhotoPir ||
  panelServicePackage.isActionAllowed("ComfortVideo");

function findDevices(rule: Rule, allowed: readonly ActionCode[]): Device[] {
  const kinds = allowed.flatMap((code) => {
    const { type, subTypes = [] } = findRow(code) ?? {};
    return [...(type ? [{ type }] : []), ...subTypes.map((subType) => ({ subType }))];
  });
  const trigger = getDevice(rule.get("triggerDevice"));
  const taken = new Set([
    ...rule.getActions().map((action) => getDevice(action)?.id),
    trigger?.id,
    trigger?.get("ParentDeviceId"),
  ]);
  const found = new Set(devicesManager.getDevicesByTypesAndSubtype(kinds));
  return [...found].filter((device) => !taken.has(device.id) && !isKeptForCannon(device, rule));
}

/** The outputs of a smoke cannon belong to arming and disarming, and its fire to nobody. */
function isKeptForCannon(device: Device, rule: Rule): boolean {
  const cannon = getSmokeCannon(device);
  if (!cannon) return false;
  const { schedule, trigger } = rule.getTriggerFamily();
  const isForArming = !schedule && (trigger === "b1" || trigger === "b2");
  return !isForArming || device.get("Id") === getFireEndpoint(cannon);
}

/** The devices that can do this next. */
export function getDeviceTypeCodes(rule: Rule, code: string): Device[] {
  const row = findRow(code);
  const { devices } = getPossibleActions(rule);
  return (row?.subTypes ?? [undefined]).flatMap((subType) =>
    devices.filter(
      (device) => isOfKind(device, row) && (!subType || device.get("subType") === subType),
    ),
  );
}
