/*
 * Chooses which settings a device's page offers and in what order. Most kinds are looked up by
 * type in a map built once at load, whose shared lists serve several types. Z-Wave devices share a
 * single type, so they are told apart by their features and classes instead.
 */
import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { isFeatureSupported, isMainZWaveController } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { ZwaveMimo } from "@/services/devices/kinds/zwave_mimo";
import * as camera from "./camera_rows";
import { type AnyPart, rows, section } from "./device_page";
import { moduleSettings } from "./module_rows";
import * as reader from "./reader_rows";
import { ethernetChannel, mobileChannel } from "./repeater_rows";
import { armModes, chime, connectedTo, detectionBehavior, petImmune } from "./security_rows";
import { signalStrengthTest } from "./signal_strength";
import { passcode } from "./tag_code";
import * as zwave from "./zwave_rows";

const { deviceTypes } = codes;

const motion = [
  rows(armModes, detectionBehavior, petImmune, connectedTo),
  signalStrengthTest,
] as const;
/**
 * Like `motion`, but with the chime in place of pet immunity. These lists are shared by several
 * types, so a change here reaches each of them.
 */
const opening = [
  rows(armModes, detectionBehavior, chime, connectedTo),
  signalStrengthTest,
] as const;
const plain = [rows(connectedTo), signalStrengthTest] as const;
/**
 * A function, so that the text is looked up when it is called and not while the module loads.
 */
const cameraInfo = () => texts.devicesSection.ipCameraInfo;

/** What the page of a device shows below its name, by `Type`. Other kinds have no settings. */
const settingsByType = new Map<number, readonly AnyPart[]>([
  [deviceTypes.PirMotionDetector, motion],
  [deviceTypes.PhotoPir, motion],
  [deviceTypes.MagneticContact, opening],
  [deviceTypes.UniversalTransmitterSecurity, opening],
  [deviceTypes.UniversalTransmitter, plain],
  [deviceTypes.SmokeDetector, plain],
  [deviceTypes.WaterLeakageDetector, plain],
  [deviceTypes.Siren, plain],
  [deviceTypes.KeyFob, [rows(connectedTo)]],
  [
    deviceTypes.TagReaderKeypad,
    [rows(reader.passcodeLength, connectedTo), reader.unlockButton, signalStrengthTest],
  ],
  [
    deviceTypes.TagReader,
    [rows(reader.passcodeLength, reader.outdoor, reader.doorbell, connectedTo), signalStrengthTest],
  ],
  [deviceTypes.Tag, [passcode]],
  [
    deviceTypes.CameramanagerCamera,
    [
      rows(camera.cloudCameraNetwork),
      rows(camera.firmware),
      rows(camera.videoTransmission),
      section(cameraInfo, camera.model, camera.macAddress),
    ],
  ],
  [
    deviceTypes.ProvisionCamera,
    [
      rows(camera.hdCameraNetwork, camera.sdCard, camera.phoneTime),
      section(cameraInfo, camera.uid, camera.macAddress),
    ],
  ],
  [deviceTypes.SmartRepeater, [rows(ethernetChannel, mobileChannel)]],
]);

/**
 * An undefined type counts as 0, and a type without an entry gives an empty list, so callers
 * needn't check for undefined. The fault check applies to `TagReader` alone: a `TagReaderKeypad`
 * with the same fault keeps its settings.
 */
export function settingsOf(device: Device): readonly AnyPart[] {
  const { Type = 0 } = device.attributes;
  if (Type === deviceTypes.ZWave) return zwaveSettings(device);
  // Nobody can reach it.
  if (Type === deviceTypes.TagReader && device.hasSupervisionFault()) return [];
  return settingsByType.get(Type) ?? [];
}

/**
 * The first match wins, so the order is part of the rule. A device that passes the power strip
 * test and also supports multi channel gets the strip's row; with these two tests swapped, it
 * would get no settings.
 */
function zwaveSettings(device: Device): readonly AnyPart[] {
  if (zwave.canBePowerStrip(device)) return [rows(zwave.powerStrip)];
  // Ends the search for multi channel devices, even for those that would pass one of the tests
  // below.
  if (isFeatureSupported(device, "COMMAND_CLASS_MULTI_CHANNEL")) return [];
  if (isMainZWaveController(device)) return [rows(zwave.chipType, zwave.role)];
  if (zwave.isSingleSwitch(device)) return [rows(zwave.reverseSwitch)];
  if (device instanceof ZwaveMimo) return moduleSettings(device);
  if (device instanceof ZwaveLockSensor) {
    return [rows(zwave.lockedPosition, zwave.reportingInterval, zwave.ledIndication)];
  }
  return [];
}
