/** Z-Wave kinds that can be added. */
export const zwaveKinds = [
  "ZWaveThermostat",
  "ZWaveSwitch",
  "ZWaveDimmer",
  "ZWaveDoorLock",
  "ZWaveSecondaryController",
  "ZWaveMultiChannel",
  "ZWaveLEDBulb",
  "ZWavePowerStrip",
  "ZWaveMIMO",
  "ZWaveGlassBreakDetector",
  "ZWaveGarageDoorController",
  "ZWaveLockSensor",
] as const;

/** What an installer may add or test. */
export const installerKinds = [
  "PirMotionDetector",
  "MagneticContact",
  "PhotoPir",
  "SmokeDetector",
  "Siren",
  "WaterLeakageDetector",
  "UniversalTransmitter",
  "UniversalTransmitterSecurity",
  "TagReader",
  "TagReaderKeypad",
] as const;

/** What a repeater can take. */
export const repeaterKinds = [...installerKinds, "KeyFob", "Tag"] as const;

/** What guards the house when it is armed. */
export const securityKinds = [
  "PirMotionDetector",
  "MagneticContact",
  "PhotoPir",
  "UniversalTransmitterSecurity",
] as const;
