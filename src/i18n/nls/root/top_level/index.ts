import { calendar } from "./calendar";
import { climate } from "./climate";
import { controls } from "./controls";
import { deviceTypes } from "./device_types";
import { faults } from "./faults";
import { history } from "./history";
import { hubStatus } from "./hub_status";
import { navigation } from "./navigation";
import { places } from "./places";
import { ruleWords } from "./rules";
import { servicePlan } from "./service_plan";
import { shortcuts } from "./shortcuts";
import { video } from "./video";

/** The texts that are addressed by a single key. */
export const topLevel = {
  ...calendar,
  ...climate,
  ...controls,
  ...deviceTypes,
  ...faults,
  ...history,
  ...hubStatus,
  ...navigation,
  ...places,
  ...ruleWords,
  ...servicePlan,
  ...shortcuts,
  ...video,
};
