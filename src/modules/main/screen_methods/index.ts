/*
 * Joins the methods of all areas into one table, from which a screen is found by its method's
 * name.
 */
import type { FindScreen, ScreenMethod } from "@/modules/main/screen_method";
import { accountScreens } from "./account";
import { camerasScreens } from "./cameras";
import { dashboardScreens } from "./dashboard";
import { deviceSettingsScreens } from "./device_settings";
import { devicesScreens } from "./devices";
import { rulesScreens } from "./rules";
import { settingsScreens } from "./settings";
import { smartHomeScreens } from "./smart_home";
import { usersScreens } from "./users";
import { videoScreens } from "./video";

/**
 * Names must differ across the areas: of two equal keys the later spread wins without an error.
 */
const methods = {
  ...dashboardScreens,
  ...devicesScreens,
  ...deviceSettingsScreens,
  ...camerasScreens,
  ...smartHomeScreens,
  ...rulesScreens,
  ...videoScreens,
  ...settingsScreens,
  ...usersScreens,
  ...accountScreens,
};

/**
 * Taken from the table before its values are widened, so a misspelt name doesn't compile.
 */
export type ScreenMethodName = keyof typeof methods;

/** Every screen of the main layout, by the name that its route asks for. */
export const screenMethods: Record<ScreenMethodName, ScreenMethod | FindScreen> = methods;
