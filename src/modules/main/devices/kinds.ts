import { texts } from "@/i18n/manager";
import { isFeatureSupported } from "@/lib/zwave_util";
import type { NewDeviceChoices } from "@/services/devices/commands/new_device";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { type KindName, kindNameOf, type SavedOf } from "@/services/devices/kinds";
import { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { runtimeService } from "@/services/phone/runtime_service";
import * as camera from "./settings/camera_rows";
import { type AnyPart, type Field, type Part, rows, section } from "./settings/device_page";
import { moduleSettings } from "./settings/module_rows";
import * as reader from "./settings/reader_rows";
import { ethernetChannel, mobileChannel } from "./settings/repeater_rows";
import * as security from "./settings/security_rows";
import { signalStrengthTest } from "./settings/signal_strength";
import { passcode } from "./settings/tag_code";
import * as zwave from "./settings/zwave_rows";

type Choices = Partial<NewDeviceChoices>;

/** What is special about adding devices of a kind. */
export interface Adding {
  /** The name in the list of kinds, if it differs from the kind's usual name. */
  label?(): string;
  icon?: string;
  /** Whether the kind is in the list now. Left out for kinds that always are. */
  isOffered?(): boolean;
  /** Set for devices that can't be reached from a browser. */
  isByPhone?: true;
  /** A screen where something has to be done before the hub looks for the device. */
  first?: { address: string; isDone?(choices: Choices): boolean };
}

type Settings<Saved extends Field> = readonly Part<Saved>[];

/** How devices of a kind are added and set up. */
export interface ManagedKind<Saved extends Field = Field> {
  /** What the device's page shows below the name. */
  settings: Settings<Saved> | ((device: Device) => Settings<Saved>);
  /** The message after saving, for devices that take over their settings later. */
  pending?(): string;
  /** Only used for Z-Wave devices. */
  hasBattery?: true;
  adding?: Adding;
}

const { connectedTo } = security;
const guard = [security.armModes, security.detectionBehavior] as const;
const motion = [rows(...guard, security.petImmune, connectedTo), signalStrengthTest];
const opening = [rows(...guard, security.chime, connectedTo), signalStrengthTest];
const plain = [rows(connectedTo), signalStrengthTest];
const cameraInfo = () => texts.devicesSection.ipCameraInfo;

const wired = {
  address: "#controls/add/universalTransmitter",
  isDone: ({ utSettingsAccepted }: Choices) => utSettingsAccepted === true,
};
const ownedBy = (isTag: boolean) => ({
  address: `#controls/add/selectOwnerUser?isTag=${isTag}`,
  isDone: ({ ownerUserId }: Choices) => ownerUserId !== undefined,
});

const nameOnly = { settings: [] };

/** All kinds, in the order in which they are offered when a device is added. */
export const managedKinds = {
  PirMotionDetector: { settings: motion },
  MagneticContact: { settings: opening },
  PhotoPir: { settings: motion },
  ProvisionCamera: {
    settings: [
      rows(camera.hdCameraNetwork, camera.sdCard, camera.phoneTime),
      section(cameraInfo, camera.uid, camera.macAddress),
    ],
    adding: {
      isOffered: () => runtimeService.get("provisionAccountEnabled") === true,
      isByPhone: true,
      first: {
        address: "#controls/add/ipCameraAddMethodSelection",
        isDone: ({ hdCameraId }) => Boolean(hdCameraId),
      },
    },
  },
  CameramanagerCamera: {
    settings: [
      rows(camera.cloudCameraNetwork),
      rows(camera.firmware),
      rows(camera.videoTransmission),
      section(cameraInfo, camera.model, camera.macAddress),
    ],
    adding: {
      isOffered: () => runtimeService.get("cameramanagerAccountEnabled") === true,
      isByPhone: true,
    },
  },
  NestThermostat: {
    settings: [],
    // Thermostats aren't added one by one: their account adds them all.
    adding: {
      label: () => texts.nestAccount.title,
      icon: "icon-sts_home",
      isOffered: () =>
        runtimeService.get("nestAccountEnabled") === true &&
        !externalPartyAccountsService.getExternalParties()?.Nest?.Home,
      isByPhone: true,
      first: { address: "#controls/nest" },
    },
  },
  KeyFob: { settings: [rows(connectedTo)], adding: { first: ownedBy(false) } },
  SmokeDetector: { settings: plain },
  Siren: { settings: plain },
  WaterLeakageDetector: { settings: plain },
  UniversalTransmitter: { settings: plain, adding: { first: wired } },
  UniversalTransmitterSecurity: { settings: opening, adding: { first: wired } },
  TagReader: {
    settings: (device) =>
      // The connection to the reader is lost, so nothing can be set.
      device.hasSupervisionFault()
        ? []
        : [
            rows(reader.passcodeLength, reader.outdoor, reader.doorbell, connectedTo),
            signalStrengthTest,
          ],
  },
  TagReaderKeypad: {
    settings: [rows(reader.passcodeLength, connectedTo), reader.unlockButton, signalStrengthTest],
    adding: { isOffered: () => panelCapabilitiesService.isPanelVersion5_2FeaturesSupported() },
  },
  Tag: {
    settings: [passcode],
    adding: {
      isOffered: () => devicesManager.qb7Exist() || devicesManager.kpdExist(),
      first: ownedBy(true),
    },
  },
  SmartRepeater: {
    settings: [rows(ethernetChannel, mobileChannel)],
    adding: {
      isOffered: () => panelCapabilitiesService.isPanelVersion4_7FeaturesSupported(),
      first: { address: "#setupRepeaterTutorial" },
    },
  },

  ZWaveDoorLock: { ...nameOnly, hasBattery: true, adding: { label: () => texts.DoorLock } },
  ZWaveDimmer: nameOnly,
  ZWaveThermostat: { ...nameOnly, hasBattery: true },
  ZWaveSwitch: {
    settings: (device) => [
      rows(zwave.isSingleSwitch(device) ? zwave.reverseSwitch : zwave.powerStrip),
    ],
  },
  ZWaveLockSensor: {
    settings: [rows(zwave.lockedPosition, zwave.reportingInterval, zwave.ledIndication)],
    pending: () => texts.devicesSection.toastMessages.lockSensorChangesPending,
    hasBattery: true,
  },
  ZWaveGlassBreakDetector: { ...nameOnly, hasBattery: true },
  ZWaveGarageDoorController: nameOnly,
  ZWaveSecondaryController: nameOnly,
  ZWaveMultiChannel: nameOnly,
  ZWavePowerStrip: {
    settings: (device) => (zwave.canBePowerStrip(device) ? [rows(zwave.powerStrip)] : []),
  },
  ZWaveLEDBulb: nameOnly,
  ZWaveMIMO: {
    settings: (device) => (device instanceof ZwaveMimo ? moduleSettings(device) : []),
  },
  ZWaveMIMOInput: nameOnly,
  ZWaveMIMOOutput: nameOnly,
  /** The Z-Wave controller of the hub or of a repeater. */
  ZWaveController: { settings: [rows(zwave.chipType, zwave.role)] },
  ZWaveExtender: nameOnly,
  ZWaveUnknown: nameOnly,
} satisfies { [Name in KindName]: ManagedKind<SavedOf<Name>> };

/** Returns `undefined` for kinds that can't be added or set up. */
export function managedKindOf(device: Device): ManagedKind | undefined {
  return (managedKinds as Partial<Record<string, ManagedKind>>)[kindNameOf(device) ?? ""];
}

export function settingsOf(device: Device): readonly AnyPart[] {
  // A device with several channels has no settings of its own, unless it can be a power strip.
  const isSum = isFeatureSupported(device, "COMMAND_CLASS_MULTI_CHANNEL");
  if (isSum && !zwave.canBePowerStrip(device)) return [];
  const settings = managedKindOf(device)?.settings ?? [];
  return typeof settings === "function" ? settings(device) : settings;
}
