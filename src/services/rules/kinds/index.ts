import { dimmerAction } from "./dimmers";
import * as doors from "./doors";
import * as bulbs from "./led_bulbs";
import { inputTrigger, outputAction } from "./modules";
import * as security from "./security_devices";
import * as switches from "./switches";
import { thermostatAction } from "./thermostats";
import * as house from "./without_device";

// For one device, screens offer the kinds in this order. A trigger or an action of an existing rule
// is of the last kind whose `is` fits.

/** The triggers that watch a device. */
export const deviceTriggers = [
  security.motionTrigger,
  security.contactTrigger,
  security.temperatureTrigger,
  security.floodTrigger,
  security.transmitterTrigger,
  security.smokeTrigger,
  switches.switchTrigger,
  switches.dimmerOnTrigger,
  doors.lockTrigger,
  inputTrigger,
  doors.glassBreakTrigger,
  doors.garageTrigger,
  doors.lockSensorTrigger,
] as const;

/** What a rule can do besides arming and disarming. */
export const actions = [
  thermostatAction,
  switches.switchAction,
  doors.lockAction,
  dimmerAction,
  security.cameraAction,
  security.sirenAction,
  switches.randomAction,
  switches.switchOnAction,
  house.messageAction,
  house.phoneAlarmAction,
  bulbs.bulbAction,
  outputAction,
  house.allSirensAction,
  doors.garageAction,
  bulbs.timedBulbAction,
] as const;
