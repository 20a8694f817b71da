/** `Type` of a device. */
export const deviceTypes = {
  // Hub and wireless devices
  ControlPanel: 0,
  PirMotionDetector: 1,
  MagneticContact: 2,
  ShockSensor: 4,
  KeyFob: 8,
  Keypad: 9,
  DoorLock: 11,
  AccessControl: 12,
  SecurityDevice: 13,
  TagReaderKeypad: 14,
  TagReader: 15,
  SmokeDetector: 16,
  GasDetector: 17,
  WaterLeakageDetector: 18,
  WirelessButton: 19,
  RfOutput: 22,
  VideoPir: 23,
  Siren: 24,
  KeySafe: 25,
  PerimeterVideoPir: 26,
  SingleIo: 27,
  I5O: 28,
  HomeAutomation: 29,
  WirelessPendantButton: 30,
  WirelessPendantButtonVoice: 31,
  WirelessHiddenButton: 32,
  WirelessSuspectButton: 33,
  DisplayVoiceKeypad: 34,
  // Camera detectors and tag readers
  PhotoPir: 38,
  IndoorTagReader: 43,
  OutdoorTagReader: 44,
  OutdoorPhotoPir: 45,
  LowTemperatureOPDD: 46,
  // Wired zones and adaptors
  WiredPirMotionDetector: 51,
  WiredMagneticContact: 52,
  WiredPhotoPir: 53,
  WiredShockSensor: 54,
  WiredSmokeDetector: 55,
  WiredWaterDetector: 56,
  WiredFireDetector: 57,
  PerimeterMagneticContact: 58,
  LegacyPanelAdaptor: 59,
  WiredGasDetector: 60,
  // Inputs, transmitters, smart plugs, Z-Wave and Nest
  RFInputDevice: 112,
  UniversalTransmitter: 113,
  UniversalTransmitterSecurity: 114,
  SmartPlug: 115,
  ZWave: 116,
  NestHome: 120,
  NestThermostat: 121,
  // Cameras
  CameramanagerCamera: 130,
  ProvisionCamera: 131,
  // Device classes, IP camera and repeater
  SecurityDetector: 200,
  Tag: 201,
  FireDetector: 202,
  GlassBreakDetector: 203,
  COSK: 204,
  IpCamera: 206,
  SmartRepeater: 208,
  // System entries
  ZolSystem: 254,
  Error: 255,
  CellularChannel: 998,
  SIM: 999,
} as const;

/** Z-Wave sub-type. Codes below 256 are Z-Wave device classes, the others are kinds of our own. */
export const subdeviceTypes = {
  ZWaveSecondaryController: 1,
  ZWaveController: 2,
  ZWaveThermostat: 8,
  ZWaveExtender: 15,
  ZWaveSwitch: 16,
  ZWaveDimmer: 17,
  ZWaveDoorLock: 64,
  ZWavePowerStrip: 256,
  ZWaveLEDBulb: 257,
  ZWaveMIMO: 258,
  ZWaveMIMOInput: 259,
  ZWaveMIMOOutput: 260,
  ZWaveGlassBreakDetector: 261,
  ZWaveGarageDoorController: 262,
  ZWaveLockSensor: 263,
} as const;

/** Z-Wave models that the server knows, as the attribute "RecognizedDeviceType" calls them. */
export const recognizedTypes: ReadonlyMap<string, keyof typeof subdeviceTypes> = new Map([
  ["Mimo", "ZWaveMIMO"],
  ["GlassBreakDetector", "ZWaveGlassBreakDetector"],
  ["GarageDoorController", "ZWaveGarageDoorController"],
  ["LockSensor", "ZWaveLockSensor"],
]);

/**
 * The kinds of Z-Wave devices. Most devices with several channels count as `ZWaveMultiChannel`,
 * whatever their sub-type is.
 */
export type ZwaveName = keyof typeof subdeviceTypes | "ZWaveMultiChannel" | "ZWaveUnknown";

/** Z-Wave models recognised by manufacturer, product type and product id. */
export const zwaveManufacturerSpecificDevicesInfo = {
  ZXT120_AU: { manufacturerID: "21076", productTypeID: "258", productID: "33655" },
  ZXT120: { manufacturerID: "21076", productTypeID: "257", productID: "33655" },
  ZXT120_US: { manufacturerID: "21076", productTypeID: "256", productID: "33655" },
  AEOTEC_SmartDimmer6: { manufacturerID: "134", productTypeID: "259", productID: "99" },
  Somfy_Controller: { manufacturerID: "71", productTypeID: "23122", productID: undefined },
  AEOTEC_NanoDimmer: { manufacturerID: "134", productTypeID: "515", productID: "111" },
} as const;

/** `deviceType` in the modify requests of Z-Wave devices. */
export const modifyDeviceTypes = { deviceTypeZwave: "ZWaveController" } as const;

/** `utDeviceType`: what is wired to a universal transmitter. */
export const universalTransmitterDeviceType = {
  securityDevice: 0,
  fireDetector: 2,
  floodDetector: 3,
  gasDetector: 4,
  panicAlarm: 5,
  other: 6,
} as const;

/** `securityMode` of a device. */
export const deviceSecurityMode = {
  AllTime: 2,
  Immediate: 8,
  EntryExit: 16,
  WalkThrough: 32,
} as const;

/** What a request to the devices manager asks for. */
export const deviceRequestMode = { addNewDevice: 0, deleteDevice: 1, abortAddDevice: 7 } as const;

/** `AddStatus` of a device. */
export const deviceAddStatusCodes = {
  Reloading: "Reloading",
  Pending: "Pending",
  Active: "Active",
} as const;

/** Problems that the info center lists. */
export const deviceErrors = {
  hasSupervisionFault: 1,
  isTampered: 2,
  hasLowBattery: 3,
  "isTampered&hasLowBattery": 5,
  missingBattery: 6,
  repeaterLowBattery: 7,
  repeaterCriticalBattery: 8,
  pendingSync: 9,
  packageOffering: 10,
  userTermsAndConditions: 11,
  CellularChannel: 998,
  PanelConnectionError: 999,
} as const;

/** `InstallationModeType` of an installation-mode event. */
export const installationModeTypeCodes = {
  EnterInstallationMode: 0,
  ExitInstallationMode: 1,
  EnterRfSignalStrengthTest: 2,
  ExitRfSignalStrengthTest: 3,
} as const;

/** The process that a Z-Wave progress popup follows. */
export const zWaveActivities = { addDevice: 1, networkUpdate: 2, replaceDevice: 3 } as const;

/** Steps of a Z-Wave inclusion, by code. */
export const zWaveAddDeviceProcessState = {
  "0": "WaitingForParring",
  "1": "EncriptedConfig",
  "2": "SupportedConfig",
  "3": "WakeUpConfig",
  "4": "RouteConfig",
  "5": "Done",
} as const;

/** Steps of a Z-Wave network update, by code. */
export const zWaveNetworkRediscoveryProcessState = {
  "0": "NetworkUpdate",
  "1": "DeviceUpdate",
  "2": "Done",
} as const;

/** Garage-door controller states. */
export const garageDoorControllerStates = {
  close: 0,
  closing: 252,
  stopped: 253,
  opening: 254,
  open: 255,
} as const;

/** When the LED of a lock sensor lights up, by code. */
export const lockSensorLEDIndication = {
  "0": "None",
  "1": "LockToUnlock",
  "2": "UnlockToLock",
  "3": "Both",
} as const;

/** Device battery levels. */
export const batteryLevels = {
  full: 4,
  "75-percent": 3,
  "50-percent": 2,
  "25-percent": 1,
  empty: 0,
} as const;

/** Reception levels. */
export const receptionLevels = { ok: -1, warning: 1, alert: 2 } as const;

/** Z-Wave sub-type labels. */
export const zwaveNames = {
  Controller: 2,
  Thermostat: 8,
  Switch: 16,
  Dimmer: 17,
  "Door Lock": 64,
} as const;
