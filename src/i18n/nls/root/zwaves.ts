/**
 * Supplies the English popups about devices that don't respond, are switched off or can't be
 * operated. Most have a single `button`, but `ZWaveMultiChannelOff` asks a question and has
 * `accept` and `cancel` instead. The placeholders `name`, `rootName` and `endPointName` become
 * required values through the literal types that `as const` keeps. Markup counts as well: the
 * garage door message has four `<br>` tags, and a translation with three or five fails the test of
 * the tables.
 */
export const zwaves = {
  popups: {
    ZWaveDeviceNotResponding: {
      title: "Device Not Responding",
      message:
        "{{name}} currently not responding. In order to fix this problem, press the pairing button.",
      button: "OK",
    },
    ZWaveDeviceNotRespondingTryAgain: {
      title: "Device Not Responding",
      message:
        "{{name}} is not responding. Try again in a few moments. If device still doesn't respond, re-install or replace the device in the Devices menu.",
      button: "OK",
    },
    ZWaveMimoSmokeCannonArmNotAvailable: {
      title: "Smoke Cannon",
      message: "You can only arm the canon using a Smart Rule.",
      button: "OK",
    },
    ZWaveMimoSmokeCannonFireDisableInfo: {
      title: "Smoke Cannon",
      message:
        "You can only fire the cannon when there is an intrusion and if you have the right permission level.",
      button: "OK",
    },
    ZWavePowerStripOff: {
      title: "Device Turned Off",
      message: "{{rootName}} is off. Turn it on in order to control {{endPointName}}.",
      button: "OK",
    },
    notEnabled: {
      title: "Device Not Enabled",
      message: "This device is not enabled.",
      button: "Close",
    },
    garageDoorControllerSuspended: {
      title: "Garage door suspended",
      message:
        "The garage door controller is in suspended status.<br>This can be caused by one of the following:<br><br>1) Tilt sensor is offline<br>2)Tilt sensor is tampered",
      button: "OK",
    },
    ZWaveMultiChannelOff: {
      title: "Device Turned Off",
      message:
        "{{rootName}} is off. Do you want to turn it on in order to control {{endPointName}}?",
      accept: "Yes",
      cancel: "No",
    },
  },
} as const;
